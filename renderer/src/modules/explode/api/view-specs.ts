/*
 * Declares, as plain data, the calls that list, edit, evaluate and show exploded views. A spec
 * starts from a shared kind (a query, a command on the document, or `SHOW` for what is on screen)
 * and adds a summary, a parameter schema and a result. Parameters are built from shared schema
 * pieces, so a step or a pose has the same form wherever it is accepted. Results are plain
 * strings: the type checker won't notice when an answer changes shape, so they have to be kept in
 * step by hand.
 */
import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";
import {
  expectedRevisionSchema as expectedRevision,
  nonEmptyStringSchema,
  objectSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import type { ApiMethodSpec } from "#store/api/api-contribution.ts";
import { QUERY, COMMAND } from "#store/api/method-kinds.ts";

import {
  autoSpreadSchema as auto,
  poseSchema as pose,
  stepPositionSchemas,
  stepsSchema as steps,
  viewRefSchema as view,
} from "./explode-schemas.ts";

/**
 * For the calls that change what the user sees rather than the document; `as const` keeps the
 * literal types that the spec type can be checked against.
 */
const SHOW = { kind: "command", capability: "view.write" } as const;

/**
 * What create and update have in common. A field added here appears in both calls at once.
 */
const fields: Readonly<Record<string, JsonSchema>> = {
  name: { type: "string" },
  auto,
  steps,
  trails: { type: "boolean" },
  expectedRevision,
};

export const LIST_SPEC: ApiMethodSpec = {
  ...QUERY,
  summary:
    "The exploded views (steps with their components, directions, distances), each view’s phase count, the units that can explode (components, instance copies, loose bodies) and what the user’s view shows.",
  params: objectSchema({}),
  result:
    "{revision, views: [ExplodeView & {phases, problems}], units: [{key, ref, name, bodyIds, fastener, grounded}], shown: {view, position, playing} | null, autoAmount}",
};

/**
 * Takes an optional `id` beside the shared fields, and passes no list of required names, unlike
 * update.
 */
export const CREATE_SPEC: ApiMethodSpec = {
  ...COMMAND,
  summary:
    "Adds an exploded view (one undo step; not inside a transaction): steps, an automatic spread, trail lines (default on).",
  params: objectSchema({ id: nonEmptyStringSchema, ...fields }),
  result: "{view: ExplodeView, revision}",
};

/**
 * Here `view` says which view is meant and is the one required name; the new name travels
 * separately in `fields`.
 */
export const UPDATE_SPEC: ApiMethodSpec = {
  ...COMMAND,
  summary:
    "Changes an exploded view (one undo step): name, auto spread, trails, or its steps (replaced as a whole — reorder, edit, add, remove).",
  params: objectSchema({ view, ...fields }, ["view"]),
  result: "{view: ExplodeView, revision}",
};

export const DELETE_SPEC: ApiMethodSpec = {
  ...COMMAND,
  summary: "Removes an exploded view (one undo step).",
  params: objectSchema({ view, expectedRevision }, ["view"]),
  result: "{view, revision}",
};

/**
 * `transforms` defaults to true, and the result marks that key as optional because a caller can
 * turn the matrices off.
 */
export const EVALUATE_SPEC: ApiMethodSpec = {
  ...QUERY,
  summary:
    "A view at a step: every moved body’s transform (column-major 4×4, mm), the units’ boxes, the trail lines and the running step’s arrow — no kernel call.",
  params: objectSchema({ view, ...stepPositionSchemas, pose, transforms: { type: "boolean", default: true } }, [
    "view",
  ]),
  result:
    "{view, position, phases, transforms?: {bodyId: number[16]}, units: [{key, name, min, max}], bounds, trails: [{unit, from, to}], active: {step, from, direction, distance, progress} | null, problems}",
};

/**
 * `view` accepts null as well as a reference, and isn't in a required list, so both ways of going
 * back to assembled pass the schema.
 */
export const SHOW_SPEC: ApiMethodSpec = {
  ...SHOW,
  summary:
    "Shows a view in the user’s 3D view at a step: the explode bar opens there, paused (the user plays, scrubs or closes it — closing reassembles), like `motion.show` and the motion bar. View state, like the camera: no undo step, not saved. Without `view` (or `null`): back to assembled, the bar closes.",
  params: objectSchema({ view: { oneOf: [view, { type: "null" }] }, ...stepPositionSchemas }),
  result: "{view, position, phases, movedBodies}",
};

export const AUTO_SPEC: ApiMethodSpec = {
  ...SHOW,
  summary:
    "The Explode slider: an automatic radial spread of the whole model in the user’s view (0 assembled … 1 fully apart; view state). Sub-assemblies separate first, fasteners leave along their axes; at 1 no two parts’ boxes overlap.",
  params: objectSchema({ amount: { type: "number", minimum: 0, maximum: 1 } }, ["amount"]),
  result: "{amount, movedBodies, levels, bounds}",
};
