import { vecAdd, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";

/** The way of one point from a profile to the next. */
export interface Span {
  readonly from: Vec3;
  readonly to: Vec3;
  /** The speeds at both ends. */
  readonly leaving: Vec3;
  readonly arriving: Vec3;
  /** Whether it doesn't bend at that end. */
  readonly flatStart?: boolean;
  readonly flatEnd?: boolean;
}

/** How a point leaves the first profile or arrives at the last. */
export interface SpanEnd {
  readonly speed: Vec3;
  readonly flat: boolean;
}

const ZERO: Vec3 = [0, 0, 0];

const sum = (...terms: readonly (readonly [number, Vec3])[]): Vec3 =>
  terms.reduce((total, [factor, vector]) => vecAdd(total, vecScale(vector, factor)), ZERO);

/** The point at a share of the span: that of a cubic, unless an end is flat. */
export function quinticBlend({ from, to, leaving, arriving, flatStart, flatEnd }: Span, s: number): Vec3 {
  const chord = vecSub(to, from);
  const bendAtStart = flatStart ? ZERO : sum([6, chord], [-4, leaving], [-2, arriving]);
  const bendAtEnd = flatEnd ? ZERO : sum([-6, chord], [2, leaving], [4, arriving]);
  const [s2, s3, s4, s5] = [s ** 2, s ** 3, s ** 4, s ** 5];
  return sum(
    [1, from],
    [10 * s3 - 15 * s4 + 6 * s5, chord],
    [s - 6 * s3 + 8 * s4 - 3 * s5, leaving],
    [-4 * s3 + 7 * s4 - 3 * s5, arriving],
    [(s2 - 3 * s3 + 3 * s4 - s5) / 2, bendAtStart],
    [(s3 - 2 * s4 + s5) / 2, bendAtEnd],
  );
}

export const straightSpans = (points: readonly Vec3[]): readonly Span[] =>
  points.slice(1).map((to, index) => {
    const from = points[index] ?? to;
    return { from, to, leaving: vecSub(to, from), arriving: vecSub(to, from) };
  });

/** Smoothly through the points, one of each profile. */
export function openSpans(points: readonly Vec3[], start?: SpanEnd, end?: SpanEnd): readonly Span[] {
  const chords = straightSpans(points);
  return chords.map(({ from, to, leaving: chord }, index) => {
    const [before, after] = [chords[index - 1]?.leaving, chords[index + 1]?.leaving];
    return {
      from,
      to,
      leaving: before ? sum([0.5, before], [0.5, chord]) : (start?.speed ?? chord),
      arriving: after ? sum([0.5, chord], [0.5, after]) : (end?.speed ?? chord),
      flatStart: !before && start?.flat === true,
      flatEnd: !after && end?.flat === true,
    };
  });
}

/** Each round halves the error. */
const ROUNDS = 40;

/** The closed cubic through the points whose bend doesn't jump; `gaps` are the distances from each profile to the next. */
export function closedSpans(points: readonly Vec3[], gaps: readonly number[]): readonly Span[] {
  const count = points.length;
  const chords = straightSpans([...points, ...points.slice(0, 1)]);
  let speeds = points.map(() => ZERO);
  for (let round = 0; round < ROUNDS; round++) {
    const known = speeds;
    speeds = chords.map(({ leaving: chord }, index) => {
      const [before = 1, after = 1] = [gaps.at(index - 1), gaps[index]];
      const weighted = sum(
        [(3 * after) / before, chords.at(index - 1)?.leaving ?? ZERO],
        [(3 * before) / after, chord],
        [-after, known.at(index - 1) ?? ZERO],
        [-before, known[(index + 1) % count] ?? ZERO],
      );
      return vecScale(weighted, 0.5 / (before + after));
    });
  }
  return chords.map(({ from, to }, index) => ({
    from,
    to,
    leaving: vecScale(speeds[index] ?? ZERO, gaps[index] ?? 1),
    arriving: vecScale(speeds[(index + 1) % count] ?? ZERO, gaps[index] ?? 1),
  }));
}
