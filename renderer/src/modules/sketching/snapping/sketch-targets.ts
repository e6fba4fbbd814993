import type { Box2, Vec2 } from "#foundation/basics/math/vec2.ts";
import { boxesOverlap } from "#foundation/geometry/curves/boxes-overlap.ts";
import { closestPointOnCurve, type ClosestPoint } from "#foundation/geometry/curves/closest-point.ts";
import { curveBounds } from "#foundation/geometry/curves/curve-measures.ts";
import type { Curve2D } from "#foundation/geometry/curves/curve.ts";
import type { SketchCurve } from "#foundation/model/sketch/entity-curves.ts";
import { ORIGIN_POINT_ID, type Sketch } from "#foundation/model/sketch/sketch.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";

import { nearestWithin } from "./nearest.ts";

export interface PointTarget {
  readonly id: string;
  readonly pos: Vec2;
}

export const ORIGIN: PointTarget = { id: ORIGIN_POINT_ID, pos: [0, 0] };

interface SketchTargets {
  readonly points: readonly PointTarget[];
  readonly curves: readonly { readonly piece: SketchCurve; readonly box: Box2 }[];
}

const known = new WeakMap<Sketch["entities"], SketchTargets>();

/** Gathered once for a sketch, since every move of the pointer looks through them. */
function targetsOf(sketch: Sketch): SketchTargets {
  let targets = known.get(sketch.entities);
  if (!targets) {
    const pieces = sketchIndex(sketch).curves();
    // Where the corner of a hole pattern lies on the centre of a rounding, the corner is meant.
    const centres = new Set(sketch.entities.map((entity) => (entity.kind === "arc" ? entity.center : undefined)));
    const points = sketch.entities.filter((entity) => entity.kind === "point");
    targets = {
      points: [...points.filter(({ id }) => !centres.has(id)), ...points.filter(({ id }) => centres.has(id))].map(
        ({ id, x, y }) => ({ id, pos: [x, y] }),
      ),
      curves: pieces.map((piece) => ({ piece, box: curveBounds(piece.curve) })),
    };
    known.set(sketch.entities, targets);
  }
  return targets;
}

export const pointTargets = (sketch: Sketch): readonly PointTarget[] => targetsOf(sketch).points;

/** In stored order, the curves that may come within the margin of the box. */
export const curvesNearBox = (sketch: Sketch, box: Box2, margin: number): readonly SketchCurve[] =>
  targetsOf(sketch)
    .curves.filter((target) => boxesOverlap(target.box, box, margin))
    .map(({ piece }) => piece);

export const curvesNear = (sketch: Sketch, [x, y]: Vec2, radius: number): readonly SketchCurve[] =>
  curvesNearBox(sketch, [x, y, x, y], radius);

/**
 * The search along a whole outline starts from its samples, which on the straight strokes of letters are only the ends:
 * these strokes are looked at one by one as well.
 */
function nearestPlace(curve: Curve2D, pos: Vec2): ClosestPoint {
  const strokes = (curve.kind === "bezier" ? curve.segs : []).flatMap(([a, b, ...rest]) =>
    a && b && rest.length === 0 ? [{ kind: "line", a, b } as const] : [],
  );
  return strokes
    .map((stroke) => closestPointOnCurve(stroke, pos))
    .reduce((least, place) => (place.distance < least.distance ? place : least), closestPointOnCurve(curve, pos));
}

/** The curve that comes nearest within the radius, and where. */
export const nearestCurve = (
  curves: readonly SketchCurve[],
  pos: Vec2,
  radius: number,
): { readonly piece: SketchCurve; readonly point: Vec2 } | undefined =>
  nearestWithin(
    curves.map((piece) => ({ piece, ...nearestPlace(piece.curve, pos) })),
    radius,
    ({ distance }) => distance,
  );
