/*
 * Decides for one pair of bodies whether they keep the smallest clearance over a range that is
 * already cut into pieces. Each interval meets bounds of rising cost: whole boxes, chunk boxes,
 * the exact distance at its start, then that at its end. What none of them proves is halved or,
 * once it is short or little travel is left, accepted on its samples. The search only runs
 * forwards, and after a violation it bisects back to the last position measured clear.
 */
import { rememberLast } from "#foundation/basics/values/remember-last.ts";
import type { BodyPair } from "#kernel/protocol/measuring.ts";

import { chunkGaps, chunkTravels, oneEndedBound, twoEndedBound, unresolvedTravel, type ChunkPair } from "./bounds.ts";
import type { SweepBody } from "./chunks.ts";
import { SHORTEST_INTERVAL } from "./cuts.ts";
import type { Placements } from "./placements.ts";
import type { ExactGap, SweepPairResult, SweepRequest } from "./sweep-types.ts";

/** What the searches of one sweep share. Both functions fail when the sweep is to stop. */
export interface SweepRun {
  readonly request: SweepRequest;
  readonly placements: Placements;
  readonly measure: (pair: BodyPair, position: number) => Promise<ExactGap>;
  /** Awaited between two intervals. */
  readonly pause: () => Promise<void>;
}

/**
 * With both ends these give five placements in equal steps, as `chunkTravels` needs them.
 */
const SUB_STEPS = [0.25, 0.5, 0.75];
/** A gap that was modelled as exactly the smallest allowed one is measured a hair below it. */
const GAP_NOISE = 1e-7;

// oxlint-disable no-await-in-loop -- each answer decides what is asked next

/** Goes through the range in order, and halves what no bound proves, until the first violation. */
export class PairSearch {
  readonly #run: SweepRun;
  readonly #bodies: readonly [SweepBody, SweepBody];
  /**
   * By position. A repeated question is answered from here and doesn't count as a sample.
   */
  readonly #answers = new Map<number, ExactGap>();
  readonly #result: { -readonly [Field in keyof SweepPairResult]: SweepPairResult[Field] };
  /**
   * A position, not a value. Only measurements move it; intervals proven by bounds leave it where
   * it was.
   */
  #lastClear: number | null = null;

  constructor(run: SweepRun, a: SweepBody, b: SweepBody) {
    this.#run = run;
    this.#bodies = [a, b];
    this.#result = {
      a: a.id,
      b: b.id,
      minDistance: null,
      minAt: null,
      violation: null,
      lowerBound: null,
      provenByBoxes: 0,
      provenByDistance: 0,
      sampledIntervals: 0,
      samples: 0,
    };
  }

  /** As far as it has got. */
  get result(): SweepPairResult {
    return this.#result;
  }

  /** To be asked before the search, which would not notice a body that is buried in the other. */
  async isClearAtStart(): Promise<boolean> {
    await this.#run.pause();
    const [[gap = 0]] = chunkGaps(this.#wholes(), this.#relative(0));
    // Boxes that touch or overlap have a gap of 0 and go on to the kernel even if `minClearance`
    // is 0.
    if (gap > this.#run.request.minClearance || (await this.#isClear(0))) return true;
    // Nothing has been measured clear yet, so this records the violation at the start without any
    // halving.
    await this.#bracket(0);
    return false;
  }

  async search(onProgress: (position: number) => void): Promise<void> {
    // A stack with the next cut on top. A split puts the end back and its middle above it, so 0 to
    // 1 goes on as 0 to 0.5 and then 0.5 to 1.
    const ahead = this.#run.request.cuts.slice(1).toReversed();
    let start = 0;
    for (let end = ahead.pop(); end !== undefined; end = ahead.pop()) {
      await this.#run.pause();
      const { samples } = this.#result;
      const outcome = await this.#settle(start, end);
      if (outcome === "settled") start = end;
      else if (outcome === "split") ahead.push(end, (start + end) / 2);
      else return this.#bracket(outcome);
      // Intervals that needed no new measurement report nothing.
      if (this.#result.samples > samples) onProgress(start);
    }
  }

  /** A number is the position of a violation. */
  async #settle(start: number, end: number): Promise<"settled" | "split" | number> {
    const { from, to, minClearance, step, sampleEvery } = this.#run.request;
    const path = [start, ...SUB_STEPS.map((share) => start + share * (end - start)), end].map(this.#relative);
    const settled = (how: "provenByBoxes" | "provenByDistance" | "sampledIntervals", bound: number): "settled" => {
      this.#result[how] += 1;
      this.#result.lowerBound = Math.min(this.#result.lowerBound ?? Infinity, bound);
      return "settled";
    };

    const wholes = this.#wholes();
    const wholeGaps = chunkGaps(wholes, this.#relative(start));
    // A distance of 0 stands for unmeasured and leaves the box gap in force. Boxes 50 mm apart at
    // the start that travel 30 mm stay at least 20 mm apart.
    const byWholes = oneEndedBound({ gaps: wholeGaps, distance: 0 }, chunkTravels(wholes, path));
    if (byWholes > minClearance) return settled("provenByBoxes", byWholes);

    // The first call cuts the bodies into chunks, so pairs whose whole boxes settle everything
    // never pay for it.
    const [gaps, travels] = [this.#gapsAt(start), chunkTravels(this.#chunks(), path)];
    const byChunks = oneEndedBound({ gaps, distance: 0 }, travels);
    if (byChunks > minClearance) return settled("provenByBoxes", byChunks);

    if (!(await this.#isClear(start))) return start;
    const first = { gaps, distance: (await this.#gap(start)).distance };
    const byDistance = oneEndedBound(first, travels);
    if (byDistance > minClearance) return settled("provenByDistance", byDistance);

    const isShort = end - start <= SHORTEST_INTERVAL || (end - start) * Math.abs(to - from) <= sampleEvery;
    // Halving goes on only while some chunk that may come too near travels further than `step`.
    // The limits on length end it where a jump keeps the travel long however short the interval
    // gets.
    if (!isShort && unresolvedTravel(first, travels, minClearance) > step) return "split";

    // This end is the next interval's start, where its answer and chunk gaps are used again.
    if (!(await this.#isClear(end))) return end;
    const last = { gaps: this.#gapsAt(end), distance: (await this.#gap(end)).distance };
    // Gaps of 3 and 5 mm with a travel of 4 mm give (3 + 5 - 4) / 2 = 2 mm, where the start alone
    // would give -1.
    const byBothEnds = twoEndedBound(first, last, travels);
    return settled(byBothEnds > minClearance ? "provenByDistance" : "sampledIntervals", byBothEnds);
  }

  async #bracket(violating: number): Promise<void> {
    const { request, placements } = this.#run;
    // The floor ends the halving even at a tolerance of 0, while a middle can still differ from
    // both ends.
    const width = Math.max(request.tolerance / Math.abs(request.to - request.from), Number.EPSILON);
    let position = violating;
    while (this.#lastClear !== null && position - this.#lastClear > width) {
      // A clear middle moves `#lastClear` up inside `#isClear`, any other moves `position` down,
      // so the violation stays between the two.
      const middle = (this.#lastClear + position) / 2;
      if (!(await this.#isClear(middle))) position = middle;
    }
    this.#result.violation = {
      at: placements.valueAt(position),
      lastClear: this.#lastClear === null ? null : placements.valueAt(this.#lastClear),
      ...(await this.#gap(position)),
    };
  }

  async #isClear(position: number): Promise<boolean> {
    const { relation, distance } = await this.#gap(position);
    // At a `minClearance` of 0 the distance of touching bodies would pass, so the relation has to
    // be asked as well.
    const isClear = relation === "clear" && distance >= this.#run.request.minClearance - GAP_NOISE;
    if (isClear) this.#lastClear = position;
    return isClear;
  }

  async #gap(position: number): Promise<ExactGap> {
    const known = this.#answers.get(position);
    if (known) return known;
    const result = this.#result;
    const gap = await this.#run.measure({ a: result.a, b: result.b }, position);
    this.#answers.set(position, gap);
    result.samples += 1;
    // Of equal distances the first one measured keeps its place.
    if (gap.distance < (result.minDistance ?? Infinity)) {
      result.minDistance = gap.distance;
      result.minAt = this.#run.placements.valueAt(position);
    }
    return gap;
  }

  /**
   * An arrow function, so that it keeps `this` when `#settle` hands it to `map`.
   */
  readonly #relative = (position: number) => this.#run.placements.relative(this.#result.a, this.#result.b, position);
  readonly #wholes = (): ChunkPair => [[this.#bodies[0].whole], [this.#bodies[1].whole]];
  readonly #chunks = (): ChunkPair => [this.#bodies[0].chunks(), this.#bodies[1].chunks()];
  /** The search never goes back, so the last ones are all that is worth keeping. */
  readonly #gapsAt = rememberLast((position: number) => chunkGaps(this.#chunks(), this.#relative(position)));
}
