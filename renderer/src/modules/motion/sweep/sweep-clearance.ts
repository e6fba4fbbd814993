/*
 * Looks for the first place where two moving bodies come too near, and gathers all pairs into one
 * result. `movingPairs` picks the pairs that move against each other, and a `PairSearch` for each
 * asks its questions through the shared `run`. The `pause` and `measure` of that run are where a
 * sweep ends early, by throwing `SweepStop`. Every pair is looked at in the start pose first; the
 * long searches follow only if all are clear there.
 */
import type { SweepBody } from "./chunks.ts";
import { pacer } from "./pacer.ts";
import { PairSearch, type SweepRun } from "./pair-search.ts";
import { Placements } from "./placements.ts";
import type { MotionSweepResult, SweepPairResult, SweepRequest } from "./sweep-types.ts";

/** Ends a sweep from within; what it has found until then is its result. */
class SweepStop extends Error {
  readonly reason: "cancelled" | "truncated";

  constructor(reason: SweepStop["reason"]) {
    super(reason);
    this.reason = reason;
  }
}

/** The work goes on, but nobody waits for it. */
function untilAborted<Answer>(work: Promise<Answer>, signal: AbortSignal | undefined): Promise<Answer> {
  if (!signal) return work;
  return new Promise((resolve, reject) => {
    const stop = (): void => reject(new SweepStop("cancelled"));
    // A signal that has already aborted fires no event, so `measure` looks at `aborted` before it
    // comes here.
    signal.addEventListener("abort", stop);
    // One signal serves the whole sweep; without this, each answered query would leave a listener
    // on it.
    void work.then(resolve, reject).finally(() => signal.removeEventListener("abort", stop));
  });
}

// oxlint-disable no-await-in-loop -- one pair after the other, and one query at a time

async function movingPairs({ request, placements, pause }: SweepRun): Promise<readonly [SweepBody, SweepBody][]> {
  const { bodies, cuts } = request;
  // Nine even shares, then each cut and the middle to the next one: cuts 0, 0.4, 1 add 0, 0.2,
  // 0.4, 0.7, 1, 1.
  const positions = [
    ...Array.from({ length: 9 }, (_, eighths) => eighths / 8),
    ...cuts.flatMap((cut, index) => [cut, (cut + (cuts[index + 1] ?? cut)) / 2]),
  ];
  const placed = new Set<string>();
  for (const position of positions) {
    await pause();
    for (const id of placements.at(position).keys()) placed.add(id);
  }
  const pairs: [SweepBody, SweepBody][] = [];
  for (const [index, a] of bodies.entries()) {
    await pause();
    for (const b of bodies.slice(index + 1)) {
      if ((placed.has(a.id) || placed.has(b.id)) && placements.moveApart(a.id, b.id, positions)) pairs.push([a, b]);
    }
  }
  return pairs;
}

const smallest = (values: readonly (number | null)[]): number | null =>
  values.reduce((least, value) => (value !== null && value < (least ?? Infinity) ? value : least), null);

/**
 * `way` is -1 when the range runs downwards: of violations at 40 and 70, the one at 70 then comes
 * first.
 */
function firstViolationOf(pairs: readonly SweepPairResult[], way: number): MotionSweepResult["firstViolation"] {
  const violations = pairs.flatMap(({ a, b, violation }) => (violation ? [{ a, b, ...violation }] : []));
  return violations.toSorted((one, other) => way * (one.at - other.at))[0] ?? null;
}

/** Finds for each pair of bodies where they first come too near, or proves that they never do. */
export async function sweepClearance(request: SweepRequest): Promise<MotionSweepResult> {
  const { from, to, minClearance, step, signal, onProgress } = request;
  const started = performance.now();
  const pace = pacer();
  let exactCalls = 0;
  const run: SweepRun = {
    request,
    placements: new Placements(request),
    async pause() {
      await pace();
      if (signal?.aborted) throw new SweepStop("cancelled");
    },
    async measure(pair, position) {
      if (signal?.aborted) throw new SweepStop("cancelled");
      // Checked before counting, so `exactCalls` can't exceed the maximum.
      if (exactCalls >= request.maxExactCalls) throw new SweepStop("truncated");
      exactCalls += 1;
      return untilAborted(request.exact(pair, run.placements.at(position)), signal);
    },
  };

  const pairs: SweepPairResult[] = [];
  let stop: SweepStop["reason"] | null = null;
  try {
    const searches = (await movingPairs(run)).map(([a, b]) => new PairSearch(run, a, b));
    let isClearAtStart = true;
    for (const search of searches) {
      // Listed before the first query, so that a stop during it still leaves the pair in the
      // result.
      pairs.push(search.result);
      // The await stands on the left so that every pair is asked; the other way round, `&&` would
      // skip the pairs after the first clash.
      isClearAtStart = (await search.isClearAtStart()) && isClearAtStart;
    }
    // No search could find an earlier violation, and each may take minutes.
    for (const [index, search] of isClearAtStart ? searches.entries() : []) {
      const report = (position: number): void => onProgress?.((index + position) / searches.length, exactCalls);
      await search.search(report);
      report(1);
    }
  } catch (error) {
    if (!(error instanceof SweepStop)) throw error;
    stop = error.reason;
  }
  return {
    from,
    to,
    minClearance,
    step,
    pairs,
    firstViolation: firstViolationOf(pairs, Math.sign(to - from)),
    minDistance: smallest(pairs.map(({ minDistance }) => minDistance)),
    lowerBound: smallest(pairs.map(({ lowerBound }) => lowerBound)),
    proven: !stop && pairs.every(({ violation, sampledIntervals }) => !violation && sampledIntervals === 0),
    exactCalls,
    ms: performance.now() - started,
    cancelled: stop === "cancelled",
    truncated: stop === "truncated",
  };
}
