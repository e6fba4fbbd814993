import { vecCross, vecDistance, vecDot, vecLength, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";

import { quinticBlend, type Span } from "./blend.ts";

const STEPS = 24;
const LOFT_FOLD_RATIO = 2;
/** The cosine between normals of neighbouring patches below which a side is folded. */
const FOLDED = -0.2;

export const FOLD_SHARES = Array.from({ length: STEPS + 1 }, (_, step) => step / STEPS);

/** Whether the way is far longer than the straight one. */
export function loops(span: Span): boolean {
  const points = FOLD_SHARES.map((share) => quinticBlend(span, share));
  const length = points.reduce((total, point, step) => total + vecDistance(point, points[step + 1] ?? point), 0);
  return length > LOFT_FOLD_RATIO * Math.max(1e-9, vecDistance(span.from, span.to));
}

/** Whether one side turns over anywhere; it is given as rows of points, from one profile to the next. */
export function turnsOver(rows: readonly (readonly Vec3[])[]): boolean {
  const normals = rows.slice(1).map((next, step) => {
    const row = rows[step] ?? next;
    return row
      .slice(1)
      .map((beside, at) => patchNormal(row[at] ?? beside, beside, next[at] ?? beside, next[at + 1] ?? beside));
  });
  return normals.some((row, step) =>
    row.some((normal, at) =>
      [row[at + 1], normals[step + 1]?.[at]].some((other) => normal && other && vecDot(normal, other) < FOLDED),
    ),
  );
}

/** Null for a patch without area. */
function patchNormal(corner: Vec3, beside: Vec3, ahead: Vec3, opposite: Vec3): Vec3 | null {
  const [first, second] = [vecSub(opposite, corner), vecSub(ahead, beside)];
  const normal = vecCross(first, second);
  const length = vecLength(normal);
  return length < 1e-12 * Math.max(1, vecDot(first, first) + vecDot(second, second))
    ? null
    : vecScale(normal, 1 / length);
}
