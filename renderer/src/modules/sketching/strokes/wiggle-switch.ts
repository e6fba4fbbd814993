import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { polylineLength, spansBetween } from "#foundation/geometry/curves/polyline.ts";

import type { SegmentKind } from "./force-shape.ts";
import { recognizeStroke } from "./recognize.ts";
import { meanOf, sampleAt, simplifyStroke, turnAnglesDeg } from "./stroke-geometry.ts";

/** Where the pen was on the screen, and when in milliseconds. */
export interface TimedPlace {
  readonly place: Vec2;
  readonly time: number;
}

const MAX_SIZE_PX = 30;
const MIN_SIZE_PX = 5;
const MIN_REVERSALS = 2;
const REVERSAL_DEG = 120;
/** So much has to be drawn before there is anything to switch. */
const MIN_LEAD_PX = 16;
const MAX_DURATION_MS = 900;

const placesOf = (samples: readonly TimedPlace[]) => samples.map(({ place }) => place);
const isWiggleSized = (length: number): boolean => length >= MIN_SIZE_PX && length <= MAX_SIZE_PX;

/** The index at which the small, quick back and forth at the stroke's end begins; −1 without one. */
function findWiggleStart(samples: readonly TimedPlace[], from: number): number {
  const newest = samples.at(-1);
  if (!newest || samples.length - from < 6) return -1;
  const lastOutside = samples.findLastIndex(
    ({ place, time }, index) =>
      index < from || dist2(place, newest.place) > MAX_SIZE_PX || newest.time - time > MAX_DURATION_MS,
  );
  const tail = placesOf(samples.slice(lastOutside + 1));
  if (tail.length < 5) return -1;
  const kept = simplifyStroke(tail, 1.5);
  const outline = kept.map((index) => sampleAt(tail, index));
  const lengths = spansBetween(outline).map(({ length }) => length);
  const reversals = turnAnglesDeg(outline).flatMap((turn, k) =>
    turn > REVERSAL_DEG && isWiggleSized(lengths[k + 1] ?? 0) ? [k + 1] : [],
  );
  const [first] = reversals;
  if (first === undefined || reversals.length < MIN_REVERSALS) return -1;
  const [before = 0, after = 0] = lengths.slice(first - 1);
  const start = lastOutside + 1 + (kept[isWiggleSized(before) && before <= 1.5 * after ? first - 1 : first] ?? 0);
  return polylineLength(placesOf(samples.slice(from, start + 1))) < MIN_LEAD_PX ? -1 : start;
}

/** Lets a wiggle of the pen turn the stroke that it is drawing from a line into an arc, and back. One for each stroke. */
export class StrokeWiggleSwitch {
  #mode: SegmentKind | null = null;
  readonly #wiggles: { readonly start: number; end: number }[] = [];
  /** The middle of the last wiggle, until the pen has left it. */
  #lingersAt: Vec2 | null = null;

  /** Null until the first wiggle. */
  get mode(): SegmentKind | null {
    return this.#mode;
  }

  /** Takes all samples so far. */
  update(samples: readonly TimedPlace[]): void {
    const [newest, last] = [samples.at(-1), this.#wiggles.at(-1)];
    if (newest && last && this.#lingersAt && dist2(newest.place, this.#lingersAt) <= MAX_SIZE_PX) {
      last.end = samples.length - 1;
      return;
    }
    this.#lingersAt = null;
    const start = findWiggleStart(samples, last?.end ?? 0);
    if (start < 0) return;
    const soFar = this.#mode ?? recognizeStroke(this.clean(samples.slice(0, start + 1))).kind;
    this.#mode = soFar === "arc" ? "line" : "arc";
    this.#wiggles.push({ start, end: samples.length - 1 });
    this.#lingersAt = meanOf(placesOf(samples.slice(start)));
  }

  /** The stroke without its wiggles: it goes on from where each began. A small scribble is nothing but wiggles. */
  clean(samples: readonly TimedPlace[]): readonly Vec2[] {
    const all = placesOf(samples);
    if (this.#wiggles.length === 0 || recognizeStroke(all).kind === "scribble") return all;
    return all.filter((_, at) => !this.#wiggles.some(({ start, end }) => at > start && at <= end));
  }
}
