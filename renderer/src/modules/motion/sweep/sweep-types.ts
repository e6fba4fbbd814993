import type { BodyTransforms } from "#foundation/model/body-transforms/body-transforms.ts";
import type { BodyPair, ClearancePair } from "#kernel/protocol/measuring.ts";

import type { SweepBody } from "./chunks.ts";

export type ExactGap = Pick<ClearancePair, "distance" | "relation" | "overlapVolume" | "pointA" | "pointB">;

export interface SweepRequest {
  /** Degrees, millimetres, a coupling's value or seconds; `to` may be the lower one. */
  readonly from: number;
  readonly to: number;
  readonly posesAt: (value: number) => BodyTransforms;
  /** Shares of the range, from 0 to 1, between which the parts move plainly (`cutRange`). */
  readonly cuts: readonly number[];
  readonly bodies: readonly SweepBody[];
  /** Millimetres; with 0 only contact and overlap are violations. */
  readonly minClearance: number;
  /** Millimetres: the shortest travel between two samples. */
  readonly step: number;
  /** How closely a violation is bracketed, in the unit of the range. */
  readonly tolerance: number;
  /** Intervals this short, in the unit of the range, are not split. */
  readonly sampleEvery: number;
  readonly maxExactCalls: number;
  readonly exact: (pair: BodyPair, poses: BodyTransforms) => Promise<ExactGap>;
  readonly signal?: AbortSignal | undefined;
  readonly onProgress?: ((fraction: number, exactCalls: number) => void) | undefined;
}

/** With the relation "clear" the gap is too small. */
export interface SweepViolation extends ExactGap {
  readonly at: number;
  /** The nearest value before it that was measured clear; null at the start. */
  readonly lastClear: number | null;
}

export interface SweepPairResult extends BodyPair {
  /** The smallest gap that was measured, and where. */
  readonly minDistance: number | null;
  readonly minAt: number | null;
  readonly violation: SweepViolation | null;
  /** The smallest of the bounds that settled its intervals. */
  readonly lowerBound: number | null;
  readonly provenByBoxes: number;
  readonly provenByDistance: number;
  /** Clear at both ends, but not proven between them. */
  readonly sampledIntervals: number;
  readonly samples: number;
}

export interface MotionSweepResult extends Pick<SweepRequest, "from" | "to" | "minClearance" | "step"> {
  /** Those that move against each other, as far as the sweep got. */
  readonly pairs: readonly SweepPairResult[];
  readonly firstViolation: (BodyPair & SweepViolation) | null;
  readonly minDistance: number | null;
  readonly lowerBound: number | null;
  /** Clear in every pose of the range, not only in those that were measured. */
  readonly proven: boolean;
  readonly exactCalls: number;
  readonly ms: number;
  readonly cancelled: boolean;
  /** It would have needed more exact queries. */
  readonly truncated: boolean;
}
