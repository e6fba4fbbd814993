import { dist2 } from "#foundation/basics/math/vec2.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";
import { curvePoint, isClosedCurve, type Curve2D } from "#foundation/geometry/curves/curve.ts";

import { sketchCurves, type SketchCurve } from "../../../sketch/entity-curves.ts";
import type { Sketch } from "../../../sketch/sketch.ts";

import { directedCurves, linesAgainst, withFormerIds } from "./former-ids.ts";

const SAME_PLACE = 1e-3;

/**
 * Gives curves that were drawn right over deleted ones the ids of those, also where they bound nothing: paths, ribs and
 * axes are made of such.
 */
export function keepRetracedIds<Edited extends Sketch>(sketch: Edited, previous: Sketch): Edited {
  const gone = curvesMissingIn(sketch, previous);
  if (gone.length === 0) return sketch;
  const fresh = groupBy(curvesMissingIn(previous, sketch), cellOf);
  const directed = directedCurves(sketch);
  const isAgainst = linesAgainst(sketch, previous);
  const names = new Map<string, string>();
  for (const old of gone) {
    const to = old.entityId;
    const near = fresh.get(cellOf(old));
    const found = near?.find(({ entityId, curve }) => !names.has(entityId) && isRetraced(curve, old.curve));
    if (found && !(directed.has(found.entityId) && isAgainst(found.entityId, to))) names.set(found.entityId, to);
  }
  return withFormerIds(sketch, previous, names);
}

function curvesMissingIn(other: Sketch, sketch: Sketch): readonly SketchCurve[] {
  const known = new Set(other.entities.map(({ id }) => id));
  const entities = sketch.entities.filter(({ id, kind }) => kind === "point" || !known.has(id));
  return sketchCurves({ entities }, { includeConstruction: true, includeText: false });
}

/** Large drawings are searched by places. Their borders are where no middle of a drawn curve is likely to be. */
function cellOf({ curve }: SketchCurve): string {
  const [x, y] = curvePoint(curve, 0.5);
  return `${Math.round(10 * x + 0.2137)} ${Math.round(10 * y + 0.2137)}`;
}

const isRetraced = (curve: Curve2D, old: Curve2D): boolean =>
  curve.kind === old.kind &&
  !isClosedCurve(old) &&
  isNear(curve, 0.5, old, 0.5) &&
  ((isNear(curve, 0, old, 0) && isNear(curve, 1, old, 1)) || (isNear(curve, 0, old, 1) && isNear(curve, 1, old, 0)));

const isNear = (a: Curve2D, at: number, b: Curve2D, bAt: number): boolean =>
  dist2(curvePoint(a, at), curvePoint(b, bAt)) < SAME_PLACE;
