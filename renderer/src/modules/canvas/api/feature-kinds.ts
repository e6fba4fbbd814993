/*
 * Describes the parameters of the two picture steps, reference image and decal, for clients that
 * edit them. `pictureParams` holds what both share, and each kind adds where the picture lies and
 * its own default opacity. The schemas for opacity and projection are exported, so the insert
 * commands accept the same values as the steps.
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
import { MIN_OPACITY } from "#foundation/model/document/project-document.ts";
import { DECAL_PROJECTIONS } from "#foundation/model/feature-kinds/canvas/decal.ts";
import type { ApiFeatureKindSpec } from "#store/api/api-contribution.ts";

/**
 * Has no default, because the two kinds differ: 0.6 for an image to trace over, 1 for a decal.
 */
export const opacitySchema: JsonSchema = { ...numberSchema, minimum: MIN_OPACITY, maximum: 1 };
export const projectionSchema: JsonSchema = { enum: [...DECAL_PROJECTIONS] };

/**
 * There is no height among them, since it follows from the width and the pixel sizes: 2000 by 1000
 * pixels at a width of 100 mm are 50 mm high.
 */
const pictureParams = (fileName: string): Readonly<Record<string, JsonSchema>> => ({
  imageId: nonEmptyStringSchema,
  fileName: { ...nonEmptyStringSchema, default: fileName },
  pixelWidth: positiveNumberSchema,
  pixelHeight: positiveNumberSchema,
  width: positiveNumberSchema,
  rotation: { ...numberSchema, default: 0 },
});

/**
 * Parameters outside the required lists have a default here, apart from `wrap`.
 */
export const canvasKindSpecs: Readonly<Record<string, ApiFeatureKindSpec>> = {
  referenceImage: {
    label: "Image",
    summary:
      "Reference image (no body): a picture on a plane, created with image.insert. feature.edit changes `center` [u, v], `width` (mm; the height follows), `rotation` (degrees) and `opacity` (0.05–1).",
    params: objectSchema(
      {
        ...pictureParams("image"),
        plane: defRef("SketchPlane"),
        center: defRef("Vec2"),
        opacity: { ...opacitySchema, default: 0.6 },
      },
      ["imageId", "pixelWidth", "pixelHeight", "plane", "center", "width"],
    ),
  },
  decal: {
    label: "Decal",
    summary:
      'Decal (no geometry): a picture on a body face for looks, created with decal.insert. feature.edit changes `width` (mm; the height follows), `rotation`, `opacity` (0.05–1), `offset` [u, v], `projection` ("planar" / "cylindrical") and `wrap`.',
    params: objectSchema(
      {
        ...pictureParams("decal"),
        face: defRef("FaceInput"),
        opacity: { ...opacitySchema, default: 1 },
        offset: defRef("Vec2"),
        projection: projectionSchema,
        wrap: flagSchema,
      },
      ["imageId", "pixelWidth", "pixelHeight", "face", "width", "offset", "projection"],
    ),
  },
};
