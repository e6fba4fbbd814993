/*
 * Makes two plates and the thin strip between them as one section, drawn across the hinge and
 * extruded over its width, centred on the part's origin. The faces are named by their direction
 * first, then by their height, since strip and plates share the same upward direction.
 */
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { vecDot, vecSub } from "#foundation/basics/math/vec3.ts";
import type { LivingHingeFeature } from "#foundation/model/feature-kinds/maker/joints.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { FeatureEvaluator } from "#kernel/model/kernel-context.ts";
import { frameSolids } from "#kernel/operations/solids/frame-solids.ts";

import { requireMinimum } from "../require-minimum.ts";

import { capRole, generatePart } from "./generated-part.ts";

export const evaluateLivingHinge: FeatureEvaluator<LivingHingeFeature> = (feature, state, context) => {
  const { width, hingeThickness } = feature;
  requireMinimum(feature.plateLength, "The plate length", 1);
  requireMinimum(width, "The hinge width", 1);
  requireMinimum(feature.hingeLength, "The hinge length", 0.5);
  if (!(hingeThickness >= 0.1 && hingeThickness < feature.plateThickness)) {
    throw new FeatureError("The hinge must be at least 0.1 mm and thinner than the plates");
  }
  generatePart(context, state, feature, "Living hinge", {
    build: (frame) => frameSolids(context.oc, frame).prismAcross(livingHingeSection(feature), -width / 2, width / 2),
    // Sloping faces have a part of their normal along the axis and become "shoulder"; upright ones
    // have none.
    roleOf(face, frame) {
      const role = capRole(
        frame,
        face,
        face.normal && Math.abs(vecDot(face.normal, frame.n)) > 0.001 ? "shoulder" : "side",
      );
      // Height above the part's foot, which tells the strip's upper face from those of the plates.
      const height = vecDot(vecSub(face.centroid, frame.origin), frame.n);
      return role === "top" && height < hingeThickness + 1e-4 ? "strip" : role;
    },
  });
};

/** The strip lies along the bottom; shoulders of 45 degrees lead up to the plates. */
function livingHingeSection({
  plateLength,
  plateThickness,
  hingeThickness,
  hingeLength,
}: LivingHingeFeature): readonly Vec2[] {
  // At 45 degrees a shoulder is as wide as it is high: a strip 3 long and 0.4 thick between plates
  // of 3 gives 1.5 + 2.6 = 4.1.
  const shoulder = hingeLength / 2 + plateThickness - hingeThickness;
  const half: readonly Vec2[] = [
    [shoulder + plateLength, 0],
    [shoulder + plateLength, plateThickness],
    [shoulder, plateThickness],
    [hingeLength / 2, hingeThickness],
  ];
  // Mirrored in reverse order, so that the outline runs on around the section without crossing
  // itself.
  return [...half, ...half.toReversed().map(([u, height]): Vec2 => [-u, height])];
}
