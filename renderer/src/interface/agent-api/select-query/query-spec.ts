/*
 * Defines the shape of a select query twice, as types for the matching code and as a JSON schema
 * for callers, and joins the two in `readSelectQuery`. Parameters arrive untyped, are checked
 * against the schema and then taken to be a `SelectQuery` without conversion. The types are
 * therefore only as true as the schema: a field changed in one must be changed in the other.
 */
import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";
import {
  described,
  idListSchema,
  nonEmptyStringSchema,
  numberSchema,
  objectSchema,
  positiveNumberSchema,
  readScopeSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import { validateSchema } from "#foundation/basics/json-schema/validate-schema.ts";
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { EDGE_CURVE_KINDS, SURFACE_KINDS } from "#foundation/model/references/face-and-edge-refs.ts";
import type { ApiMethodSpec } from "#store/api/api-contribution.ts";

import { ApiError } from "../errors/api-error.ts";

/** "+Z", "-x", "Y" or a vector. */
export type DirectionValue = string | Vec3;

/** Both ends count; either may be left out. */
export interface Range {
  /**
   * Nothing compares the two ends: a min well above the max is accepted and matches nothing.
   */
  readonly min?: number;
  readonly max?: number;
}

export interface QueryFilters {
  /**
   * A list matches when one of its names does. Names for the wrong kind, such as "circle" for
   * faces, pass the schema and find nothing.
   */
  readonly type?: string | readonly string[];
  /**
   * A letter without a sign accepts both ways: "Z" finds faces looking up and down, "+Z" only
   * those looking up. A vector counts as signed.
   */
  readonly normal?: DirectionValue;
  readonly parallelTo?: DirectionValue;
  readonly perpendicularTo?: DirectionValue;
  /**
   * In degrees, for the three direction filters above. Zero is raised to 0.0001 in use, so that
   * rounding does not refuse a match.
   */
  readonly toleranceDeg?: number;
  readonly area?: Range;
  readonly length?: Range;
  readonly radius?: Range;
  /**
   * Halved and compared as a radius, but ignored when `radius` is given as well.
   */
  readonly diameter?: Range;
  readonly volume?: Range;
  readonly hole?: boolean;
  /**
   * Either corner may be left out, which leaves the box open on that side. Combined with `near`,
   * both must hold.
   */
  readonly within?: { readonly min?: Vec3; readonly max?: Vec3 };
  readonly near?: { readonly point: Vec3; readonly distance: number };
  readonly createdBy?: string;
  readonly adjacentTo?: { readonly bodyId: string; readonly key: string };
  readonly name?: string;
  readonly component?: string;
}

export interface SelectQuery {
  readonly of: "faces" | "edges" | "bodies" | "components";
  readonly bodyIds?: readonly string[];
  readonly where?: QueryFilters;
  /**
   * Applied to what the filters left, before sorting. The tolerance is 0.01 when left out.
   */
  readonly extreme?: { readonly direction: DirectionValue; readonly tolerance?: number };
  readonly orderBy?: "area" | "length" | "radius" | "volume" | "x" | "y" | "z";
  readonly descending?: boolean;
  /**
   * Not applied by `findMatches` or `applyExtremeAndOrder`, so the total can still be counted
   * before the cut.
   */
  readonly limit?: number;
}

/**
 * Exactly three numbers, which is what lets the value pass as a `Vec3`.
 */
const point: JsonSchema = { type: "array", items: numberSchema, minItems: 3, maxItems: 3 };
/**
 * The pattern and `parseDirection` accept the same strings. A vector of zeros passes here and is
 * refused there.
 */
const direction: JsonSchema = {
  oneOf: [{ type: "string", pattern: "^[+-]?[XYZxyz]$" }, point],
  description: '"+Z", "-X", "Y" (either sign) or a vector [x, y, z].',
};
const range = objectSchema(
  { min: numberSchema, max: numberSchema },
  [],
  "Inclusive range; either end may be left out.",
);
/**
 * The set drops repeats: `other` names both a surface and a curve but stands in the enum once.
 */
const typeName: JsonSchema = { enum: [...new Set([...SURFACE_KINDS, ...EDGE_CURVE_KINDS])] };

const where = objectSchema({
  type: {
    oneOf: [typeName, { type: "array", items: typeName, minItems: 1 }],
    description:
      "Face surface (plane, cylinder, cone, sphere, torus, other) or edge curve (line, circle, ellipse, other).",
  },
  normal: described(
    direction,
    'Planar faces whose outward normal points this way ("+Z" = faces looking up). With `toleranceDeg`.',
  ),
  parallelTo: described(
    direction,
    "Line edges along this direction, cylinder/cone faces whose axis runs along it, planar faces whose normal is along it (either sign).",
  ),
  perpendicularTo: described(
    direction,
    "Line edges or axes at right angles to this direction; planar faces that contain it (normal at right angles).",
  ),
  toleranceDeg: { type: "number", minimum: 0, maximum: 45, default: 1 },
  area: range,
  length: range,
  radius: described(range, "Circular edges, cylinders, cones (largest end), spheres, tori."),
  diameter: range,
  volume: described(range, "Bodies, mm³."),
  hole: {
    type: "boolean",
    description:
      "Cylinder faces: true = concave (a hole, a bore, the inside of a tube), false = convex (a pin, a boss, an outside).",
  },
  within: objectSchema(
    { min: point, max: point },
    [],
    "Centroid (faces), midpoint (edges) or bounding-box centre (bodies) inside this box.",
  ),
  near: objectSchema(
    { point, distance: positiveNumberSchema },
    ["point", "distance"],
    "Centroid/midpoint within `distance` mm of `point`.",
  ),
  createdBy: described(
    nonEmptyStringSchema,
    'Provenance: made by this step (feature id or History name, e.g. "Extrude 2"). Edges: either side face made by it.',
  ),
  adjacentTo: objectSchema(
    { bodyId: nonEmptyStringSchema, key: nonEmptyStringSchema },
    ["bodyId", "key"],
    "Faces: share an edge with this face. Edges: bound this face.",
  ),
  name: described(nonEmptyStringSchema, "Readable name contains this text (case-insensitive)."),
  component: described(
    nonEmptyStringSchema,
    "Only faces, edges or bodies of this component (id or name; assembly.get lists them).",
  ),
});

/**
 * `of` is the one required parameter. Two defaults written here are stated again in the code that
 * uses them, 1 degree in `prepareSearch` and 0.01 in `farthest`, so change both places together.
 */
export const SELECT_QUERY_SPEC: ApiMethodSpec = {
  kind: "query",
  capability: "document.read",
  summary:
    "Finds faces, edges or bodies by type, direction (normal, axis), size (area, length, radius, volume), position (box, near a point, extreme along a direction: top-most …), holes vs bosses, adjacency, the step that created them and names — use it instead of asking the user to click. Returns references usable in every write.",
  params: objectSchema(
    {
      of: {
        enum: ["faces", "edges", "bodies", "components"],
        description:
          "What to find (`components`: the assembly’s rigid parts, Phase 2; they take name, volume, within, near).",
      },
      bodyIds: described(idListSchema, "Only these bodies (default: every body)."),
      where,
      extreme: objectSchema(
        {
          direction: described(
            direction,
            'Keep the matches farthest along this direction ("+Z" top-most, "-X" left-most).',
          ),
          tolerance: { type: "number", minimum: 0, default: 0.01, description: "mm" },
        },
        ["direction"],
      ),
      orderBy: {
        enum: ["area", "length", "radius", "volume", "x", "y", "z"],
        description: "Sort the matches (descending for sizes, ascending for x/y/z unless `descending`).",
      },
      descending: { type: "boolean" },
      limit: { type: "integer", minimum: 1, maximum: 200, default: 25 },
      scope: readScopeSchema,
    },
    ["of"],
  ),
  result:
    "{of, count, total, truncated, items: [{kind, ref: {bodyId, key} (faces/edges) | bodyId (bodies) | componentId + bodyIds (components), name, type, normal?, axis?, radius?, hole?, centroid|midpoint|center, area|length|volume, createdBy: {featureId, name}}]}",
};

/** The parameters as what their schema makes sure they are. */
export function readSelectQuery(params: Readonly<Record<string, unknown>>): SelectQuery {
  // The assertion narrows `params` for the return below; the object itself is handed on unchanged.
  checkSelectQuery(params);
  return params;
}

function checkSelectQuery(params: unknown): asserts params is SelectQuery {
  // Reports the first problem alone, even when several were found.
  const [problem] = validateSchema(params, SELECT_QUERY_SPEC.params);
  if (problem !== undefined) throw new ApiError("invalidParams", `select.query: ${problem}`);
}
