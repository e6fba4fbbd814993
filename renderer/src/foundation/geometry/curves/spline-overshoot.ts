/*
 * Measures how far each piece of a fitted spline strays from its chord, and keeps the piece that
 * strays furthest among those that count as an overshoot. Whether one counts depends on the
 * distance, its share of the chord length and the turns towards the neighbouring chords. Points
 * and pieces are matched by index, so repeated points have to go first.
 */
import { toDegrees } from "#foundation/basics/math/angles.ts";
import { angleOf } from "#foundation/basics/math/direction.ts";
import { cross2, dist2, dot2, length2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import { bezierPoint } from "./bezier.ts";
import type { BezierSegment } from "./bezier.ts";
import { withoutRepeats } from "./fit-spline.ts";

/** A piece of a fit spline that swings away from the line between its two points. */
export interface SplineOvershoot {
  /** The largest distance from the chord. */
  readonly maxDeviationMm: number;
  /** Counts from 0. */
  readonly segmentIndex: number;
  /** Beside a neighbour that runs straight on, or far out between points that hardly turn. */
  readonly kind: "straight-run" | "runge-bulge";
}

const PROBES = [0.2, 0.35, 0.5, 0.65, 0.8];

/** The worst overshoot of a fit spline; `chain` is the curve through `fitPoints`. */
export function splineOvershoot(
  fitPoints: readonly Vec2[],
  chain: readonly BezierSegment[],
): SplineOvershoot | undefined {
  const points = withoutRepeats(fitPoints);
  const start = points[0];
  // A chain of n pieces needs n + 1 distinct points; with fewer there is no result.
  const end = points[chain.length];
  if (chain.length < 2 || !start || !end) return undefined;
  const chords = points.slice(1, chain.length + 1).map((point, i) => sub2(point, points[i] ?? point));
  const closed = dist2(start, end) <= 1e-6;

  let worst: SplineOvershoot | undefined;
  for (const [segmentIndex, piece] of chain.entries()) {
    const from = points[segmentIndex];
    const chord = chords[segmentIndex];
    if (!from || !chord || length2(chord) < 1e-6) continue;
    const maxDeviationMm = deviationFrom(from, chord, piece);
    // A closed spline has its first and last pieces as neighbours; on an open one the end pieces
    // have a turn on one side only.
    const before = chords[segmentIndex - 1] ?? (closed ? chords.at(-1) : undefined);
    const after = chords[segmentIndex + 1] ?? (closed ? chords[0] : undefined);
    const turns = [degreesBetween(before, chord), degreesBetween(chord, after)].filter((turn) => turn !== undefined);
    const kind = overshootKind(maxDeviationMm, length2(chord), turns);
    if (kind && maxDeviationMm > (worst?.maxDeviationMm ?? 0)) worst = { maxDeviationMm, segmentIndex, kind };
  }
  return worst;
}

/**
 * The cross product divided by the chord length is the distance from the chord's line, here the
 * largest at the probes, not the exact maximum.
 */
const deviationFrom = (from: Vec2, chord: Vec2, piece: BezierSegment): number =>
  Math.max(...PROBES.map((s) => Math.abs(cross2(chord, sub2(bezierPoint(piece, s), from))))) / length2(chord);

function overshootKind(
  deviation: number,
  chordLength: number,
  turns: readonly number[],
): SplineOvershoot["kind"] | undefined {
  if (deviation < 0.15) return undefined;
  const ratio = deviation / chordLength;
  // One nearly straight joint is enough: 0.2 off a chord of 10 is a share of 0.02 and counts,
  // while 1 off a chord of 100 is 0.01 and doesn't.
  if (ratio >= 0.015 && turns.some((turn) => turn <= 3)) return "straight-run";
  if (deviation >= 0.5 && ratio >= 0.45 && turns.every((turn) => turn < 110)) return "runge-bulge";
  return undefined;
}

/**
 * The absolute cross product drops the side, so left and right turns both measure from 0 to 180.
 */
function degreesBetween(a: Vec2 | undefined, b: Vec2 | undefined): number | undefined {
  if (!a || !b || length2(a) < 1e-9 || length2(b) < 1e-9) return undefined;
  return toDegrees(angleOf([dot2(a, b), Math.abs(cross2(a, b))]));
}
