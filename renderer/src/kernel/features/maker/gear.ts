/*
 * Checks a gear's measurements, then hands generatePart a recipe that extrudes the tooth outline
 * and fuses a hub on top if there is one. The checks come before any solid is made, so a bad
 * measurement ends in a FeatureError. The radii used for building also name the round faces
 * afterwards.
 */
import { formatMm } from "#foundation/basics/text/format-mm.ts";
import type { GearFeature } from "#foundation/model/feature-kinds/maker/gear-and-knob.ts";
import { gearGeometry, gearProblem } from "#foundation/model/maker/gear-geometry.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { FeatureEvaluator } from "#kernel/model/kernel-context.ts";
import { frameSolids, rectangleBetween } from "#kernel/operations/solids/frame-solids.ts";

import { requireMinimum } from "../require-minimum.ts";

import { gearToothOutline } from "./gear-outline.ts";
import { capRole, cylinderRole, fuseAll, generatePart } from "./generated-part.ts";
import { outlinePrism } from "./outline-prism.ts";

export const evaluateGear: FeatureEvaluator<GearFeature> = (feature, state, context) => {
  const { module, faceWidth, bore, hubDiameter = 0, hubLength = 0 } = feature;
  const problem = gearProblem(feature);
  if (problem) throw new FeatureError(problem);
  requireMinimum(faceWidth, "The face width");
  const { tipRadius, rootRadius } = gearGeometry(feature);
  if (bore < 0) throw new FeatureError("The bore must be 0 (none) or above");
  // Half a module of rim has to stay inside the root circle: with module 2 and a root of Ø35 the
  // limit is 17.5 − 1, so a bore up to Ø33 passes.
  if (bore / 2 > rootRadius - module / 2) {
    throw new FeatureError(
      `The bore (Ø${formatMm(bore)}) leaves no rim under the teeth (root Ø${formatMm(2 * rootRadius)})`,
    );
  }
  const hasHub = hubLength > 0;
  // A hub length without a diameter is refused here too, since the diameter then counts as 0.
  if (hasHub && !(hubDiameter > bore + 0.8))
    throw new FeatureError("The hub must be at least 0.8 mm wider than the bore");

  const { oc } = context;
  // Where two radii agree within 1e-4, cylinderRole takes the first one listed.
  const radii = { bore: bore / 2, hub: hasHub ? hubDiameter / 2 : 0, tip: tipRadius, root: rootRadius };
  generatePart(context, state, feature, "Gear", {
    build(frame) {
      const wheel = outlinePrism(oc, frame, gearToothOutline(feature), 0, faceWidth, radii.bore);
      if (!hasHub) return wheel;
      const hub = rectangleBetween([radii.bore, faceWidth], [radii.hub, faceWidth + hubLength]);
      return fuseAll(oc, wheel, frameSolids(oc, frame).turned(hub));
    },
    roleOf: (face, frame) => cylinderRole(face, radii) ?? capRole(frame, face, "flank"),
  });
};
