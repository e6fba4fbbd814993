/*
 * Axis mode through two picked points, which may also be mesh vertices.
 */
import { pickDatumPoint, pointCrosses, pointPrompt } from "../datum-point.ts";

import type { AxisMode } from "./draft.ts";

export const twoPointAxis: AxisMode = {
  label: "Two points",
  alsoPicks: "meshes",
  prompt: ({ points }) =>
    points.length < 2
      ? pointPrompt(points.length, 2)
      : "Axis through two points. Click points again to replace the oldest.",
  accept(pick, { points }, evaluation) {
    const point = pickDatumPoint(pick, evaluation);
    // Keeps the last two: with P and Q held, a click on R leaves Q and R.
    return point && { points: [...points, point].slice(-2) };
  },
  // With fewer than two points, `b` is undefined and the result null.
  definition: ({ points: [a, b] }) => (a && b ? { kind: "twoPoints", a, b } : null),
  guides: ({ points }, evaluation) => ({ lines: pointCrosses(evaluation, points) }),
};
