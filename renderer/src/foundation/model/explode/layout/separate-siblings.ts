import { vecAdd, vecLength, vecNormalize, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";

import type { Bounds } from "../../evaluation/visible-bounds.ts";
import { boundsOverlap, shiftBounds } from "../unit-bounds.ts";

import type { Cluster } from "./clusters.ts";
import { EXPLODE_EPSILON } from "./spread-vector.ts";

const SEPARATION_MARGIN = 0.05;
const SEPARATION_PASSES = 10;
/** A direction that is steeper than this to an axis clears nothing along it. */
const LEAST_SHARE = 0.25;

/** Sends groups that would still overlap further on their ways; null stays. */
export function separateSiblings(
  { children, radius }: Pick<Cluster, "children" | "radius">,
  vectors: readonly (Vec3 | null)[],
): readonly (Vec3 | null)[] {
  const moved = [...vectors];
  const margin = Math.max(SEPARATION_MARGIN * radius, EXPLODE_EPSILON);
  const placed = children.map(({ bounds }, index) => shifted(bounds, moved[index]));
  for (let pass = 0; pass < SEPARATION_PASSES; pass += 1) {
    let hasChanged = false;
    for (let i = 0; i < children.length; i += 1) {
      for (let j = i + 1; j < children.length; j += 1) {
        const [a, b] = [placed[i], placed[j]];
        const overlap = a && b && boundsOverlap(a, b);
        const index = overlap ? pushed(children, moved, i, j) : null;
        const vector = index === null ? null : moved[index];
        if (index === null || !vector || !overlap) continue;
        const way = vecNormalize(vector);
        const travel = Math.min(
          ...way.map((share, axis) =>
            Math.abs(share) > LEAST_SHARE ? ((overlap[axis] ?? 0) + margin) / Math.abs(share) : Infinity,
          ),
        );
        if (!Number.isFinite(travel)) continue;
        const further = vecAdd(vector, vecScale(way, travel));
        moved[index] = further;
        placed[index] = shifted(children[index]?.bounds, further);
        hasChanged = true;
      }
    }
    if (!hasChanged) break;
  }
  return moved;
}

const shifted = (bounds: Bounds | undefined, vector: Vec3 | null | undefined): Bounds | undefined =>
  bounds && vector ? shiftBounds(bounds, vector) : bounds;

/** Of two groups the one that goes further: rather the one with a line of its own, then the one that is farther out. */
function pushed(children: readonly Cluster[], vectors: readonly (Vec3 | null)[], i: number, j: number): number | null {
  const [a, b] = [vectors[i], vectors[j]];
  if (!a || !b) return a ? i : b ? j : null;
  const [hasLineA, hasLineB] = [i, j].map((index) => children[index]?.telescopeAxis !== undefined);
  if (hasLineA !== hasLineB) return hasLineA ? i : j;
  return vecLength(a) >= vecLength(b) ? i : j;
}
