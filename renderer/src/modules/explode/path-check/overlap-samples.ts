import {
  columnMatrixOf,
  inversePlacement,
  placementProduct,
  rigidTransformOf,
  type RigidTransform,
} from "#foundation/geometry/placement.ts";
import type { BodyTransforms } from "#foundation/model/body-transforms/body-transforms.ts";
import type { ExplodeUnit } from "#foundation/model/explode/scene/explode-scene.ts";

import {
  measurePairOverlap,
  type BodyPoses,
  type MeasureClearance,
  type PairOverlap,
} from "../clearance/pair-overlap.ts";

interface Limits {
  readonly base: BodyTransforms | null;
  readonly maxExactCalls: number;
  readonly signal: AbortSignal | undefined;
}

/** Asks the kernel within a budget. */
export class OverlapSamples {
  calls = 0;
  stoppedBy: "cancel" | "budget" | null = null;
  readonly #measure: MeasureClearance;
  readonly #limits: Limits;

  constructor(measure: MeasureClearance, limits: Limits) {
    this.#measure = measure;
    this.#limits = limits;
  }

  /** Null once the check has to stop. */
  async ask(
    a: ExplodeUnit,
    b: ExplodeUnit,
    [placeA, placeB]: readonly [a: RigidTransform, b: RigidTransform],
    threshold?: number,
  ): Promise<PairOverlap | null> {
    const { signal, maxExactCalls } = this.#limits;
    if (signal?.aborted) this.stoppedBy = "cancel";
    else if (this.calls >= maxExactCalls) this.stoppedBy = "budget";
    if (this.stoppedBy) return null;
    this.calls += 1;
    const pairs = a.ownBodyIds.flatMap((idA) => b.ownBodyIds.map((idB) => ({ a: idA, b: idB })));
    const poses = posed([a.ownBodyIds, placeA], [b.ownBodyIds, placeB], this.#limits.base);
    const answer = await measurePairOverlap(this.#measure, pairs, poses, threshold, { exact: true });
    if (!signal?.aborted) return answer;
    this.stoppedBy = "cancel";
    return null;
  }
}

type Placed = readonly [bodyIds: readonly string[], placement: RigidTransform];

/** Each group moved from where the base has it. */
export function posed(first: Placed, second: Placed, base: BodyTransforms | null): BodyPoses {
  const poses: Record<string, readonly number[]> = {};
  for (const [bodyIds, placement] of [first, second]) {
    for (const id of bodyIds) {
      const from = base?.get(id);
      poses[id] = columnMatrixOf(from ? placementProduct(placement, rigidTransformOf(from)) : placement);
    }
  }
  return poses;
}

/** Where the second stands as seen from the first. */
export function relativeKey(a: RigidTransform, b: RigidTransform): string {
  const { m, t } = placementProduct(inversePlacement(a), b);
  return [...m, ...t].map((value) => Math.round(value * 1e9)).join(",");
}
