/*
 * Defines the draft of an offset and its mode labels, and turns a draft into a step, or into null
 * while its values don't make one.
 */
import type { OFFSET_FACE_MODES, OffsetFaceFeature } from "#foundation/model/feature-kinds/direct-edit/offset-face.ts";

export type OffsetMode = (typeof OFFSET_FACE_MODES)[number];

/** Without `mode` for a plain offset, and without `opposite` for anything but a total. */
export type OffsetFaceDraft = Pick<
  OffsetFaceFeature,
  "kind" | "faces" | "distance" | "mode" | "opposite" | "withFacets"
>;

export const OFFSET_MODE_LABELS: Readonly<Record<OffsetMode, string>> = {
  offset: "Offset",
  radius: "Radius",
  diameter: "Diameter",
  total: "Total",
};

export function offsetFaceToFeature(
  { kind, faces, distance, mode, opposite, withFacets }: OffsetFaceDraft,
  identity: Pick<OffsetFaceFeature, "id" | "name">,
): OffsetFaceFeature | null {
  // With a mode, distance is a size and must be above 0, and the negated test also stops NaN. A
  // plain offset may be negative, just not 0.
  if (mode ? !(distance > 0) : distance === 0) return null;
  if (mode === "total" && !opposite) return null;
  return {
    ...identity,
    suppressed: false,
    kind,
    faces,
    distance,
    ...(mode && { mode }),
    ...(opposite && { opposite }),
    ...(withFacets && { withFacets }),
  };
}
