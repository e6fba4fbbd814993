/** Milliseconds by phase while somebody profiles; one for the thread, like the library itself. */
let times: Map<string, number> | null = null;

export function startPhaseTimes(): void {
  times = new Map();
}

/** The phases since the start, the longest first, in tenths of a millisecond. */
export function endPhaseTimes(): Readonly<Record<string, number>> {
  const sorted = [...(times ?? [])].toSorted(([, a], [, b]) => b - a);
  times = null;
  return Object.fromEntries(sorted.map(([phase, ms]) => [phase, Math.round(ms * 10) / 10]));
}

/** Runs the function and counts its time under the phase, up to when a promised result settles. */
export function timePhase<Result>(phase: string, run: () => Result): Result {
  if (!times) return run();
  const start = performance.now();
  const stop = () => void times?.set(phase, (times.get(phase) ?? 0) + performance.now() - start);
  let waits = false;
  try {
    const result = run();
    if (result instanceof Promise) {
      waits = true;
      void result.finally(stop).catch(() => {});
    }
    return result;
  } finally {
    if (!waits) stop();
  }
}
