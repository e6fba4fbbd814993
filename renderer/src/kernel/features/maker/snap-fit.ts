/*
 * Checks the measures of a snap-fit arm, draws its outline with the hook in the plane of u and n,
 * and extrudes that by half the width to either side along v. `generatePart` receives the
 * extrusion and the naming of faces as callbacks; a face's role is read from its normal alone, in
 * the same frame.
 */
import { toRadians } from "#foundation/basics/math/angles.ts";
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { vecDot } from "#foundation/basics/math/vec3.ts";
import type { SnapFitFeature } from "#foundation/model/feature-kinds/maker/joints.ts";
import type { MakerFrame } from "#foundation/model/maker/generator-frame.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { FeatureEvaluator } from "#kernel/model/kernel-context.ts";
import { frameSolids } from "#kernel/operations/solids/frame-solids.ts";
import type { FaceGeometry } from "#kernel/topology/face-record.ts";

import { requireMinimum } from "../require-minimum.ts";

import { generatePart } from "./generated-part.ts";

export const evaluateSnapFit: FeatureEvaluator<SnapFitFeature> = (feature, state, context) => {
  const { width, insertionAngle, retentionAngle } = feature;
  requireMinimum(feature.length, "The arm length", 2);
  requireMinimum(feature.thickness, "The arm thickness", 0.4);
  requireMinimum(width, "The arm width", 0.5);
  requireMinimum(feature.undercut, "The hook height");
  // Negating the whole range makes NaN fail as well.
  if (!(insertionAngle >= 10 && insertionAngle <= 60))
    throw new FeatureError("The insertion angle must be between 10° and 60°");
  if (!(retentionAngle >= 30 && retentionAngle <= 90))
    throw new FeatureError("The retention angle must be between 30° and 90°");
  const section = snapFitSection(feature);
  if (!section)
    throw new FeatureError("The hook takes more than 70 % of the arm: make the arm longer or the hook lower");
  generatePart(context, state, feature, "Snap-fit", {
    build: (frame) => frameSolids(context.oc, frame).prismAcross(section, -width / 2, width / 2),
    roleOf: snapFitRole,
  });
};

/** Null when the hook leaves too little of the arm to bend. */
function snapFitSection({
  length,
  thickness,
  undercut,
  insertionAngle,
  retentionAngle,
}: SnapFitFeature): readonly Vec2[] | null {
  // At 90° the run is exactly 0, without the tiny remainder that the tangent would leave.
  const runAt = (angle: number): number => (angle >= 89.999 ? 0 : undercut / Math.tan(toRadians(angle)));
  // Heights are worked out from the tip down: length 10, thickness 2 and undercut 1 with angles of
  // 45° and 90° give a landTop of 9, then 8.5 for both landBottom and hook, well above the limit
  // of 3.
  const landTop = length - runAt(insertionAngle);
  const landBottom = landTop - Math.max(0.2, 0.25 * thickness);
  const hook = landBottom - runAt(retentionAngle);
  if (hook < 0.3 * length) return null;
  const reach = thickness + undercut;
  return [
    [0, 0],
    [thickness, 0],
    [thickness, hook],
    [reach, landBottom],
    [reach, landTop],
    [thickness, length],
    [0, length],
  ];
}

/**
 * As a cosine: a normal within about 0.08° of a frame axis counts as lying along it.
 */
const ALONG = 1 - 1e-6;

function snapFitRole({ normal }: FaceGeometry, { u, v, n }: MakerFrame): string {
  if (!normal || Math.abs(vecDot(normal, v)) > ALONG) return "side";
  const [forward, upward] = [vecDot(normal, u), vecDot(normal, n)];
  if (Math.abs(upward) > ALONG) return upward > 0 ? "tip" : "root";
  if (Math.abs(forward) > ALONG) return forward > 0 ? "face" : "back";
  // Normals along an axis are dealt with above, so the sign of n is enough to tell the slanted
  // faces of the hook apart.
  return upward > 0 ? "lead" : "catch";
}
