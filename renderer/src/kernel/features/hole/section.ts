import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { formatMm } from "#foundation/basics/text/format-mm.ts";
import { COUNTERSINK_ANGLE, type HoleFeature } from "#foundation/model/feature-kinds/modeling/hole.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import { rectangleBetween } from "#kernel/operations/solids/frame-solids.ts";
import type { FaceGeometry } from "#kernel/topology/face-record.ts";

import { requireMinimum } from "../require-minimum.ts";

/** Half of a hole, seen from the side. */
export interface HoleSection {
  /** Of the tools that make it one after the other: radii, and depths below the face. */
  readonly outlines: readonly (readonly Vec2[])[];
  readonly counterbore?: { readonly radius: number; readonly depth: number };
  readonly through: boolean;
}

const SAME_SIZE = 1e-6;
const ON_FACE = 1e-4;

/** The section begins the lead-in above the face, so that the cut opens it cleanly where nothing stands there. */
export function holeSection(feature: HoleFeature, throughDepth: number, leadIn: number): HoleSection {
  const { diameter, extent, holeType } = feature;
  const through = extent.kind === "through";
  const depth = through ? throughDepth : extent.depth;
  requireMinimum(diameter, "Hole diameter");
  requireMinimum(depth, "Hole depth");
  const bore = diameter / 2;
  const requireWider = (what: string, mouth: number): void => {
    if (mouth > diameter + SAME_SIZE) return;
    throw new FeatureError(
      `${what} diameter (${formatMm(mouth)} mm) must be larger than the hole (${formatMm(diameter)} mm)`,
    );
  };
  const cylinder = (radius: number, end: number): readonly Vec2[] => rectangleBetween([0, -leadIn], [radius, end]);

  if (holeType === "counterbore") {
    const { counterboreDiameter = 0, counterboreDepth: step = 0 } = feature;
    requireWider("Counterbore", counterboreDiameter);
    requireMinimum(step, "Counterbore depth");
    if (!through && step >= depth - SAME_SIZE) {
      throw new FeatureError(
        `Counterbore depth (${formatMm(step)} mm) must be less than the hole depth (${formatMm(depth)} mm)`,
      );
    }
    const radius = counterboreDiameter / 2;
    // Two plain cylinders can be stamped into a plate, in less than the time of one boolean.
    return { through, outlines: [cylinder(radius, step), cylinder(bore, depth)], counterbore: { radius, depth: step } };
  }
  if (holeType === "countersink") {
    const { countersinkDiameter = 0, countersinkAngle = COUNTERSINK_ANGLE.default } = feature;
    const { minimum, maximum } = COUNTERSINK_ANGLE;
    if (!(countersinkAngle >= minimum && countersinkAngle <= maximum)) {
      throw new FeatureError(`Countersink angle must be between ${minimum}° and ${maximum}°`);
    }
    requireWider("Countersink", countersinkDiameter);
    const slope = Math.tan((countersinkAngle * Math.PI) / 360);
    const sunk = (countersinkDiameter / 2 - bore) / slope;
    if (!through && sunk >= depth - SAME_SIZE) {
      throw new FeatureError(
        `The countersink (${formatMm(sunk)} mm deep) must end above the hole bottom (${formatMm(depth)} mm)`,
      );
    }
    const [mouth, end] = [countersinkDiameter / 2 + leadIn * slope, through ? Math.max(depth, sunk + 1) : depth];
    return {
      through,
      outlines: [
        [
          [0, -leadIn],
          [mouth, -leadIn],
          [bore, sunk],
          [bore, end],
          [0, end],
        ],
      ],
    };
  }
  return { through, outlines: [cylinder(bore, depth)] };
}

/** The part that a face plays in a hole; the depth is that of its centroid. */
export function holeFaceRole(
  { id, surface }: FaceGeometry,
  depth: number,
  { counterbore, through }: HoleSection,
): string {
  if (id.type === "cylinder")
    return counterbore && Math.abs(id.radius - counterbore.radius) < ON_FACE ? "cbore" : "wall";
  if (id.type !== "plane") return surface === "cone" ? "csink" : "wall";
  if (counterbore && Math.abs(depth - counterbore.depth) < ON_FACE) return "cbfloor";
  if (depth <= ON_FACE) return "top";
  return through ? "end" : "floor";
}
