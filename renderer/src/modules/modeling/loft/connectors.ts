import { toRadians } from "#foundation/basics/math/angles.ts";
import { directionAt } from "#foundation/basics/math/direction.ts";
import {
  vecAcross,
  vecAdd,
  vecCross,
  vecDot,
  vecLength,
  vecNegate,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { profileOutline, type ProfileOutline } from "#foundation/model/evaluation/profile-outline.ts";
import type { ExtrudeProfile } from "#foundation/model/feature-kinds/profile-ref.ts";

/**
 * A point on every outline: the first corner of the first, and on the others the point that lies the same way from
 * the centre, turned by its degrees. Null while a profile isn't evaluated.
 */
export function loftConnectorPoints(
  evaluation: EvaluationResult,
  profiles: readonly ExtrudeProfile[],
  turns: readonly number[],
): readonly Vec3[] | null {
  const [first, ...later] = onwardOutlines(evaluation, profiles);
  const corner = first?.points[0];
  if (!first || !corner) return null;
  const outward = vecNormalize(vecAcross(vecSub(corner, first.center), first.normal));
  const points = later.flatMap((outline, index) => {
    const { normal } = outline;
    const unturned = vecNormalize(vecAcross(outward, normal));
    const [cos, sin] = directionAt(toRadians(turns[index] ?? 0));
    const point = pointTowards(outline, vecAdd(vecScale(unturned, cos), vecScale(vecCross(normal, unturned), sin)));
    return point ? [point] : [];
  });
  return points.length === later.length ? [corner, ...points] : null;
}

/** With normals that look along the loft, so that a turn goes the same way on each; none unless all are evaluated. */
export function onwardOutlines(
  evaluation: EvaluationResult,
  profiles: readonly ExtrudeProfile[],
): readonly ProfileOutline[] {
  const outlines = profiles.flatMap((profile) => profileOutline(evaluation, profile) ?? []);
  const [first, second] = outlines;
  if (!first || !second || outlines.length < profiles.length) return [];
  const onward = facing(first.normal, vecSub(second.center, first.center));
  return outlines.map(({ center, normal, points }) => ({ center, normal: facing(normal, onward), points }));
}

const facing = (normal: Vec3, way: Vec3): Vec3 => (vecDot(normal, way) < 0 ? vecNegate(normal) : normal);

function pointTowards({ center, points }: ProfileOutline, direction: Vec3): Vec3 | undefined {
  let [best, bestCosine] = [points[0], -Infinity];
  for (const point of points) {
    const outwards = vecSub(point, center);
    const cosine = vecLength(outwards) > 1e-9 ? vecDot(vecNormalize(outwards), direction) : -Infinity;
    if (cosine > bestCosine) [best, bestCosine] = [point, cosine];
  }
  return best;
}
