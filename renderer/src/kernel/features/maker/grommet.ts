/*
 * Turns a section of radii and heights about the axis of the part's frame, and cuts a slit into it
 * on request. The panel's upper side is height 0: the flange and the strain relief stand above it,
 * the sleeve and the lip below. Ranges of single measurements are checked first; grommetSection
 * then checks how they fit together, before generatePart starts.
 */
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { GrommetFeature } from "#foundation/model/feature-kinds/maker/joints.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { FeatureEvaluator } from "#kernel/model/kernel-context.ts";
import { frameSolids, rectangleBetween } from "#kernel/operations/solids/frame-solids.ts";

import { requireMinimum } from "../require-minimum.ts";

import { capRole, cutAll, cylinderRole, generatePart } from "./generated-part.ts";

const SLIT_WIDTH = 0.6;

export const evaluateGrommet: FeatureEvaluator<GrommetFeature> = (feature, state, context) => {
  const { cableDiameter, panelThickness, flangeDiameter, flangeThickness, reliefLength, clearance } = feature;
  requireMinimum(cableDiameter, "The cable diameter", 0.5);
  requireMinimum(panelThickness, "The panel thickness", 0.2);
  requireMinimum(flangeThickness, "The flange thickness", 0.4);
  if (!(clearance >= 0 && clearance <= 1)) throw new FeatureError("The clearance must be between 0 and 1 mm");
  if (reliefLength < 0) throw new FeatureError("The strain relief length must be 0 (none) or above");
  // Clearance widens the bore here but narrows the sleeve in the section, so it takes twice its
  // amount from the wall.
  const bore = cableDiameter / 2 + clearance;
  const section = grommetSection(feature, bore);

  generatePart(context, state, feature, "Grommet", {
    build(frame) {
      const { turned, prism } = frameSolids(context.oc, frame);
      if (!feature.slit) return turned(section);
      // Starting at the axis, the slit opens one side only and runs 1 mm past the flange.
      const slit = rectangleBetween([0, -SLIT_WIDTH / 2], [flangeDiameter / 2 + 1, SLIT_WIDTH / 2]);
      return cutAll(context.oc, turned(section), prism(slit, -panelThickness - 10, flangeThickness + reliefLength + 1));
    },
    // Cones become "taper", which covers both the lip's lead-in and the relief.
    roleOf: (face, frame) =>
      cylinderRole(face, { bore }) ?? capRole(frame, face, face.surface === "cone" ? "taper" : "wall"),
  });
};

/** Radii and heights: from the lip below the panel up through it, over the flange and to the strain relief. */
function grommetSection(feature: GrommetFeature, bore: number): readonly Vec2[] {
  const { holeDiameter, panelThickness, flangeDiameter, flangeThickness, reliefLength, clearance } = feature;
  const sleeve = holeDiameter / 2 - clearance;
  // A quarter of the difference in diameter, held between 0.3 and 0.8: a hole of 10 and a flange
  // of 15 give 1.25, so 0.8.
  const lip = holeDiameter / 2 + Math.min(0.8, Math.max(0.3, (flangeDiameter - holeDiameter) / 4));
  const flange = flangeDiameter / 2;
  const reliefFoot = Math.max(bore + 1.2, 0.3 * flangeDiameter);
  // The small allowance lets a wall of exactly 0.6 pass despite rounding.
  if (sleeve - bore < 0.6 - 1e-9) {
    throw new FeatureError("The wall between cable and panel hole is under 0.6 mm: a smaller cable or a larger hole");
  }
  if (flange < lip + 0.5) throw new FeatureError("The flange must be wider than the hole");
  if (reliefLength > 0 && reliefFoot > flange) throw new FeatureError("The flange is too narrow for the strain relief");

  const underside = -panelThickness - clearance;
  // The lip narrows to the sleeve at 45 degrees, as far down as inwards.
  const bottom = underside - 0.8 - (lip - sleeve);
  const top = flangeThickness + reliefLength;
  const relief: readonly Vec2[] =
    reliefLength > 0
      ? [
          [reliefFoot, flangeThickness],
          [bore + 0.8, top],
        ]
      : [];
  return [
    [bore, bottom],
    [sleeve, bottom],
    [lip, underside - 0.8],
    [lip, underside],
    [sleeve, underside],
    [sleeve, 0],
    [flange, 0],
    [flange, flangeThickness],
    ...relief,
    [bore, top],
  ];
}
