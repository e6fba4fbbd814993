/*
 * Builds a hinge that is made in one piece, as two bodies that turn about a common pin. The sizes
 * are checked first, so that no geometry is begun for a hinge that can't work. Then each leaf is
 * made as a plate with its share of the knuckles; leaf A also gets the pin, and leaf B the bore
 * around it. Both leaves read the same knuckle layout, which keeps them from overlapping.
 */
import { formatMm } from "#foundation/basics/text/format-mm.ts";
import { featureBodyId } from "#foundation/model/document/project-document.ts";
import type { PinHingeFeature } from "#foundation/model/feature-kinds/maker/joints.ts";
import type { MakerFrame } from "#foundation/model/maker/generator-frame.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import { compoundOf } from "#kernel/library/shapes.ts";
import type { FeatureEvaluator } from "#kernel/model/kernel-context.ts";
import { frameSolids, rectangleBetween } from "#kernel/operations/solids/frame-solids.ts";

import { requireMinimum } from "../require-minimum.ts";

import { capRole, cutAll, cylinderRole, fuseAll, makerFrame, makerPiece } from "./generated-part.ts";

type Leaf = "A" | "B";

const LEAST_WALL = 0.4;

export const evaluatePinHinge: FeatureEvaluator<PinHingeFeature> = (feature, state, context) => {
  const { id, pinDiameter, knuckleDiameter, clearance } = feature;
  requireMinimum(feature.length, "The hinge length", 5);
  requireMinimum(feature.leafWidth, "The leaf width", 1);
  requireMinimum(feature.leafThickness, "The leaf thickness", 0.4);
  requireMinimum(pinDiameter, "The pin diameter", 0.8);
  const problem = hingeProblem(feature);
  if (problem) throw new FeatureError(problem);

  const frame = makerFrame(context, state, feature, "Hinge");
  // Cylinder faces get their role by radius. The clearance of at least 0.1 keeps pin and bore
  // apart.
  const radii = { pin: pinDiameter / 2, bore: pinDiameter / 2 + clearance, knuckle: knuckleDiameter / 2 };
  const addLeaf = (leaf: Leaf, bodyId: string): void => {
    const piece = makerPiece(context, `${id}:${leaf.toLowerCase()}`, "Hinge", frame, {
      build: () => leafSolid(context.oc, frame, feature, leaf),
      roleOf: (face) => cylinderRole(face, radii) ?? capRole(frame, face, "side"),
    });
    context.addBody(state, { ...piece, id: bodyId, name: `${feature.name.trim() || "Hinge"} ${leaf}`, createdBy: id });
  };
  // A takes the feature's own body id and B the same with a suffix; references to the bodies rest
  // on these ids.
  addLeaf("A", featureBodyId(id));
  addLeaf("B", `${featureBodyId(id)}:1`);
};

/**
 * The gaps between knuckles come off first: 30 mm with 5 knuckles and 0.2 clearance gives (30 −
 * 0.8) / 5 = 5.84 mm.
 */
const knuckleLength = ({ length, knuckles, clearance }: PinHingeFeature): number =>
  (length - (knuckles - 1) * clearance) / knuckles;

function hingeProblem(feature: PinHingeFeature): string | null {
  const { knuckles, clearance, leafThickness, knuckleDiameter, pinDiameter } = feature;
  // Written as a negated range, so that NaN is refused too. An odd number gives leaf A the
  // knuckles at both ends.
  if (!(knuckles % 2 === 1 && knuckles >= 3 && knuckles <= 15))
    return "The number of knuckles must be odd, from 3 to 15";
  if (!(clearance >= 0.1 && clearance <= 1)) return "The clearance must be between 0.1 and 1 mm";
  if (leafThickness > knuckleDiameter) return "The leaves must not be thicker than the knuckles";
  // Knuckle 6, pin 2.5 and clearance 0.25 leave (6 − 2.5 − 0.5) / 2 = 1.5 mm.
  const wall = (knuckleDiameter - pinDiameter - 2 * clearance) / 2;
  if (wall < LEAST_WALL - 1e-9)
    return `The knuckle wall around the pin is ${formatMm(Math.max(0, wall))} mm: make the knuckles larger or the pin smaller`;
  return knuckleLength(feature) < 1 ? "The knuckles are shorter than 1 mm: fewer knuckles or a longer hinge" : null;
}

/** Where the leaf's knuckles begin and end along the pin; the leaves take turns, and A begins. */
function knuckleLayout(feature: PinHingeFeature, leaf: Leaf): readonly (readonly [from: number, to: number])[] {
  // With the 5.84 mm above, the knuckles begin at −15, −8.96, −2.92, 3.12 and 9.16, and the last
  // ends at 15. A takes the first, third and fifth.
  const each = knuckleLength(feature);
  return Array.from({ length: feature.knuckles }, (_, index) => index * (each + feature.clearance) - feature.length / 2)
    .filter((_, index) => index % 2 === (leaf === "A" ? 0 : 1))
    .map((from) => [from, from + each]);
}

function leafSolid(oc: Oc, frame: MakerFrame, feature: PinHingeFeature, leaf: Leaf): TopoDS_Shape {
  const { length, leafWidth, leafThickness, knuckleDiameter, pinDiameter, clearance } = feature;
  const { prism, cylinderAcross } = frameSolids(oc, frame);
  const [radius, end, side] = [knuckleDiameter / 2, length / 2, leaf === "A" ? -1 : 1];
  // The plate starts one clearance outside the knuckle radius, so the other leaf's knuckles can
  // turn beside it; its own are joined to it by the short prisms below.
  const edge = side * (radius + clearance);
  const knuckles = knuckleLayout(feature, leaf);
  const solid = fuseAll(
    oc,
    prism(rectangleBetween([edge, -end], [edge + side * leafWidth, end]), 0, leafThickness),
    compoundOf(
      oc,
      knuckles.map(([from, to]) => prism(rectangleBetween([0, from], [edge, to]), 0, leafThickness)),
    ),
    compoundOf(
      oc,
      knuckles.map(([from, to]) => cylinderAcross(radius, from, to, [0, radius])),
    ),
  );
  // The pin bridges the gaps where B's knuckles sit. The tool for B's bore runs 1 mm past both
  // ends, so that it shares no end face with the leaf.
  return leaf === "A"
    ? fuseAll(oc, solid, cylinderAcross(pinDiameter / 2, -end, end, [0, radius]))
    : cutAll(oc, solid, cylinderAcross(pinDiameter / 2 + clearance, -end - 1, end + 1, [0, radius]));
}
