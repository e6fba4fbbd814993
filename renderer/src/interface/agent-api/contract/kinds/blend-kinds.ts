/*
 * Describes the parameters of the two edge-blending steps, fillet and chamfer, as JSON Schema
 * data; no geometry is computed here. Both specs hold the same `edges` and `rules` objects, and
 * take their main sizes from `numberOrFormula`, whose result is spread in as two sibling
 * properties, the number and its `Expression` twin. Neither spec passes a list of required fields,
 * so the needs that depend on other fields are told in the summaries and descriptions.
 */
import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";
import { defRef, objectSchema, positiveNumberSchema } from "#foundation/basics/json-schema/schema-pieces.ts";
import type { ApiFeatureKindSpec } from "#store/api/api-contribution.ts";

import { numberOrFormula } from "./number-or-formula.ts";

/**
 * One object for both kinds, so a change here reaches fillet and chamfer alike.
 */
const edges: JsonSchema = {
  type: "array",
  items: defRef("EdgeInput"),
  default: [],
  description: "Tangent chains go along. May be left out when `rules` pick edges.",
};
const rules: JsonSchema = { type: "array", items: defRef("EdgeRule") };

/**
 * `setback` has no `default` keyword because its default depends on another field: a size of 4 mm
 * gives 6 mm. With `radius` 2 and `radius2` 5, a chain starts at 2 mm and ends at 5 mm.
 */
export const FILLET_KIND: ApiFeatureKindSpec = {
  label: "Fillet",
  summary:
    "Rounds edges of one body, picked one by one, by rules, or both. Needs `radius` or `radiusExpression`. A second radius needs a plain fillet: no chord width, G2 continuity or setback corners; an overflow mode also needs a constant radius.",
  params: objectSchema({
    edges,
    ...numberOrFormula("radius", positiveNumberSchema),
    sizeMode: {
      enum: ["radius", "chord"],
      default: "radius",
      description: '"chord": `radius` is the width between the two lines where the fillet begins.',
    },
    continuity: {
      enum: ["g1", "g2"],
      default: "g1",
      description: '"g2": continuous curvature; `radius` is how far from the edge the fillet begins.',
    },
    corner: {
      enum: ["rollingBall", "setback"],
      default: "rollingBall",
      description:
        '"setback": where three fillets meet they stop short by `setback`, and one smooth patch fills the corner.',
    },
    setback: { ...positiveNumberSchema, description: "In mm; by default 1.5 times the size." },
    overflow: {
      enum: ["auto", "smooth", "cliff", "notch"],
      default: "auto",
      description:
        'Where the fillet runs over the far edge of a face: "smooth" rolls on onto the face beyond, "cliff" ends on that edge, "notch" is cut off by the faces beyond; "auto" takes the first that works.',
    },
    ...numberOrFormula("radius2", {
      ...positiveNumberSchema,
      description: "The radius at the end of each chain of edges; `radius` is then that at its start.",
    }),
    rules,
  }),
};

/**
 * `distance2` and `angle` stay optional because `mode` decides which of them counts; without a
 * `mode`, `distance` alone is enough. With "twoDistances", 2 and 3, `flip` changes the face on
 * which the 2 is measured. An `angle` of 90 passes, 0 doesn't.
 */
export const CHAMFER_KIND: ApiFeatureKindSpec = {
  label: "Chamfer",
  summary: "Bevels edges of one body, picked one by one, by rules, or both. Needs `distance` or `distanceExpression`.",
  params: objectSchema({
    edges,
    ...numberOrFormula("distance", positiveNumberSchema),
    mode: {
      enum: ["equal", "twoDistances", "distanceAngle"],
      default: "equal",
      description: '"twoDistances" uses `distance` and `distance2`, "distanceAngle" `distance` and `angle`.',
    },
    ...numberOrFormula("distance2", positiveNumberSchema),
    angle: { type: "number", exclusiveMinimum: 0, maximum: 90, description: "In degrees." },
    flip: {
      type: "boolean",
      description: "Measures `distance` on the other face of each edge; by default on the one with the smaller key.",
    },
    rules,
  }),
};
