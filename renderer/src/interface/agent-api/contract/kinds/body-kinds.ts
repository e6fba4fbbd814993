/*
 * Describes the parameters of the steps that work on whole bodies: shell, boolean, move and
 * appearance. Each spec names its body by a non-empty id and passes `objectSchema` a list of the
 * fields that a step can't do without. The colour and material schemas are shared between a body
 * and its single faces, so both accept the same values.
 */
import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";
import {
  defRef,
  idListSchema,
  nonEmptyStringSchema,
  numberSchema,
  objectSchema,
  positiveNumberSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import type { ApiFeatureKindSpec } from "#store/api/api-contribution.ts";

import { numberOrFormula } from "./number-or-formula.ts";

/**
 * `thickness` isn't in the required list because `thicknessExpression` may stand in for it;
 * requiring it would refuse a step given by formula. `faces` is required and needs at least one
 * entry, so a hollow body without an opening can't be asked for.
 */
export const SHELL_KIND: ApiFeatureKindSpec = {
  label: "Shell",
  summary: "Hollows a body and opens the given faces. Needs `thickness` or `thicknessExpression`.",
  params: objectSchema(
    {
      bodyId: nonEmptyStringSchema,
      faces: { type: "array", items: defRef("FaceInput"), minItems: 1 },
      ...numberOrFormula("thickness", positiveNumberSchema),
      direction: { enum: ["inside", "outside"], default: "inside", description: "Where the walls grow to." },
      clearance: {
        type: "number",
        minimum: 0,
        maximum: 5,
        description:
          "Walls that grow outwards leave this gap around the body: 0.2 mm for a printed case that fits over the part.",
      },
      faceThickness: { type: "array", items: defRef("ShellFaceThickness") },
    },
    ["faces"],
  ),
};

/**
 * `operation` has no default, so the caller has to choose one. The two keep flags are independent:
 * one spares the tools, the other the target.
 */
export const BOOLEAN_KIND: ApiFeatureKindSpec = {
  label: "Boolean",
  summary: "Unites bodies, subtracts them from one, or keeps what they share. The tool bodies are used up.",
  params: objectSchema(
    {
      operation: { enum: ["union", "subtract", "intersect"] },
      targetBodyId: nonEmptyStringSchema,
      toolBodyIds: idListSchema,
      keepTools: { type: "boolean", default: false },
      keepTarget: {
        type: "boolean",
        default: false,
        description: 'The target stays as it was, and the result is a new body "body:<featureId>".',
      },
    },
    ["operation", "targetBodyId", "toolBodyIds"],
  ),
};

/**
 * Only `bodyId` is required: `dx` 10 on its own moves the body by (10, 0, 0).
 */
export const MOVE_KIND: ApiFeatureKindSpec = {
  label: "Move",
  summary: "Moves a body by (dx, dy, dz) mm; one that is left out is 0.",
  params: objectSchema({ bodyId: nonEmptyStringSchema, dx: numberSchema, dy: numberSchema, dz: numberSchema }, [
    "bodyId",
  ]),
};

/**
 * Exactly six hex digits in either case: "#1A2b3C" passes, "#abc" and an eight-digit form with
 * alpha don't. See-through bodies use `opacity` instead.
 */
const colour: JsonSchema = { type: "string", pattern: "^#[0-9a-fA-F]{6}$", description: '"#RRGGBB".' };
/**
 * The pattern checks the form alone, not whether the id is in the list: 1 to 63 characters, the
 * first a lower-case letter or digit, so "PLA" and "-pla" fail.
 */
const material: JsonSchema = {
  type: "string",
  pattern: "^[a-z0-9][a-z0-9-]{0,62}$",
  description: 'An id of materials.list, such as "pla", "aluminium-brushed", "glass-clear" or "wood-oak".',
};

/**
 * `color` is required even when a material is given. An entry of `faces` needs only its `face`, so
 * it may set a colour, a material or both.
 */
export const APPEARANCE_KIND: ApiFeatureKindSpec = {
  label: "Appearance",
  summary:
    "Colours a body, also in 3MF and STEP files. Materials and the looks of single faces show in the visualized display mode and go into GLB and USDZ files.",
  params: objectSchema(
    {
      bodyId: nonEmptyStringSchema,
      color: colour,
      opacity: {
        type: "number",
        exclusiveMinimum: 0,
        maximum: 1,
        description: "Only on the screen: a see-through body shows what is inside. 1 when absent.",
      },
      material,
      faces: {
        type: "array",
        items: objectSchema({ face: defRef("FaceInput"), color: colour, material }, ["face"]),
        description: "The last appearance step of a body decides.",
      },
    },
    ["bodyId", "color"],
  ),
};
