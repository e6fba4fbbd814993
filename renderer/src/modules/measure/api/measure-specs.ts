/*
 * Describes the measuring methods to clients: what they do, which parameters they accept and what
 * shape the answer has. The parameters are real schemas, put together from shared pieces, whereas
 * summaries and results are plain text that must be kept in step with the handlers by hand. Rules
 * that involve several parameters at once are left to the handlers.
 */
import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";
import {
  defRef,
  listSchema,
  nonEmptyStringSchema,
  objectSchema,
  readScopeSchema as scope,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import type { ApiMethodSpec } from "#store/api/api-contribution.ts";
import { QUERY } from "#store/api/method-kinds.ts";

import { targetSchema } from "./measure-target.ts";

/**
 * One minute, counted in kernel time and not in time on the clock. It is exported so that the
 * schema and other code can share one number.
 */
export const CLEARANCE_DEFAULT_BUDGET_MS = 60_000;

/**
 * Only `a` and `b` are required; `scope` may be left out.
 */
const TWO_TARGETS = objectSchema({ a: targetSchema, b: targetSchema, scope }, ["a", "b"]);

/**
 * `kind` is optional in the object form, so a target made for the other methods fits here too, and
 * so does an object with just a `bodyId`.
 */
const BODY: JsonSchema = {
  oneOf: [nonEmptyStringSchema, objectSchema({ kind: { const: "body" }, bodyId: nonEmptyStringSchema }, ["bodyId"])],
  description: 'A body id (bodies.list) or {kind: "body", bodyId}.',
};

/**
 * A request carries 1 to 16 items. The upper bound is laid over the list schema, which is given
 * only the lower one.
 */
export const GET_SPEC: ApiMethodSpec = {
  ...QUERY,
  summary:
    "The Measure panel's measurement of 1..n items (one body: size/volume/mass/area; one edge: length or radius/diameter; one face: area (+ cylinder diameter); two items: exact minimum distance from the kernel, parallel distance or angle, each distance with its ΔX/ΔY/ΔZ components; several bodies: combined box/volume/mass; several edges/faces/bodies: total length/area/volume/mass). Values carry `unit` (mm, mm², mm³, deg, g); `approx` marks mesh estimates.",
  params: objectSchema({ items: { ...listSchema(targetSchema, 1), maxItems: 16 }, scope }, ["items"]),
  result: "{title, subject, values: [{label, kind, value, unit, approx?, secondary?}], note?}",
};

/**
 * `delta` holds lengths without a sign; the direction has to be taken from `pointA` and `pointB`.
 */
export const DISTANCE_SPEC: ApiMethodSpec = {
  ...QUERY,
  summary:
    "Exact minimum distance between two bodies/faces/edges/points (kernel BRepExtrema_DistShapeShape), the closest points and the X/Y/Z components of the distance (`delta`, absolute).",
  params: TWO_TARGETS,
  result: '{distance, pointA, pointB, delta: [dx, dy, dz], unit: "mm", exact: true}',
};

/**
 * Shares its parameters with the distance, so the schema lets bodies and points through and the
 * handler refuses them afterwards.
 */
export const ANGLE_SPEC: ApiMethodSpec = {
  ...QUERY,
  summary:
    "Angle between two planar faces, two straight edges, or a straight edge and a planar face (deg). Parallel items give angle 0, `parallel: true` and their `distance`.",
  params: TWO_TARGETS,
  result: '{angle, unit: "deg", parallel, distance?}',
};

/**
 * Faces are given as `FaceInput`, not as measuring targets, because an entry here may match
 * several faces where a target must match one.
 */
export const AREA_SPEC: ApiMethodSpec = {
  ...QUERY,
  summary: "Exact B-rep area of faces (selectors may match several; each face counted once).",
  params: objectSchema({ faces: listSchema(defRef("FaceInput"), 1), scope }, ["faces"]),
  result: '{area, unit: "mm²", faces: [{bodyId, key, surface, area}]}',
};

/**
 * No parameter is required by the schema, since the bodies can be named in three ways. A request
 * with `a` but no `b` therefore passes the schema and is refused by the handler.
 */
export const CLEARANCE_SPEC: ApiMethodSpec = {
  ...QUERY,
  summary:
    "Clearance between bodies (print-in-place, lid/enclosure fit): exact minimum distance (kernel BRepExtrema), closest points, and whether they are `clear`, in `contact` or `overlap` with the shared volume (BRepAlgoAPI_Common) and its centre. One pair (`a`, `b`), every pair of `bodyIds`, or every pair of bodies; `below` keeps only pairs closer than that (bounding boxes farther apart are not measured). Pairs left when `budgetMs` of kernel time is used up come back in `skipped`.",
  params: objectSchema({
    a: BODY,
    b: BODY,
    bodyIds: listSchema(nonEmptyStringSchema, 2),
    below: { type: "number", minimum: 0, description: "Only pairs closer than this, mm." },
    overlap: {
      type: "boolean",
      default: true,
      description: "Compute overlap volumes of touching pairs (false: faster, contact/overlap only from the distance).",
    },
    budgetMs: { type: "integer", minimum: 1, default: CLEARANCE_DEFAULT_BUDGET_MS },
    scope,
  }),
  result:
    '{unit: "mm", pairs: [{a, b, aName, bName, relation: "clear"|"contact"|"overlap", distance, pointA, pointB, delta, overlapVolume, overlapCenter?}], checkedPairs, skipped: [{a, b}]}',
};

/**
 * `bodyIds` has no least count here, unlike for the clearance, where a pair is needed: a single
 * body can be weighed.
 */
export const VOLUME_SPEC: ApiMethodSpec = {
  ...QUERY,
  summary:
    "Exact B-rep volume, surface area, bounding box and mass (density of the body material set with its appearance, PLA otherwise; solid) of the given bodies (default: all).",
  params: objectSchema({ bodyIds: listSchema(nonEmptyStringSchema), scope }),
  result: "{volume, mass, units, bodies: [{bodyId, name, volume, surfaceArea, material, densityGPerCm3, mass, bbox}]}",
};
