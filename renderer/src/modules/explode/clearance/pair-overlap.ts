import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { KernelClient } from "#kernel/client/kernel-client.ts";
import type { BodyPair, ClearancePair, ClearanceRequest } from "#kernel/protocol/measuring.ts";

/** Column-major matrices of 16 numbers by body id; the others are where they were modelled. */
export type BodyPoses = Readonly<Record<string, readonly number[]>>;

/** Asks how bodies lie to each other. `meshBound` allows quick answers that are only bounds. */
export type MeasureClearance = (
  pairs: readonly BodyPair[],
  poses: BodyPoses,
  options?: Pick<ClearanceRequest, "meshBound" | "way">,
) => Promise<readonly ClearancePair[]>;

/** Of the bodies that those steps make. */
export const clearanceOf =
  (kernel: Pick<KernelClient, "measureClearance">, features: readonly FeatureRecord[]): MeasureClearance =>
  async (pairs, poses, options) =>
    (await kernel.measureClearance(features, { pairs, poses, overlap: true, ...options })).pairs;

export interface PairOverlap {
  /** Infinite without bodies. */
  readonly distance: number;
  /** What the bodies share, in cubic millimetres. */
  readonly volume: number;
  /** A place in it, where it was measured exactly. */
  readonly point: Vec3 | null;
  /** Whether the first bodies of the pairs can go all the `way` that was asked about, with no more than `threshold`. */
  readonly isWayFree: boolean;
}

interface OverlapOptions {
  /** The volume itself is wanted, not only whether it's more than the threshold. */
  readonly exact?: boolean;
  readonly way?: Vec3 | undefined;
}

const volumeOf = ({ overlapVolume }: ClearancePair): number => Math.max(0, overlapVolume ?? 0);

/**
 * What two groups of bodies share. Only whether it's more than `threshold` counts, if there is one: bounds may settle
 * that, unless `exact`.
 */
export async function measurePairOverlap(
  measure: MeasureClearance,
  pairs: readonly BodyPair[],
  poses: BodyPoses,
  threshold?: number,
  { exact = false, way }: OverlapOptions = {},
): Promise<PairOverlap> {
  if (pairs.length === 0) return { distance: Infinity, volume: 0, point: null, isWayFree: true };
  const meshBound = threshold === undefined ? {} : { maxVolume: threshold / pairs.length, overlapAbove: threshold };
  let answers = await measure(pairs, poses, { meshBound, ...(way && { way }) });
  const isMore = threshold !== undefined && total(answers) > threshold;
  const isSettled = answers.some((answer) => answer.bound && volumeOf(answer) > (threshold ?? 0));
  if (isMore && (exact || !isSettled)) {
    const rough = answers.filter((answer) => answer.bound && volumeOf(answer) > 0);
    if (rough.length > 0) {
      const better = await measure(
        rough.map(({ a, b }) => ({ a, b })),
        poses,
      );
      answers = [...answers.filter((answer) => !rough.includes(answer)), ...better];
    }
  }
  const clash = answers.find((answer) => !answer.bound && volumeOf(answer) > 0);
  return {
    distance: Math.min(...answers.map(({ distance }) => distance)),
    volume: total(answers),
    isWayFree: answers.every((answer) => answer.isWayFree === true),
    point: clash ? (clash.overlapCenter ?? clash.pointA) : null,
  };
}

const total = (answers: readonly ClearancePair[]): number => answers.reduce((sum, answer) => sum + volumeOf(answer), 0);
