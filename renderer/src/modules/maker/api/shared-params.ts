/*
 * Holds the JSON schema pieces that the maker's feature kinds and methods are put together from.
 * Number ranges and formula fields are small builders, while placement, seat and body operation
 * are fixed tables spread into larger schemas. The same placement table serves stored steps, where
 * plane, center and rotation are required, and method calls, where the caller may omit them.
 */
import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";
import { defRef, described, nonEmptyStringSchema, objectSchema } from "#foundation/basics/json-schema/schema-pieces.ts";
import { BODY_OPERATIONS } from "#foundation/model/feature-kinds/body-operation.ts";

export type Params = Readonly<Record<string, JsonSchema>>;

/**
 * Zero passes; only negative numbers are refused.
 */
export const sizeSchema: JsonSchema = { type: "number", minimum: 0 };
export const booleanSchema: JsonSchema = { type: "boolean" };
export const between = (minimum: number, maximum: number): JsonSchema => ({ type: "number", minimum, maximum });
/**
 * Both ends are included: wholeBetween(1, 4) takes 1 and 4 but refuses 2.5.
 */
export const wholeBetween = (minimum: number, maximum: number): JsonSchema => ({ type: "integer", minimum, maximum });

/** The formulas that may stand beside those numbers. */
export const formulasFor = (...fields: readonly string[]): Params =>
  Object.fromEntries(
    fields.map((field) => [
      `${field}Expression`,
      described(nonEmptyStringSchema, `Formula over document parameters, resolved into \`${field}\`.`),
    ]),
  );

const WHERE = 'Where it stands (default XY). A face: {kind: "face", face: FaceInput}.';

/**
 * None of these is marked as required here; each schema that spreads the table names its own
 * required keys.
 */
const PLACEMENT: Params = {
  plane: described(defRef("SketchPlane"), WHERE),
  center: described(defRef("Vec3"), "World point, dropped onto the plane (default: the plane/face centre)."),
  rotation: { type: "number", description: "Degrees about the plane normal (default 0)." },
  flip: described(booleanSchema, "Build to the other side of the plane."),
};

/**
 * A step may lack a seat altogether, but one that is present must have both `face` and `center`.
 */
const SEAT: JsonSchema = {
  ...objectSchema(
    { face: defRef("FaceRef"), center: defRef("Vec3"), former: defRef("FaceRef"), isLeft: booleanSchema },
    ["face", "center"],
  ),
  description:
    "The hole or post that it was put on and goes along with, until it gets another `center`; kept by the server.",
};

/**
 * `targetBodyId` is optional at this level even for an operation other than "new"; the schema
 * can't tie one to the other.
 */
const OPERATION: Params = { operation: { enum: BODY_OPERATIONS, default: "new" }, targetBodyId: nonEmptyStringSchema };

/** Of a part that stands on a plane. */
export const placedSchema = (required: Params, optional: Params): JsonSchema =>
  objectSchema({ ...PLACEMENT, seat: SEAT, ...required, ...optional }, [
    "plane",
    "center",
    "rotation",
    ...Object.keys(required),
  ]);

/** Of one that may also be combined with a body. */
export const generatorSchema = (required: Params, optional: Params): JsonSchema =>
  objectSchema({ ...PLACEMENT, seat: SEAT, ...OPERATION, ...required, ...optional }, [
    "plane",
    "center",
    "rotation",
    "operation",
    ...Object.keys(required),
  ]);

/** Of the methods that place a part; they also take the name of a world plane. */
export const PLACEMENT_ARGUMENTS: Params = {
  ...PLACEMENT,
  plane: { oneOf: [{ enum: ["XY", "XZ", "YZ"] }, defRef("SketchPlane")], description: WHERE },
  ...OPERATION,
};
