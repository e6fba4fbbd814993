import { vecAdd, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { closestOnTree, distanceToTree } from "#foundation/geometry/triangles/tree/tree-closest.ts";

import type { DeviationStats } from "./compare-types.ts";
import { deviationAt, type Direction } from "./deviation-stats.ts";

const LEAST_STEP = 1e-5;
const LEAST_GAIN = 1e-7;
const MAX_ROUNDS = 100;

const THREE = [-1, 0, 1];
const HEADINGS = THREE.flatMap((x) => THREE.flatMap((y) => THREE.map((z): Vec3 => [x, y, z])));

/**
 * The worst place mostly lies between the points that were tried, so a tolerance just below it would pass. Walks uphill
 * from the worst of them, and from beside the other surface's worst: a hole in a thin sheet shows only from there.
 */
export function withPeak(direction: Direction, own: DeviationStats, other: DeviationStats): DeviationStats {
  const [here, across] = [climb(direction, own.maxAt, own.max), climb(direction, other.maxAt, other.max)];
  const { place, size } = across.size > here.size + LEAST_GAIN ? across : here;
  if (size <= own.max + LEAST_GAIN) return own;
  return { ...own, max: size, maxSigned: deviationAt(direction, ...place), maxAt: place };
}

function climb({ source, target }: Direction, start: Vec3, firstStep: number) {
  const onSurface = (near: Vec3) => {
    const place = closestOnTree(source.tree, ...near)?.point;
    return place ? { place, size: distanceToTree(target.tree, ...place) } : { place: near, size: -1 };
  };
  let best = onSurface(start);
  for (let round = 0, step = firstStep; round < MAX_ROUNDS && step > LEAST_STEP; round++) {
    const from = best;
    for (const heading of HEADINGS) {
      const next = onSurface(vecAdd(from.place, vecScale(heading, step)));
      if (next.size > best.size + LEAST_GAIN) best = next;
    }
    if (best === from) step /= 2;
  }
  return best;
}
