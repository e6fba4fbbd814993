/*
 * Defines a plane by three datum points collected from clicks, with crosses as guides and a
 * definition only once there are three.
 */
import { pickDatumPoint, pointCrosses, pointPrompt } from "../datum-point.ts";

import type { PlaneMode } from "./draft.ts";

export const threePointPlane: PlaneMode = {
  label: "Three points",
  alsoPicks: "meshes",
  prompt: ({ points }) =>
    points.length < 3
      ? pointPrompt(points.length, 3)
      : "Plane through three points. Click points again to replace the oldest.",
  accept(pick, { points }, evaluation) {
    const point = pickDatumPoint(pick, evaluation);
    // A fourth point S turns P, Q, R into Q, R, S.
    return point && { points: [...points, point].slice(-3) };
  },
  definition: ({ points }) => (points.length === 3 ? { kind: "threePoints", points } : null),
  guides: ({ points }, evaluation) => ({ lines: pointCrosses(evaluation, points) }),
};
