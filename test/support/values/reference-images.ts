import type { ReferenceImageFeature } from "#foundation/model/feature-kinds/canvas/reference-image.ts";

/** A photo, 100 mm wide, that lies on the ground. */
export const referenceImageOf = (
  id: string,
  fields: Partial<Omit<ReferenceImageFeature, "id" | "kind">> = {},
): ReferenceImageFeature => ({
  id,
  name: id,
  kind: "referenceImage",
  suppressed: false,
  plane: { kind: "plane", plane: "XY", offset: 0 },
  center: [0, 0],
  width: 100,
  rotation: 0,
  opacity: 1,
  imageId: "i",
  fileName: "photo.png",
  pixelWidth: 600,
  pixelHeight: 400,
  ...fields,
});
