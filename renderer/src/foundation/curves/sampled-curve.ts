import type { Vec2 } from "../math/vec2.ts";

import { curveBounds, curveLength } from "./curve-measures.ts";
import { curvePoint, FULL_TURN, isClosedCurve, type BezierCurve, type Box2, type Curve2D } from "./curve.ts";

/** What searching a curve numerically starts from. */
export interface SampledCurve {
  readonly closed: boolean;
  readonly length: number;
  readonly bounds: Box2;
  /** Increasing from 0 to 1. */
  readonly parameters: readonly number[];
  /** The curve at each of the parameters. */
  readonly points: readonly Vec2[];
}

const known = new WeakMap<Curve2D, SampledCurve>();

/** Taken once for each curve, since one curve is searched against many others and at every move of the pointer. */
export function sampledCurve(curve: Curve2D): SampledCurve {
  let sampled = known.get(curve);
  if (!sampled) {
    const parameters = curveSampleParameters(curve);
    sampled = {
      closed: isClosedCurve(curve),
      length: curveLength(curve),
      bounds: curveBounds(curve),
      parameters,
      points: parameters.map((t) => curvePoint(curve, t)),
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
