/*
 * Holds the JSON schema pieces that the relief methods share for ids, points, outlines and the
 * placing of shapes. Small builders add a description or a default to general schemas, and the
 * constants are spread into the parameter lists of the methods. The defaults given here describe
 * the interface; several `edit` functions repeat them in their destructuring, so the two must be
 * kept in step.
 */
import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";
import {
  listSchema,
  nonEmptyStringSchema,
  numberSchema,
  objectSchema,
  positiveNumberSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";

export const text = (description: string): JsonSchema => ({ ...nonEmptyStringSchema, description });

/**
 * The `default` key is left out entirely without a fallback, so an optional parameter with no
 * default is not described as having one.
 */
export const positive = (description: string, fallback?: number): JsonSchema => ({
  ...positiveNumberSchema,
  ...(fallback !== undefined && { default: fallback }),
  description,
});

/**
 * `maxItems` equals the required count, so the list has exactly that many numbers: with 2, [1, 2]
 * passes and [1, 2, 3] does not.
 */
export const numbersSchema = (count: number): JsonSchema => ({ ...listSchema(numberSchema, count), maxItems: count });

export const reliefIdSchema = text("Relief id (relief.list).");
export const pointSchema: JsonSchema = { ...numbersSchema(2), description: "[u, v] in the relief plane, mm." };
export const polylineSchema: JsonSchema = {
  ...listSchema(pointSchema, 2),
  description: "Points [u, v] in the relief plane, mm.",
};
/**
 * Has no description of its own because the axes depend on the use: [t, z], [r, z] or [u, z].
 */
export const profilePointsSchema = listSchema(numbersSchema(2), 2);
export const colorSchema: JsonSchema = { type: "string", pattern: "^#[0-9a-fA-F]{6}$" };
export const percentileSchema: JsonSchema = { type: "number", minimum: 0, maximum: 100, default: 75 };

/**
 * `oneOf` demands exactly one of `featureId` and `polygons`; both together fail, as does neither.
 * `region` matters only beside `featureId`, since `resolveOutline` returns given polygons without
 * looking at it.
 */
export const outlineSchema = (description: string): JsonSchema => ({
  ...objectSchema({
    featureId: text("A sketch step whose closed region is used."),
    region: text("Region key (sketches.list / the extrude profile keys); default: the largest region of the sketch."),
    polygons: {
      ...listSchema(listSchema(pointSchema, 3), 1),
      description: "Closed loops [[u, v], …] in the relief plane, even-odd: a loop inside another is a hole.",
    },
  }),
  oneOf: [{ required: ["featureId"] }, { required: ["polygons"] }],
  description,
});

/** How a shape is put on the surface. */
export const STANDING_SCHEMAS: Readonly<Record<string, JsonSchema>> = {
  base: {
    oneOf: [{ enum: ["body", "flat"] }, numberSchema],
    default: "body",
    description:
      "What the shape stands on (for max/min/replace): `body` the current surface, `flat` the reference plane (0), or a height in mm.",
  },
  mode: {
    enum: ["add", "sub", "max", "min", "replace"],
    default: "add",
    description:
      "`add`/`sub` add/subtract the shape height; `max`/`min` keep the higher/lower of the current surface and base + shape; `replace` sets base + shape.",
  },
};

/**
 * Text for the method's description, not a schema. `editMethod` appends the names of the counts
 * for each operation.
 */
export const EDIT_RESULT =
  "{reliefId, bodyId, nx, ny, px, heights: {min, max, mean}, unknown, volumeMm3, triangles, clamped, …op counts}";
