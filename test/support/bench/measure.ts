/** How long a call took, in milliseconds. */
export interface Timing {
  readonly median: number;
  readonly best: number;
}

/** Times several runs, after one that warms up the code; a run that needs fresh input takes it from a prepared list. */
export const measure = (run: () => unknown, runs = 11): Timing => compare(run, () => undefined, runs)[0];

/** Times two functions in turn, so that both meet the same load. */
export function compare(first: () => unknown, second: () => unknown, runs = 11): readonly [Timing, Timing] {
  first();
  second();
  const times = Array.from({ length: runs }, () => [timeOf(first), timeOf(second)] as const);
  return [timingOf(times.map(([time]) => time)), timingOf(times.map(([, time]) => time))];
}

/** In milliseconds. */
export function timeOf(run: () => unknown): number {
  const start = performance.now();
  run();
  return performance.now() - start;
}

function timingOf(times: readonly number[]): Timing {
  const sorted = times.toSorted((a, b) => a - b);
  return { median: sorted[sorted.length >> 1] ?? 0, best: sorted[0] ?? 0 };
}
