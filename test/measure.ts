/** How long a call took, in milliseconds. */
export interface Timing {
  readonly median: number;
  readonly best: number;
}

/** Times several runs, after one that warms up the code; a run that needs fresh input takes it from a prepared list. */
export function measure(run: () => unknown, runs = 11): Timing {
  run();
  const times = Array.from({ length: runs }, () => {
    const start = performance.now();
    run();
    return performance.now() - start;
  }).toSorted((a, b) => a - b);
  return { median: times[runs >> 1] ?? 0, best: times[0] ?? 0 };
}
