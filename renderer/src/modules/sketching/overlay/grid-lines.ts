/*
 * Turns what the view shows of the sketch plane into two sets of grid lines. The view's corners,
 * taken to the plane, give the range; the step is coarsened to suit it, and each line then runs
 * from edge to edge of that range.
 */
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { controlPointBox } from "#foundation/geometry/curves/bezier.ts";
import type { PlaneFrame } from "#foundation/model/references/plane-frame.ts";

import type { PlaneView } from "./plane-view.ts";

const MOST_LINES = 120;

export interface GridLine {
  readonly ends: readonly [Vec2, Vec2];
  /** Every tenth. */
  readonly major: boolean;
}

/** The grid over all that is seen of the plane; none on the ground, where the 3D view draws its own. */
export function sketchGridLines(
  view: PlaneView,
  { normal, origin }: PlaneFrame,
  gridStep: number,
): readonly GridLine[] {
  const isGround = Math.abs(normal[2]) > 1 - 1e-9 && Math.abs(origin[2]) < 1e-9;
  const corners = [0, view.width].flatMap((x) => [0, view.height].map((y) => view.toPlane([x, y])));
  if (isGround || !(gridStep > 0) || !corners.every((corner) => corner !== null)) return [];
  const [left, bottom, right, top] = controlPointBox([corners]);
  let step = gridStep;
  // Zooming out makes the step ten times coarser until the longer side fits: 900 units at a step
  // of 1 become 90 steps of 10.
  while (Math.max(right - left, top - bottom) / step > MOST_LINES) step *= 10;
  const linesBetween = (from: number, to: number, endsAt: (value: number) => GridLine["ends"]): GridLine[] => {
    // Lines are counted from the plane's zero, so they stay put while the view pans: -25 to 31 at
    // a step of 10 gives -20 to 30.
    const first = Math.ceil(from / step);
    return Array.from({ length: Math.floor(to / step) - first + 1 }, (_, k) => ({
      ends: endsAt((first + k) * step),
      major: (first + k) % 10 === 0,
    }));
  };
  return [
    ...linesBetween(left, right, (u) => [
      [u, bottom],
      [u, top],
    ]),
    ...linesBetween(bottom, top, (v) => [
      [left, v],
      [right, v],
    ]),
  ];
}
