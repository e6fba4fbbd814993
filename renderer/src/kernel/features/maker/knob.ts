/*
 * Extrudes the outline of the grip, then cuts a chamfer and a bore out of it where they are
 * wanted. knobProblem checks how the measurements fit together before generatePart is called, so
 * the build can rely on a bore that leaves a wall and a floor. Round faces are then named by the
 * bore's radius, the rest by surface and direction.
 */
import { formatMm } from "#foundation/basics/text/format-mm.ts";
import type { KnobFeature } from "#foundation/model/feature-kinds/maker/gear-and-knob.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { FeatureEvaluator } from "#kernel/model/kernel-context.ts";
import { frameSolids } from "#kernel/operations/solids/frame-solids.ts";

import { requireMinimum } from "../require-minimum.ts";

import { capRole, cutAll, cylinderRole, generatePart } from "./generated-part.ts";
import { boreOutline, gripOutline } from "./knob-outline.ts";
import { outlinePrism } from "./outline-prism.ts";

export const evaluateKnob: FeatureEvaluator<KnobFeature> = (feature, state, context) => {
  const { diameter, height, bore, boreDepth, boreFlat = 0, chamfer = 0 } = feature;
  requireMinimum(diameter, "The knob diameter", 2);
  requireMinimum(height, "The knob height", 1);
  const problem = knobProblem(feature);
  if (problem) throw new FeatureError(problem);

  const { oc } = context;
  // The chamfer tool overshoots the knob above and outside, yet its slope still meets the right
  // edges. With Ø30, height 15 and chamfer 2 it starts at radius 12.95 and height 15.05, and
  // passes through (13, 15) and (15, 13).
  const [inner, outer, above] = [diameter / 2 - chamfer - 0.05, diameter / 2 + 1, height + 0.05];
  generatePart(context, state, feature, "Knob", {
    build(frame) {
      const { turned } = frameSolids(oc, frame);
      return cutAll(
        oc,
        outlinePrism(oc, frame, gripOutline(feature), 0, height),
        ...(chamfer > 0
          ? [
              turned([
                [inner, above],
                [outer, above],
                [outer, above - (outer - inner)],
              ]),
            ]
          : []),
        ...(bore > 0 ? [outlinePrism(oc, frame, boreOutline(bore / 2, boreFlat), -0.1, boreDepth)] : []),
      );
    },
    roleOf: (face, frame) =>
      cylinderRole(face, { bore: bore / 2 }) ?? capRole(frame, face, face.surface === "cone" ? "chamfer" : "grip"),
  });
};

function knobProblem({
  diameter,
  height,
  count,
  depth,
  bore,
  boreDepth,
  boreFlat = 0,
  chamfer = 0,
}: KnobFeature): string | null {
  const radius = diameter / 2;
  if (!(Number.isInteger(count) && count >= 3 && count <= 120))
    return "The number of grips must be a whole number between 3 and 120";
  if (!(depth > 0 && depth < 0.4 * radius))
    return `The grip depth must be above 0 and below ${formatMm(0.4 * radius)} mm`;
  // The wall is measured from the bottom of the grips, where the knob is thinnest.
  if (bore < 0 || bore / 2 > radius - depth - 0.8) return "The bore leaves less than 0.8 mm of wall";
  if (bore > 0 && !(boreDepth > 0 && boreDepth <= height - 0.6)) {
    return `The bore depth must be above 0 and at most ${formatMm(height - 0.6)} mm`;
  }
  // A chamfer that broke into the bore would cut the top off.
  const reachesBore = bore > 0 && chamfer >= radius - bore / 2 + height - boreDepth;
  // For example, Ø30 and height 15 with a bore of Ø24, 14 deep: the limit is 15 − 12 + 15 − 14 =
  // 4, so a chamfer of 5 is refused.
  if (chamfer < 0 || chamfer > Math.min(height / 2, radius / 3) || reachesBore) return "The top chamfer is too large";
  // A flat of 0 means a round bore.
  if (boreFlat !== 0 && !(boreFlat > 0 && boreFlat < bore / 2))
    return "The D-flat must lie inside the bore (0 < flat < bore radius)";
  return null;
}
