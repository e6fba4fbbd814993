/*
 * Declares the parameters and help text of the split step for the API. It is data only:
 * splitToolSchema describes one entry of `elements`, and splitApi sets that list beside the single
 * `plane`, `profile` and `surface` fields. Rules such as which field wins stand in the
 * descriptions, not in the schema's structure, so the text must change along with the behaviour.
 */
import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";
import {
  defRef,
  flagSchema,
  idListSchema,
  listSchema,
  nonEmptyStringSchema,
  objectSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import { variantSchema } from "#foundation/basics/json-schema/variant-schema.ts";
import type { ApiFeatureKindSpec } from "#store/api/api-contribution.ts";

/**
 * With oneOf a value has to match exactly one variant, so the variants must stay distinguishable.
 * The plane and image variants both carry a `plane`, for example, and a looser image variant could
 * make one value match twice.
 */
const splitToolSchema: JsonSchema = {
  oneOf: [
    variantSchema("plane", { plane: defRef("SketchPlane") }, "A world/construction plane or a planar face’s plane."),
    variantSchema(
      "profile",
      { profile: defRef("ExtrudeProfile") },
      "A closed sketch profile (or planar face) projected through the body.",
    ),
    variantSchema(
      "face",
      { face: defRef("FaceInput") },
      "A face’s whole surface: planes, cylinders, cones (one nappe), spheres, tori; free-form faces extended past their edges.",
    ),
    variantSchema(
      "curves",
      { featureId: nonEmptyStringSchema, curves: idListSchema },
      "Sketch curves (open ones too) pulled through the body along the sketch normal; they must cross the whole body.",
    ),
    variantSchema(
      "edges",
      { edges: listSchema(defRef("EdgeInput"), 1) },
      "Body edges (one body) pulled through along their plane’s normal (a straight edge: its first planar face’s normal).",
    ),
    variantSchema(
      "image",
      { imageId: nonEmptyStringSchema, plane: defRef("SketchPlane") },
      "A reference image (`imageId`, its step) by its plane (`plane` as the image lies).",
    ),
  ],
};

/**
 * Only `bodyId` is required, so the schema itself lets a call through that names no splitter. The
 * numbers in the body ids are spaced to keep them apart: for k = 2 a new part gets 100 + 4 = 104
 * and the kept original's part 105, while with `elements` piece 3 of body 2 gets 10000 + 2000 + 3
 * = 12003. Callers can store these ids, so the text has to match the numbering in use.
 */
export const splitApi: ApiFeatureKindSpec = {
  label: "Split",
  summary:
    "Splits a body into two bodies: by a plane (the positive side becomes new) or, with `profile`, by a closed sketch profile/planar face projected through the body (the inside becomes new); `keepOriginal` keeps the body and makes both parts new bodies. `bodyIds` splits more bodies with the same element in one step (each must be cut; their new parts are `body:<step>:<100 + 2k>`, kept originals' parts `…:<101 + 2k>`).",
  params: objectSchema(
    {
      bodyId: nonEmptyStringSchema,
      bodyIds: idListSchema,
      plane: defRef("SketchPlane"),
      profile: defRef("ExtrudeProfile"),
      surface: {
        ...defRef("FaceInput"),
        description:
          "A cylindrical face (any body, the split body itself too): split along its whole surface; the inside becomes new.",
      },
      keepOriginal: flagSchema,
      elements: {
        ...listSchema(splitToolSchema, 1),
        description:
          "Block 12: one or several split elements, all at once (each splits every piece); when given, plane/profile/surface are ignored. Every piece is a body: the largest stays the split body (keepOriginal: every piece new); the next ones are `body:<step>` and `body:<step>:<10000 + 1000k + j>` (body k of bodyId + bodyIds, piece j by size).",
      },
    },
    ["bodyId"],
    "One of `plane`, `profile`, `surface` or `elements` (elements win, then profile, then surface).",
  ),
};
