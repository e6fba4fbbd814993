/*
 * Computes the polylines of a joint's glyph from its axis and the boxes of the moving part. The
 * axis line comes first; a turn adds an arc with an arrowhead, a screw a helix, and a slide an
 * arrowhead at both ends, while a cylindrical joint gets both arc and arrowheads. Heights are
 * measured along the axis from its origin and widths in radii, each with a minimum that keeps the
 * glyph of a tiny part visible.
 */
import { clamp } from "#foundation/basics/math/clamp.ts";
import {
  anyPerpendicular,
  vecAdd,
  vecCross,
  vecDistance,
  vecDot,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { boxCentre, boxReach, type Box3 } from "#foundation/geometry/box3.ts";
import type { AssemblyJoint, ResolvedAxis } from "#foundation/model/assembly/assembly-document.ts";

const ARC_SEGMENTS = 36;
const POINTS_PER_TURN = 48;
const MOST_TURNS = 4;

/** Where the boxes begin and end along the axis, and their longest diagonal. */
export function jointAxisExtent(
  boxes: readonly Box3[],
  { origin, direction }: ResolvedAxis,
): { readonly lo: number; readonly hi: number; readonly size: number } {
  // Without boxes, Math.min and Math.max would give infinite ends.
  if (boxes.length === 0) return { lo: -5, hi: 5, size: 10 };
  const ends = boxes.flatMap((box) => {
    // A distance only if the direction has unit length, which jointGlyph sees to before it calls.
    const middle = vecDot(vecSub(boxCentre(box), origin), direction);
    return [middle - boxReach(box, direction), middle + boxReach(box, direction)];
  });
  return { lo: Math.min(...ends), hi: Math.max(...ends), size: Math.max(...boxes.map((box) => vecDistance(...box))) };
}

/** The polylines that show a joint's axis and its kind of motion, sized by the boxes of the moving part. */
export function jointGlyph(
  { kind, lead = 1 }: Pick<AssemblyJoint, "kind" | "lead">,
  axis: ResolvedAxis,
  boxes: readonly Box3[],
): readonly (readonly Vec3[])[] {
  const along = vecNormalize(axis.direction);
  const across = anyPerpendicular(along);
  // In this order the three vectors are right-handed, so growing turns run the way of a positive
  // angle about the axis.
  const ahead = vecCross(along, across);
  const { lo, hi, size } = jointAxisExtent(boxes, { origin: axis.origin, direction: along });
  const margin = Math.max(2, 0.15 * (hi - lo));
  const radius = Math.max(1.5, 0.12 * size);

  /** In the frame of the axis: the two others count in radii. */
  const at = (height: number, x = 0, y = 0): Vec3 =>
    [axis.origin, vecScale(along, height), vecScale(across, x * radius), vecScale(ahead, y * radius)].reduce(vecAdd);
  const around = (height: number, turns: number): Vec3 =>
    at(height, Math.cos(2 * Math.PI * turns), Math.sin(2 * Math.PI * turns));

  const lines = [[at(lo - margin), at(hi + margin)]];
  if (kind === "revolute" || kind === "cylindrical") {
    const height = hi + margin / 2;
    // Three quarters of a turn, which ends at (0, -1) in radii. The arrowhead has its tip there
    // and its barbs at x = -0.4, behind the tip, as the arc is moving towards positive x.
    const arc = Array.from({ length: ARC_SEGMENTS + 1 }, (_, index) => around(height, (0.75 * index) / ARC_SEGMENTS));
    lines.push(arc, [at(height, -0.4, -0.75), at(height, 0, -1), at(height, -0.4, -1.25)]);
  }
  if (kind === "screw") {
    // A lead below 1 is drawn as 1, which also keeps a lead of 0 out of the division.
    const pitch = Math.max(1, lead);
    // At least one full turn, even on a part shorter than the pitch. A height of 100 at a pitch of
    // 1.5 would take 66 turns; it is held to 4, which makes 4 * 48 + 1 = 193 points.
    const length = Math.floor(POINTS_PER_TURN * clamp((hi - lo) / pitch, 1, MOST_TURNS)) + 1;
    const turns = Array.from({ length }, (_, index) => index / POINTS_PER_TURN);
    lines.push(turns.map((turn) => around(lo + pitch * turn, turn)));
  }
  if (kind === "slider" || kind === "cylindrical") {
    const head = (tip: number, base: number): Vec3[] => [at(base, 0.35), at(tip), at(base, -0.35)];
    lines.push(head(hi + margin, hi + margin - 0.6 * radius), head(lo - margin, lo - margin + 0.6 * radius));
  }
  return lines;
}
