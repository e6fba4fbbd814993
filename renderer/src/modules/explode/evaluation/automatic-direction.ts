import { vecDot, vecLength, vecNormalize, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { joinBounds } from "#foundation/model/evaluation/join-bounds.ts";
import { boundsCentre } from "#foundation/model/evaluation/visible-bounds.ts";
import type { ExplodeUnit } from "#foundation/model/explode/scene/explode-scene.ts";

export const unitsCentre = (units: readonly ExplodeUnit[], otherwise: Vec3): Vec3 => {
  const bounds = joinBounds(units.map((unit) => unit.bounds));
  return bounds ? boundsCentre(bounds) : otherwise;
};

/** The line along which a part leaves by its nature: that of its joint, else of its shape. */
export const unitAxis = ({ jointAxis, shape }: ExplodeUnit): Vec3 | null =>
  jointAxis ?? (!shape || shape.kind === "blob" ? null : shape.kind === "long" ? shape.major : shape.minor);

/** Away from the middle of the model, along the axis of the first part if it has one. */
export function automaticDirection(units: readonly ExplodeUnit[], sceneCentre: Vec3): Vec3 {
  const outward = vecSub(unitsCentre(units, sceneCentre), sceneCentre);
  const distance = vecLength(outward);
  const [first] = units;
  const axis = first && unitAxis(first);
  if (!axis) return distance > 1e-9 ? vecNormalize(outward) : [0, 0, 1];
  const along = vecDot(axis, outward);
  const isClear = Math.abs(along) > 1e-6 * Math.max(1, distance);
  const isReversed = isClear ? along < 0 : axis[2] < 0;
  return isReversed ? vecScale(axis, -1) : axis;
}
