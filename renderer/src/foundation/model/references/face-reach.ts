import { isFiniteNumber, isRecord } from "#foundation/basics/values/value-tests.ts";

type Span = readonly [from: number, to: number];

/** How far a face reaches along both axes of what is drawn on it. */
export interface FaceReach {
  readonly u: Span;
  readonly v: Span;
}

export const isFaceReach = (value: unknown): value is FaceReach =>
  isRecord(value) && isSpan(value.u) && isSpan(value.v);

const isSpan = (value: unknown): value is Span =>
  Array.isArray(value) && value.length === 2 && value.every(isFiniteNumber);

/** What rebuilding alone may change, in millimetres. */
const NOISE = 1e-5;

export const isSameReach = (a: FaceReach, b: FaceReach): boolean => isSameSpan(a.u, b.u) && isSameSpan(a.v, b.v);

const isSameSpan = (a: Span, b: Span): boolean => Math.abs(a[0] - b[0]) < NOISE && Math.abs(a[1] - b[1]) < NOISE;

/**
 * How far a face has moved along an axis: as far as both of its ends. Where one stayed or went the other way, the face has
 * only changed its size.
 */
export function wayOfSpan([from, to]: Span, [fromNow, toNow]: Span): number {
  const [first, last] = [fromNow - from, toNow - to];
  if (first * last <= 0) return 0;
  const way = Math.abs(first) < Math.abs(last) ? first : last;
  return Math.abs(way) < NOISE ? 0 : way;
}
