import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { curvePoint, isClosedCurve } from "#foundation/geometry/curves/curve.ts";
import { intersectCurves } from "#foundation/geometry/curves/intersect-curves.ts";
import type { SketchCurve } from "#foundation/model/sketch/entity-curves.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";

import type { Cut } from "../point-at-cut.ts";
import { sketchIndex } from "../sketch-index.ts";

/** A cut at its place along the curve. */
export interface Crossing extends Cut {
  readonly t: number;
}

interface Place {
  readonly t: number;
  readonly point: Vec2;
}

/** Where a curve can be cut, in order: each place once, and none where it ends anyway. Texts cut nothing. */
export function crossingsAlong(sketch: Sketch, { id, curve }: SketchCurve): readonly Crossing[] {
  const crossings = sketchIndex(sketch)
    .curves()
    .flatMap((other): readonly Crossing[] => {
      if (other.entity.kind === "text" || other.id === id) return [];
      return intersectCurves(curve, other.curve).map(({ t1, point }) => ({ t: t1, point, by: other.id }));
    })
    .toSorted((one, other) => one.t - other.t);
  const isClosed = isClosedCurve(curve);
  const ends: readonly Place[] = isClosed ? [] : [0, 1].map((t) => ({ t, point: curvePoint(curve, t) }));
  return crossings.filter((crossing, i) => {
    const previous = crossings.at(i - 1);
    const isRepeated = previous && previous !== crossing && (i > 0 || isClosed) && isSamePlace(previous, crossing);
    return !isRepeated && !ends.some((end) => isSamePlace(end, crossing));
  });
}

/** A curve may pass one point twice: only places that lie together along it are the same. */
function isSamePlace(one: Place, other: Place): boolean {
  const apart = Math.abs(one.t - other.t);
  return Math.min(apart, 1 - apart) < 1e-3 && dist2(one.point, other.point) < 1e-6;
}
