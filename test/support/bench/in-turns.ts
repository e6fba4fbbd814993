/* oxlint-disable no-await-in-loop -- one after the other, or they would slow each other down */

/** In milliseconds. */
export async function timeOfJob(work: () => unknown): Promise<number> {
  const start = performance.now();
  await work();
  return performance.now() - start;
}

/** The best of several turns of each, so that both meet the same load. */
export async function inTurns(ours: () => Promise<unknown>, reference: () => Promise<unknown>) {
  const best = { ours: Infinity, reference: Infinity };
  for (let turn = 0; turn < 4; turn += 1) {
    best.ours = Math.min(best.ours, await timeOfJob(ours));
    best.reference = Math.min(best.reference, await timeOfJob(reference));
  }
  return best;
}
