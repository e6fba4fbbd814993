/*
 * Holds the JSON schemas that the exploded-view methods share for their parameters, so that a
 * part, a pose or a step is described in one way everywhere. Steps are not spelled out where they
 * are used but referred to by name, so a schema that takes steps needs the definitions at the end
 * alongside it.
 */
import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";
import {
  defRef,
  listSchema,
  nonEmptyStringSchema,
  numberSchema,
  objectSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import { variantSchema } from "#foundation/basics/json-schema/variant-schema.ts";

// What all methods of exploded views describe their parameters with.

export const componentRefSchema: JsonSchema = {
  oneOf: [
    variantSchema("component", { componentId: nonEmptyStringSchema }),
    variantSchema("instance", { featureId: nonEmptyStringSchema, index: { type: "integer", minimum: 0 } }),
  ],
  description:
    "A component (its id: `explode.views.list` units, `assembly.get`) or one copy of a `componentInstance` step.",
};

/**
 * Only the count of numbers is checked, not the length of the vector: [0, 0, 5] is as valid as [0,
 * 0, 1].
 */
const directionSchema: JsonSchema = {
  oneOf: [{ const: "auto" }, { type: "array", items: numberSchema, minItems: 3, maxItems: 3 }],
  description:
    "A world direction (normalised on use) or `auto`: the moved part’s joint axis, else its principal axis (long axis of an elongated part, normal of a flat one), else radial — resolved live, pointing away from the rest.",
};

/**
 * The bare form is for a stored view, where having no spread means leaving `auto` out. The `null`
 * that removes a spread is allowed only in `autoSpreadSchema`.
 */
const amountSchema = objectSchema({ amount: { type: "number", minimum: 0, maximum: 1 } }, ["amount"]);

export const viewRefSchema: JsonSchema = {
  ...nonEmptyStringSchema,
  description: "Exploded view id or name (explode.views.list).",
};

export const stepsSchema: JsonSchema = listSchema(defRef("ExplodeStep"));

export const autoSpreadSchema: JsonSchema = {
  oneOf: [amountSchema, { type: "null" }],
  description: "The automatic radial spread before the steps (0..1); `null` removes it.",
};

export const poseSchema: JsonSchema = {
  type: "object",
  additionalProperties: numberSchema,
  description: "DOF values the view explodes from (`explode · pose`; default: rest).",
};

/**
 * `satisfies` checks the entries as schemas yet keeps the exact keys in the type, which an
 * annotation as a string record would lose.
 */
export const stepPositionSchemas = {
  step: { type: "integer", minimum: 0, description: "0-based step (default: the whole view)." },
  progress: {
    type: "number",
    minimum: 0,
    maximum: 1,
    description: "Within the step (default 1); without `step`, over the whole view.",
  },
} as const satisfies Readonly<Record<string, JsonSchema>>;

/**
 * The key `ExplodeStep` is the name that `stepsSchema` refers to, so the two must be renamed
 * together. A step needs only `components`; its direction, distance and name may be left out.
 */
export const EXPLODE_DEFS: Readonly<Record<string, JsonSchema>> = {
  ExplodeStep: objectSchema(
    {
      id: { ...nonEmptyStringSchema, description: "Unique in its view (generated when left out)." },
      name: { type: "string" },
      components: listSchema(componentRefSchema, 1),
      direction: directionSchema,
      distance: { type: "number", minimum: 0, description: "Travel, mm (default 20)." },
      rotate: objectSchema({ axis: directionSchema, angle: { ...numberSchema, description: "deg" } }, [
        "axis",
        "angle",
      ]),
    },
    ["components"],
  ),
  ExplodeView: objectSchema(
    {
      id: nonEmptyStringSchema,
      name: { type: "string" },
      auto: amountSchema,
      steps: stepsSchema,
      trails: { type: "boolean" },
    },
    ["id", "name", "steps"],
  ),
};
