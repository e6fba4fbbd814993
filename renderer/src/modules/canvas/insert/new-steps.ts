/*
 * Builds the records of new reference images and decals without adding them to the document. Both
 * take their identity and picture from the same step data and fill in whatever the options leave
 * out. Defaults replace only missing values, so an explicit 0 or false is kept.
 */
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { DecalFeature } from "#foundation/model/feature-kinds/canvas/decal.ts";
import { clampImageOpacity } from "#foundation/model/feature-kinds/canvas/placed-picture.ts";
import type { ReferenceImageFeature } from "#foundation/model/feature-kinds/canvas/reference-image.ts";
import type { FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import type { PlaneRef } from "#foundation/model/references/plane-refs.ts";
import { nextFeatureName } from "#store/document/feature-ids.ts";

import type { StoredImage } from "../pictures/image-store.ts";

const NEW_IMAGE_OPACITY = 0.6;
/** Of a new reference image. */
const LONGER_SIDE_MM = 100;
/**
 * Keeps decals on tiny faces visible: an area of 100 gives 10 / 3, rounded to 3, which is raised
 * to 5.
 */
const LEAST_DECAL_MM = 5;

/** Of a step that is being made. */
interface NewStep {
  readonly id: string;
  readonly features: readonly FeatureRecord[];
  readonly name?: string | undefined;
  readonly picture: StoredImage;
  readonly fileName: string;
}

/**
 * The pixel size is copied into the step, so its proportions are known without the stored picture.
 */
const pictureFields = ({ picture, fileName }: NewStep) => ({
  imageId: picture.id,
  fileName,
  pixelWidth: picture.width,
  pixelHeight: picture.height,
});

interface ImageOptions {
  readonly plane: PlaneRef;
  readonly center?: Vec2 | undefined;
  readonly width?: number | undefined;
  readonly rotation?: number | undefined;
  readonly opacity?: number | undefined;
}

/**
 * Without a given width the longer side becomes 100 mm: 4000 × 3000 pixels give a width of 100,
 * and 3000 × 4000 give 75. Only the width is set here; the pixel size carries the proportions.
 */
export function newReferenceImage(step: NewStep, options: ImageOptions): ReferenceImageFeature {
  const { width, height } = step.picture;
  return {
    id: step.id,
    name: step.name ?? nextFeatureName("Image", step.features),
    suppressed: false,
    kind: "referenceImage",
    ...pictureFields(step),
    plane: options.plane,
    center: options.center ?? [0, 0],
    width: options.width ?? (LONGER_SIDE_MM * width) / Math.max(width, height),
    rotation: options.rotation ?? 0,
    opacity: clampImageOpacity(options.opacity ?? NEW_IMAGE_OPACITY),
  };
}

/**
 * The types follow those of the decal's own fields, and an explicit undefined means the default.
 */
type DecalOptions = {
  readonly [Field in keyof Pick<DecalFeature, "width" | "rotation" | "opacity" | "offset" | "projection" | "wrap">]?:
    | DecalFeature[Field]
    | undefined;
};

/**
 * The default width is a third of the side of a square with the face's area: an area of 900 gives
 * 30 / 3 = 10. A negative area counts as 0, which keeps the square root from giving NaN.
 */
export function newDecal(step: NewStep, face: FaceRef, options: DecalOptions = {}): DecalFeature {
  const { surface, area } = face.signature;
  // Round faces get the cylindrical projection unless the options name another.
  const isRound = surface === "cylinder" || surface === "cone";
  return {
    id: step.id,
    name: step.name ?? nextFeatureName("Decal", step.features),
    suppressed: false,
    kind: "decal",
    ...pictureFields(step),
    face,
    // A third of the face.
    width: options.width ?? Math.max(LEAST_DECAL_MM, Math.round(Math.sqrt(Math.max(area, 0)) / 3)),
    rotation: options.rotation ?? 0,
    opacity: clampImageOpacity(options.opacity ?? 1),
    offset: options.offset ?? [0, 0],
    projection: options.projection ?? (isRound ? "cylindrical" : "planar"),
    wrap: options.wrap ?? false,
  };
}
