import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { BodyPair, ClearancePair } from "#kernel/protocol/measuring.ts";

import type { KernelClient } from "./kernel-client.ts";

const PAIRS_PER_CALL = 4;
/** After this time a call begins no other pair. */
const CALL_MS = 100;

export interface ClearanceTurns {
  /** False leaves out the volumes of overlaps. */
  readonly overlap?: boolean;
  /** Of the kernel's time; the pairs that are not begun by then are skipped. */
  readonly budgetMs: number;
  readonly onProgress?: ((measured: number, total: number) => void) | undefined;
  readonly cancelled?: (() => boolean) | undefined;
}

/**
 * Measures many pairs of bodies. An edit waits for the call that the kernel is at, and between threads one takes
 * seconds. So no call begins another pair late, and where bodies meet, the volume that they share is asked for apart
 * from the gap. The answers come in the order of the pairs.
 */
export async function clearanceInTurns(
  kernel: Pick<KernelClient, "measureClearance">,
  features: readonly FeatureRecord[],
  pairs: readonly BodyPair[],
  { overlap = true, budgetMs, onProgress, cancelled }: ClearanceTurns,
): Promise<{ readonly pairs: readonly ClearancePair[]; readonly skipped: readonly BodyPair[] }> {
  const measured = new Map<BodyPair, ClearancePair>();
  let timeLeft = budgetMs;
  const measure = async (asked: readonly BodyPair[], withVolumes: boolean): Promise<readonly ClearancePair[]> => {
    const request = { pairs: asked, overlap: withVolumes, budgetMs: Math.min(CALL_MS, timeLeft) };
    const answer = await kernel.measureClearance(features, request);
    timeLeft -= answer.ms;
    return answer.pairs;
  };
  const plain = pairs.map(({ a, b }) => ({ a, b }));
  let left: readonly BodyPair[] = plain;
  while (left.length > 0) {
    onProgress?.(measured.size, pairs.length);
    if (cancelled?.() || timeLeft <= 0) break;
    const batch = left.slice(0, PAIRS_PER_CALL);
    // oxlint-disable-next-line no-await-in-loop -- between two calls edits have their turn
    const gaps = await measure(batch, false);
    const meeting = overlap ? gaps.filter(({ relation }) => relation !== "clear") : [];
    // oxlint-disable-next-line no-await-in-loop -- as above
    const volumes = meeting.length > 0 && !cancelled?.() ? await measure(meeting, true) : [];
    for (const answer of [...gaps.filter((gap) => !meeting.includes(gap)), ...volumes]) {
      const pair = batch.find(({ a, b }) => a === answer.a && b === answer.b);
      if (pair) measured.set(pair, answer);
    }
    left = left.filter((pair) => !measured.has(pair));
  }
  return { pairs: plain.flatMap((pair) => measured.get(pair) ?? []), skipped: left };
}
