import type { Box2 } from "#foundation/basics/math/vec2.ts";
import { curveBounds, curveLength } from "#foundation/geometry/curves/curve-measures.ts";
import { INTERSECTION_TOLERANCE, isClosedCurve, type Curve2D } from "#foundation/geometry/curves/curve.ts";

import type { SketchCurve } from "../../sketch/entity-curves.ts";

/** A sketch curve that may bound regions, measured once. */
export interface BoundaryCurve {
  readonly id: string;
  readonly curve: Curve2D;
  readonly bounds: Box2;
  readonly length: number;
  readonly closed: boolean;
}

export interface Boundaries {
  readonly curves: readonly BoundaryCurve[];
  /** The largest coordinate, at least 1: what counts as touching or as a region grows with it. */
  readonly extent: number;
  readonly tolerance: number;
}

/** Leaves out curves without length, and any with an endless coordinate, which would spoil the tolerance for the rest. */
export function measureBoundaries(sketchCurves: readonly Pick<SketchCurve, "id" | "curve">[]): Boundaries {
  const finite = sketchCurves
    .map(({ id, curve }) => ({ id, curve, bounds: curveBounds(curve) }))
    .filter(({ bounds }) => bounds.every(Number.isFinite));
  const extent = finite.reduce((most, { bounds }) => Math.max(most, ...bounds.map(Math.abs)), 1);
  const tolerance = INTERSECTION_TOLERANCE * extent;
  const curves = finite
    .map(({ id, curve, bounds }) => ({ id, curve, bounds, length: curveLength(curve), closed: isClosedCurve(curve) }))
    .filter(({ length }) => length >= tolerance);
  return { curves, extent, tolerance };
}
