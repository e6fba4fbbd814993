import { MotionSweepError } from "../motion-errors.ts";

import { pacer } from "./pacer.ts";

/** How the joints move while a position runs from 0 to 1. */
export interface JointCourse {
  /** Their effective values, always in the same order. */
  readonly valuesAt: (position: number) => readonly number[];
  /** For each part, which of the values are the angles that turn it. */
  readonly chains: readonly (readonly number[])[];
  /** Where keys are, ascending from 0 to 1. */
  readonly keys: readonly number[];
  /** How often the whole range must be read to see what formulas do. */
  readonly readings: number;
}

/** Only a jump is still a long way within so short an interval. */
export const SHORTEST_INTERVAL = 2 ** -30;

const READINGS_BETWEEN_KEYS = 16;
const MAX_READINGS = 2_000_000;
export const MAX_CUTS = 50_000;
const MAX_DEGREES = 90;
const NOISE = 1e-9;
/** In degrees or millimetres: how evenly less than this is done makes no difference. */
const SMALL_CHANGE = 1e-3;

export function refuseLongSweep(): never {
  throw new MotionSweepError("The motion is too long to be checked at once: give a shorter range", "unsupported");
}

const changes = (from: readonly number[], to: readonly number[]): readonly number[] =>
  to.map((value, index) => value - (from[index] ?? 0));

/** The keys, and wherever a value starts, stops or turns back. */
function* monotoneCuts({ valuesAt, keys, readings }: JointCourse): Generator<number | null> {
  let [position, values] = [0, valuesAt(0)];
  for (const key of keys.slice(1)) {
    const start = position;
    const count = Math.max(READINGS_BETWEEN_KEYS, Math.ceil((key - start) * readings));
    let formerWays: readonly number[] | undefined;
    for (let reading = 1; reading <= count; reading += 1) {
      const next = reading === count ? key : start + ((key - start) * reading) / count;
      const nextValues = valuesAt(next);
      const ways = changes(values, nextValues).map((change) => (Math.abs(change) > NOISE ? Math.sign(change) : 0));
      yield formerWays?.some((way, index) => way !== ways[index]) ? position : null;
      [position, values, formerWays] = [next, nextValues, ways];
    }
    yield key;
  }
}

/** Whether a few placements in equal steps tell how the parts get from one end to the other. */
function isPlain({ valuesAt, chains }: JointCourse, start: number, end: number): boolean {
  const first = valuesAt(start);
  const whole = changes(first, valuesAt(end));
  const turn = (chain: readonly number[]): number => chain.reduce((sum, at) => sum + Math.abs(whole[at] ?? 0), 0);
  if (chains.some((chain) => turn(chain) > MAX_DEGREES + NOISE)) return false;
  if (whole.filter((change) => Math.abs(change) > SMALL_CHANGE).length < 2) return true;
  // A sudden move of one joint could be undone by that of another before the next placement.
  return changes(first, valuesAt((start + end) / 2)).every((half, index) => {
    const change = whole[index] ?? 0;
    return Math.abs(half - change / 2) <= 0.3 * Math.abs(change) + SMALL_CHANGE;
  });
}

/**
 * Positions from 0 to 1 between which no joint turns back and no part turns by more than a right angle: placements
 * alone can't tell whole turns from rest. Incomplete once the signal has aborted.
 */
export async function cutRange(course: JointCourse, signal?: AbortSignal): Promise<readonly number[]> {
  if (course.readings > MAX_READINGS) refuseLongSweep();
  const pace = pacer();
  const cuts = [0];
  let reached = 0;
  // oxlint-disable no-await-in-loop -- gives way to the window
  for (const cut of monotoneCuts(course)) {
    const ahead = cut === null ? [] : [cut];
    do {
      await pace();
      if (signal?.aborted) return cuts;
      const end = ahead.pop();
      if (end === undefined) break;
      if (end - reached > SHORTEST_INTERVAL && !isPlain(course, reached, end)) ahead.push(end, (reached + end) / 2);
      else if (cuts.push((reached = end)) > MAX_CUTS) refuseLongSweep();
    } while (ahead.length > 0);
  }
  return cuts;
}
