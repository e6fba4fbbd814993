/*
 * Describes the values that modelling steps are put together from, such as planes, points, axes,
 * paths, profiles, extents and patterns, and the items of a selection. Most are a `oneOf` whose
 * variants carry a `kind`, so the kind decides which other fields are required or allowed.
 * Definitions point to one another by name through `defRef`, also to Vec3, FaceInput and
 * EdgeInput, which are defined with the references. Renaming one therefore means changing each
 * place that names it, and all of them must end up in the same schema document.
 */
import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";
import {
  defRef,
  idListSchema,
  nonEmptyStringSchema,
  numberSchema,
  objectSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import { variantSchema } from "#foundation/basics/json-schema/variant-schema.ts";

/**
 * This and the next three records are the required fields of variants, spread where a variant
 * needs more, as in `{ ...edge, near }`. Sharing them keeps a field's name the same from one
 * definition to the next.
 */
const edge = { edge: defRef("EdgeInput") };
/**
 * FaceInput takes a key or a selector, so `{ bodyId, select: ">Z" }` is valid wherever this field
 * appears.
 */
const face = { face: defRef("FaceInput") };
/**
 * Stands for sketches, construction planes and construction axes alike. The schema checks for a
 * non-empty string only, not that the step exists or is of the kind that the variant means.
 */
const featureId = { featureId: nonEmptyStringSchema };
const bodyId = { bodyId: nonEmptyStringSchema };
/**
 * An `enum` compares exactly, so "z" is refused.
 */
const worldAxis: JsonSchema = { enum: ["X", "Y", "Z"] };
/**
 * Ends the descriptions of `frame`, `shown`, `point` and `line`. Those fields are passed as
 * optional ones, so that a client can leave them out: `{ kind: "construction", featureId: "f" }`
 * is a complete sketch plane.
 */
const FILLED = "filled by the server";

/** Up to so many instances along one direction of a pattern step. */
const MAX_PATTERN_INSTANCES = 200;

/**
 * Bounds the count of one direction. The limit of 1000 for a whole step spans several counts, so
 * it stands only in the description of PatternDefinition: 50 × 30 satisfies both counts here
 * although it makes 1500 instances.
 */
const patternCount = (minimum: number): JsonSchema => ({
  type: "integer",
  minimum,
  maximum: MAX_PATTERN_INSTANCES,
});

/**
 * The count may be 1 here, which adds no instances, while the first direction of a pattern needs
 * at least 2. Counts multiply and include the original: 3 along the first and 4 along the second
 * give 12 instances. The direction as a whole is optional, but once given it needs all three
 * fields.
 */
const furtherDirection = (description: string): JsonSchema =>
  objectSchema(
    { direction: defRef("AxisRef"), count: patternCount(1), spacing: numberSchema },
    ["direction", "count", "spacing"],
    description,
  );

/**
 * Leaving out a field and sending it empty are different things: a sketch profile without
 * `regions` means every closed region, whereas an empty list is refused. The target of `toObject`
 * is a choice of its own with a second `kind`, as in `{ kind: "toObject", target: { kind: "body",
 * bodyId: "body:a" } }`. Defaults of the two pattern modes are opposite: linear `spacing` lies
 * between neighbours, circular `angle` covers all instances, so 5 instances at a linear spacing of
 * 10 span 40, or 10 in "total" mode.
 */
export const MODELLING_DEFS: Readonly<Record<string, JsonSchema>> = {
  SketchPlane: {
    oneOf: [
      variantSchema("plane", { plane: { enum: ["XY", "XZ", "YZ"] } }, undefined, { offset: numberSchema }),
      variantSchema("face", face, "The plane of a planar face."),
      variantSchema(
        "construction",
        featureId,
        `A construction plane by the id of its step; \`frame\` and \`shown\` are ${FILLED}.`,
        {
          frame: defRef("Frame"),
          shown: objectSchema({ center: defRef("Vec3"), size: numberSchema }, ["center", "size"]),
        },
      ),
    ],
  },
  Frame: objectSchema(
    { origin: defRef("Vec3"), u: defRef("Vec3"), v: defRef("Vec3"), normal: defRef("Vec3") },
    ["origin", "u", "v", "normal"],
    "Sketch coordinates (u, v) stand for origin + u·U + v·V; `normal` is the direction of an extrude.",
  ),
  PointRef: {
    oneOf: [
      variantSchema("point", { point: defRef("Vec3") }, "A point in space."),
      variantSchema("edgeEnd", { ...edge, near: defRef("Vec3") }, "The end of the edge that is nearest to `near`."),
      variantSchema("edgeMid", edge, "The middle of the edge."),
      variantSchema("circleCenter", edge, "The centre of a circular edge."),
      variantSchema(
        "meshVertex",
        { meshId: nonEmptyStringSchema, vertex: { type: "integer", minimum: 0 } },
        `A vertex of a reference mesh; \`point\`, where it is now, is ${FILLED}.`,
        { point: defRef("Vec3") },
      ),
    ],
  },
  ExtrudeExtent: {
    description: "Which way it goes follows the sign of the extrude's `distance`.",
    oneOf: [
      variantSchema("distance", {}, "As far as `distance`; the default."),
      variantSchema("throughAll", {}, "Through every body; both ways when symmetric."),
      variantSchema(
        "toObject",
        { target: { oneOf: [variantSchema("face", face), variantSchema("body", bodyId)] } },
        "Up to a face, a planar one counting as its whole plane, or to the first contact with a body.",
      ),
    ],
  },
  ExtrudeProfile: {
    oneOf: [
      variantSchema(
        "sketch",
        featureId,
        'Every closed region of the sketch, or only those whose keys (sketches.list) `regions` lists; "#" keeps the place of a deleted one. `whole` is filled by the server.',
        { regions: idListSchema, whole: idListSchema },
      ),
      variantSchema("face", face, "A planar face; an extrude pushes or pulls it along its outward normal."),
    ],
  },
  AxisRef: {
    oneOf: [
      variantSchema("world", { axis: worldAxis }, "Through `origin`, by default that of the world.", {
        origin: defRef("Vec3"),
      }),
      variantSchema("edge", edge, "A straight edge, or the axis of a circular one."),
      variantSchema(
        "sketchLine",
        { ...featureId, entityId: nonEmptyStringSchema },
        "A line of a sketch, also a construction line.",
      ),
      variantSchema("construction", featureId, `A construction axis by the id of its step; \`line\` is ${FILLED}.`, {
        line: objectSchema({ point: defRef("Vec3"), dir: defRef("Vec3") }, ["point", "dir"]),
      }),
    ],
  },
  PathRef: {
    oneOf: [
      variantSchema(
        "edges",
        { edges: { type: "array", items: defRef("EdgeInput"), minItems: 1 } },
        "Body edges that join end to end.",
      ),
      variantSchema(
        "sketch",
        { ...featureId, region: nonEmptyStringSchema },
        "The closed outer outline of a region of a sketch.",
      ),
      variantSchema("line", { start: defRef("Vec3"), end: defRef("Vec3") }, "A straight line in space."),
      variantSchema(
        "sketchCurves",
        { ...featureId, curves: idListSchema },
        "Curves of one sketch, open ones too, that join end to end; in any order.",
      ),
    ],
  },
  PatternDefinition: {
    description: "The counts include the original; a step makes at most 1000 instances.",
    oneOf: [
      variantSchema(
        "linear",
        { direction: defRef("AxisRef"), count: patternCount(2), spacing: numberSchema },
        undefined,
        {
          spacingMode: {
            enum: ["spacing", "total"],
            default: "spacing",
            description: '"total": the spacings run from the first instance to the last.',
          },
          second: furtherDirection("Makes a grid of count × second count instances."),
          third: furtherDirection("Needs a second direction."),
        },
      ),
      variantSchema(
        "circular",
        {
          axis: defRef("AxisRef"),
          count: patternCount(2),
          angle: {
            type: "number",
            exclusiveMinimum: 0,
            maximum: 360,
            description: "Degrees over all instances; 360 spreads them evenly.",
          },
        },
        undefined,
        {
          angleMode: {
            enum: ["total", "spacing"],
            default: "total",
            description: '"spacing": the angle lies between neighbours.',
          },
          uniform: {
            type: "boolean",
            default: false,
            description: "true: copies move along the circle without turning.",
          },
        },
      ),
    ],
  },
  SelectionItem: {
    oneOf: [
      variantSchema("body", bodyId),
      variantSchema("face", { ...bodyId, faceKey: nonEmptyStringSchema }),
      variantSchema("edge", { ...bodyId, edgeKey: nonEmptyStringSchema }),
      variantSchema("sketchProfile", featureId, "One region of a sketch, or every one.", {
        regionKey: nonEmptyStringSchema,
      }),
      variantSchema("feature", featureId),
      variantSchema("sketchCurve", { ...featureId, entityId: nonEmptyStringSchema }, "Outside the sketch editor."),
      variantSchema("worldAxis", { axis: worldAxis }),
    ],
  },
};
