import { sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import type { Box2 } from "#foundation/basics/math/vec2.ts";

import { curveBounds, curveLength } from "./curve-measures.ts";
import { curvePoint, FULL_TURN, isClosedCurve, type BezierCurve, type Curve2D } from "./curve.ts";

/** What searching a curve numerically starts from. */
export interface SampledCurve {
  readonly closed: boolean;
  readonly length: number;
  readonly bounds: Box2;
  /** Increasing from 0 to 1. */
  readonly parameters: readonly number[];
  /** The curve at each of the parameters. */
  readonly points: readonly Vec2[];
  readonly chords: readonly Chord[];
}

/** The straight way from one sample to the next. */
export interface Chord {
  readonly from: Vec2;
  readonly along: Vec2;
  readonly box: Box2;
  readonly t0: number;
  readonly t1: number;
}

const known = new WeakMap<Curve2D, SampledCurve>();

/** Taken once for each curve, since one curve is searched against many others and at every move of the pointer. */
export function sampledCurve(curve: Curve2D): SampledCurve {
  let sampled = known.get(curve);
  if (!sampled) {
    const parameters = curveSampleParameters(curve);
    const points = parameters.map((t) => curvePoint(curve, t));
    sampled = {
      closed: isClosedCurve(curve),
      length: curveLength(curve),
      bounds: curveBounds(curve),
      parameters,
      points,
      chords: chordsBetween(parameters, points),
    };
    known.set(curve, sampled);
  }
  return sampled;
}

/** Dense enough that between two samples a curve bends only one way. */
export function curveSampleParameters(curve: Curve2D): number[] {
  if (curve.kind === "line") return [0, 1];
  if (curve.kind === "bezier") return segmentParameters(curve);
  const turns = Math.abs(curve.sweep) / FULL_TURN;
  const intervals = curve.kind === "arc" ? Math.max(4, Math.ceil(turns * 64)) : Math.max(8, Math.ceil(turns * 96));
  return Array.from({ length: intervals + 1 }, (_, k) => k / intervals);
}

function segmentParameters({ segs }: BezierCurve): number[] {
  const parameters = segs.flatMap((segment, i) => {
    const intervals = segment.length === 2 ? 1 : 16;
    return Array.from({ length: intervals }, (_, k) => (i + k / intervals) / segs.length);
  });
  return [...parameters, 1];
}

function chordsBetween(parameters: readonly number[], points: readonly Vec2[]): Chord[] {
  const chords: Chord[] = [];
  for (let i = 1; i < points.length; i++) {
    const [from, to, t0, t1] = [points[i - 1], points[i], parameters[i - 1], parameters[i]];
    if (!from || !to || t0 === undefined || t1 === undefined) continue;
    chords.push({ from, along: sub2(to, from), box: curveBounds({ kind: "line", a: from, b: to }), t0, t1 });
  }
  return chords;
}
