/*
 * Describes the emboss feature to the API, with a schema that requires profile, face and depth.
 * Rotation and shift may be left out and default to 0, in agreement with the history card, which
 * also reads an absent one as 0.
 */
import { defRef, numberSchema, objectSchema } from "#foundation/basics/json-schema/schema-pieces.ts";
import type { ApiFeatureKindSpec } from "#store/api/api-contribution.ts";

export const embossApi: ApiFeatureKindSpec = {
  label: "Emboss",
  summary:
    "Raises (positive depth) or engraves (negative) sketch profiles on a face: projected onto a planar face (sketch parallel to it), or wrapped around a cylinder or a cone keeping surface lengths (sketch plane parallel to the axis; wrap centre where the sketch normal through the axis meets the surface). `rotation` (degrees) turns the wrapped profiles about the axis (on a planar face: about the face normal); `shift` (mm) moves them along a round face.",
  params: objectSchema(
    {
      profile: defRef("ExtrudeProfile"),
      face: defRef("FaceInput"),
      depth: numberSchema,
      rotation: { type: "number", default: 0 },
      shift: { type: "number", default: 0 },
    },
    ["profile", "face", "depth"],
  ),
};
