/*
 * Answers where the bodies stand at a position of the sweep and how one is placed as seen from
 * another. The poses for a position are asked for once and then kept, so searches that share the
 * object share them too. A body without a pose counts as unmoved.
 */
import {
  inversePlacement,
  NO_PLACEMENT,
  placementProduct,
  rigidTransformOf,
  type RigidTransform,
} from "#foundation/geometry/placement.ts";
import type { BodyTransforms } from "#foundation/model/body-transforms/body-transforms.ts";

import type { SweepRequest } from "./sweep-types.ts";

/** Where the bodies are at the positions of one sweep, which run from 0 to 1. */
export class Placements {
  readonly #range: Pick<SweepRequest, "from" | "to" | "posesAt">;
  readonly #known = new Map<number, BodyTransforms>();

  constructor(range: Pick<SweepRequest, "from" | "to" | "posesAt">) {
    this.#range = range;
  }

  valueAt(position: number): number {
    const { from, to } = this.#range;
    return position === 1 ? to : from + position * (to - from);
  }

  at(position: number): BodyTransforms {
    let poses = this.#known.get(position);
    if (!poses) {
      poses = this.#range.posesAt(this.valueAt(position));
      this.#known.set(position, poses);
    }
    return poses;
  }

  /** Body b as seen from a. */
  relative(a: string, b: string, position: number): RigidTransform {
    const poses = this.at(position);
    const [ofA, ofB] = [poses.get(a), poses.get(b)];
    // Also holds when neither has a pose. The shared constant spares the product and its rounding.
    if (ofA === ofB) return NO_PLACEMENT;
    const placed = ofB ? rigidTransformOf(ofB) : NO_PLACEMENT;
    // With a shifted by 10 along x and b by 25, b is seen at 15.
    return ofA ? placementProduct(inversePlacement(rigidTransformOf(ofA)), placed) : placed;
  }

  /**
   * Compares with position 0 at the given positions only; movement between them goes unnoticed.
   */
  moveApart(a: string, b: string, positions: readonly number[]): boolean {
    const start = this.relative(a, b, 0);
    return positions.some((position) => {
      const placement = this.relative(a, b, position);
      return placement !== start && (differ(placement.m, start.m) || differ(placement.t, start.t));
    });
  }
}

/**
 * The slack keeps rounding in the matrix products from passing for movement.
 */
const differ = (a: readonly number[], b: readonly number[]): boolean =>
  a.some((value, index) => Math.abs(value - (b[index] ?? 0)) > 1e-9);
