import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";
import {
  defRef,
  nonEmptyStringSchema,
  numberSchema,
  objectSchema,
  positiveNumberSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";

import { variantSchema } from "../variant-schema.ts";

const face = { face: defRef("FaceInput") };
const bodyId = { bodyId: nonEmptyStringSchema };

/** What single kinds of steps are described with. */
export const FEATURE_DEFS: Readonly<Record<string, JsonSchema>> = {
  EdgeRule: {
    description: "Edges by a rule, which is applied anew on every rebuild.",
    oneOf: [
      variantSchema("faceEdges", face, "Every edge of a face."),
      variantSchema("concave", bodyId, "Every sharp inside edge of a body."),
      variantSchema("convex", bodyId, "Every sharp outside edge of a body."),
    ],
  },
  HolePlacement: {
    oneOf: [
      variantSchema(
        "point",
        { u: numberSchema, v: numberSchema },
        "In the frame of the face's plane. Faces along the world's planes keep its axes: XY u = X, v = Y; XZ u = X, v = Z; YZ u = Y, v = Z.",
      ),
      variantSchema(
        "sketchPoint",
        { featureId: nonEmptyStringSchema, entityId: nonEmptyStringSchema },
        "A point of a sketch, or the centre of a circle or arc, projected onto the face.",
      ),
    ],
  },
  HoleExtent: {
    oneOf: [
      variantSchema("blind", { depth: positiveNumberSchema }),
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
    "The wall that grows from this face gets a thickness of its own.",
  ),
};
