/*
 * Finds rectangular grooves in a closed half section, where coordinate 0 is the radius and
 * coordinate 1 the height. removeGrooves slides a window of five segments round the loop, records
 * each groove it meets, and closes it so that the returned loop shows the profile without grooves.
 */
import { formatMm } from "#foundation/basics/text/format-mm.ts";

import { isNear } from "../geometry/axes.ts";
import { ascending, rangeOf } from "../geometry/numbers.ts";
import { mergeCollinear } from "../section/loops.ts";
import type { Loop, Segment2D } from "../section/segment.ts";

import { measured, type Found, type GrooveData } from "./recognized-feature.ts";

const grooveFeature = (data: GrooveData, faces: readonly number[]): Found<GrooveData> => ({
  kind: "groove",
  label: `Groove ${formatMm(data.h1 - data.h0)} wide, Ø${formatMm(2 * data.r0)}`,
  faces,
  params: [
    measured("Width", data.h1 - data.h0),
    measured("Groove diameter", 2 * data.r0),
    measured("Depth", data.r1 - data.r0),
  ],
  rebuild: true,
  handle: false,
  data,
});

/** Fills the square grooves of a half section, and gives them as features. */
export function removeGrooves(section: Loop, tolerance: number): { loop: Loop; grooves: Found<GrooveData>[] } {
  // True if the segment changes in the given coordinate and stays level in the other, so a segment
  // of no length fails both ways.
  const runsAlong = (along: 0 | 1, { kind, a, b }: Segment2D): boolean =>
    kind === "line" && [0, 1].every((axis) => isNear(a[axis] ?? 0, b[axis] ?? 0, tolerance) !== (axis === along));
  const grooves: Found<GrooveData>[] = [];
  let loop = section;
  for (let at = 0; loop.length >= 6 && at < loop.length; at += 1) {
    const [before, down, floor, up, after, ...rest] = [...loop.slice(at), ...loop.slice(0, at)];
    if (!before || !down || !floor || !up || !after) break;
    const [r0, r1] = [floor.a[0], before.a[0]];
    const isGroove =
      [before, floor, after].every((line) => runsAlong(1, line)) &&
      [down, up].every((line) => runsAlong(0, line)) &&
      isNear(after.a[0], r1, tolerance) &&
      r0 < r1 - tolerance &&
      r0 > tolerance;
    if (!isGroove) continue;
    const [h0, h1] = rangeOf([floor.a[1], floor.b[1]]);
    grooves.push(
      grooveFeature({ kind: "groove", r0, r1, h0, h1 }, ascending([down, floor, up].flatMap(({ faces }) => faces))),
    );
    // One long line replaces all five segments. The scan then restarts, since filling a groove can
    // leave a wider one around it; it ends because the loop gets shorter each time.
    loop = mergeCollinear([{ ...before, b: after.b }, ...rest], tolerance);
    at = -1;
  }
  return { loop, grooves };
}
