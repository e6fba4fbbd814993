import { vecDistance } from "#foundation/basics/math/vec3.ts";
import type { RigidTransform } from "#foundation/geometry/placement.ts";

import type { SurfaceGap } from "./search.ts";

const MAX_ENTRIES = 256;
/** A bound that a shift has eaten down to this share is too poor to be of use. */
const RECALL_FACTOR = 0.25;

interface Entry extends SurfaceGap {
  readonly aInB: RigidTransform;
}

/** By the two shapes, for as long as they live. */
const remembered = new WeakMap<object, WeakMap<object, readonly Entry[]>>();

export function rememberLowerBound(a: object, b: object, aInB: RigidTransform, gap: SurfaceGap): void {
  const others = remembered.get(a) ?? new WeakMap<object, readonly Entry[]>();
  remembered.set(a, others.set(b, [...(others.get(b) ?? []), { ...gap, aInB }].slice(-MAX_ENTRIES)));
}

/** Bodies that were apart, and were only shifted since by less than that, are still apart by the rest. */
export function recallLowerBound(a: object, b: object, { m, t }: RigidTransform): SurfaceGap | null {
  let best: SurfaceGap | null = null;
  for (const { aInB, lower, pointA, pointB } of remembered.get(a)?.get(b) ?? []) {
    if (aInB.m.some((value, at) => Math.abs(value - (m[at] ?? 0)) > 1e-12)) continue;
    const rest = lower - vecDistance(aInB.t, t);
    if (rest > Math.max(RECALL_FACTOR * lower, best?.lower ?? 0)) best = { lower: rest, pointA, pointB };
  }
  return best;
}
