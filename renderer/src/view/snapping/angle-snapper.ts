import { wrapDegrees } from "#foundation/basics/math/angles.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";

import { rotationTargets, type RotationSnap } from "./rotation-targets.ts";
import { keepsHeld, nearerTarget, type NearTarget, type SnapResult, type SnapTarget } from "./snap-target.ts";

interface AngleQuery {
  /** Along the ring. */
  readonly pxPerDegree: number;
  readonly radiusPx: number;
  /** The angle isn't to snap. */
  readonly free: boolean;
}

/** Pulls the angle of one drag onto those at which faces line up. */
export class AngleSnapper {
  readonly #targets: readonly SnapTarget[];
  #held: SnapTarget | null = null;

  constructor(targets: readonly SnapTarget[]) {
    this.#targets = targets;
  }

  snap(angle: number, { pxPerDegree, radiusPx, free }: AngleQuery): SnapResult {
    const distanceTo = (target: SnapTarget): NearTarget => ({
      target,
      distancePx: Math.abs(wrapDegrees(target.value - angle)) * pxPerDegree,
    });
    const held = this.#held && distanceTo(this.#held);
    this.#held = null;
    // Seen from the side a ring is a line, on which all angles are the same.
    if (free || pxPerDegree <= 1e-9) return { value: angle, target: null };
    let best: NearTarget | null = null;
    for (const near of this.#targets.map(distanceTo)) if (near.distancePx <= radiusPx) best = nearerTarget(best, near);
    const target = held && keepsHeld(held, best, radiusPx) ? held.target : (best?.target ?? null);
    this.#held = target;
    // The same number of whole turns as the drag.
    return { value: target ? angle + wrapDegrees(target.value - angle) : angle, target };
  }
}

/** For one drag. */
export const createAngleSnapper = (rotation: RotationSnap): AngleSnapper =>
  new AngleSnapper(preferencesStore.getState().snaps.geometry ? rotationTargets(rotation) : []);
