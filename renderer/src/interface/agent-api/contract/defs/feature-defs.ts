/*
 * Defines schema pieces for steps that pick edges by rule, drill holes, thicken faces or profiles,
 * or give a shell wall its own thickness. Where there are several forms, a `oneOf` lists variants
 * told apart by `kind`; their second argument holds the required fields and the fourth the
 * optional ones, so a blind hole needs `depth` but may omit `throughWall`. FaceInput and
 * ExtrudeProfile are only named here and have to be registered alongside.
 */
import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";
import {
  defRef,
  flagSchema,
  nonEmptyStringSchema,
  numberSchema,
  objectSchema,
  positiveNumberSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import { variantSchema } from "#foundation/basics/json-schema/variant-schema.ts";

/**
 * Shared so that a face goes under the same field name in an edge rule and in a shell thickness.
 */
const face = { face: defRef("FaceInput") };
/**
 * The schema asks only for a non-empty string; it cannot tell whether such a body exists.
 */
const bodyId = { bodyId: nonEmptyStringSchema };

/** What single kinds of steps are described with. */
export const FEATURE_DEFS: Readonly<Record<string, JsonSchema>> = {
  EdgeRule: {
    description:
      "Edges picked by rule, re-evaluated on every replay: every edge of a face, or every sharp concave (inside) / convex (outside) edge of a body.",
    oneOf: [variantSchema("faceEdges", face), variantSchema("concave", bodyId), variantSchema("convex", bodyId)],
  },
  HolePlacement: {
    oneOf: [
      variantSchema(
        "point",
        { u: numberSchema, v: numberSchema },
        "A point in the face plane frame (for axis-aligned faces the world axes of the parallel construction plane: XY u=X v=Y, XZ u=X v=Z, YZ u=Y v=Z).",
      ),
      variantSchema(
        "sketchPoint",
        { featureId: nonEmptyStringSchema, entityId: nonEmptyStringSchema },
        "A sketch point entity, or a circle/arc (its centre), projected onto the face.",
      ),
    ],
  },
  HoleExtent: {
    oneOf: [
      variantSchema("blind", { depth: positiveNumberSchema }, undefined, {
        throughWall: {
          ...flagSchema,
          description: "Through the wall that the hole begins in, however thick that is, and not into the next one.",
        },
      }),
      variantSchema("through", {}, "Through the whole body."),
    ],
  },
  ThickenSource: {
    oneOf: [
      variantSchema("faces", { faces: { type: "array", items: defRef("FaceInput"), minItems: 1 } }),
      variantSchema("profile", { profile: defRef("ExtrudeProfile") }),
    ],
  },
  ShellFaceThickness: objectSchema(
    { ...face, thickness: positiveNumberSchema },
    ["face", "thickness"],
    "The wall growing from `face` gets its own thickness.",
  ),
};
