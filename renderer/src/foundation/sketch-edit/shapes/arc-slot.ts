/*
 * Builds a slot that bends around a center from one construction arc and four outline arcs, all
 * added through the composer. The two ends are first sorted so that the slot runs
 * counter-clockwise; the sides and caps then follow from that order alone. Tangent constraints
 * hold the caps to both sides.
 */
import { add2, dist2, normalize2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import { addComposerDimension, type SketchComposer } from "../composer.ts";
import type { PlacedPoint } from "../sketch-edit.ts";

import { pointToward } from "./pointer-offset.ts";

interface ArcSlotOptions {
  readonly construction?: boolean;
  /** The width as a dimension. */
  readonly width?: number | undefined;
}

type ArcSlotCurves = readonly [outer: string, endCap: string, inner: string, startCap: string];

/**
 * A slot along the circle about `center` through `start`, to the direction of `end`. Its curves are named as the slot
 * runs counter-clockwise, whichever way it is drawn.
 */
export function addArcSlotShape(
  composer: SketchComposer,
  center: PlacedPoint,
  start: PlacedPoint,
  end: Vec2,
  halfWidth: number,
  ccw: boolean,
  { construction = false, width }: ArcSlotOptions,
): ArcSlotCurves {
  const middle = composer.pointFor(center);
  const drawnFrom: Place = { id: composer.pointFor(start), pos: start.pos };
  // Only the direction of `end` counts: about [0, 0] from [10, 0], an `end` of [0, 7] gives [0,
  // 10].
  const endPos = pointToward(center.pos, end, dist2(center.pos, start.pos));
  const drawnTo: Place = { id: composer.addPoint(endPos), pos: endPos };
  const [first, last] = ccw ? [drawnFrom, drawnTo] : [drawnTo, drawnFrom];
  composer.addArc(middle, first.id, last.id, true);

  const beside = ({ pos }: Place, side: number): string =>
    composer.addPoint(add2(pos, scale2(normalize2(sub2(pos, center.pos)), side * halfWidth)));
  // For that example with a half width of 2, counter-clockwise, the outer side runs from [12, 0]
  // to [0, 12] and the inner from [8, 0] to [0, 8].
  const outerFirst = beside(first, 1);
  const outerLast = beside(last, 1);
  const innerFirst = beside(first, -1);
  const innerLast = beside(last, -1);
  const outer = composer.addArc(middle, outerFirst, outerLast, construction);
  const inner = composer.addArc(middle, innerFirst, innerLast, construction);
  // The end cap goes from outside to inside and the start cap from inside to outside; swapped,
  // they would bulge into the slot.
  const endCap = composer.addArc(last.id, outerLast, innerLast, construction);
  const startCap = composer.addArc(first.id, innerFirst, outerFirst, construction);
  for (const cap of [endCap, startCap]) {
    composer.constrain("tangent", [cap, outer]);
    composer.constrain("tangent", [cap, inner]);
  }
  // One cap is enough, as both touch the same two concentric sides. The value doesn't shape the
  // drawing, which follows `halfWidth`.
  if (width !== undefined) addComposerDimension(composer, "diameter", [startCap], width);
  return [outer, endCap, inner, startCap];
}

interface Place {
  readonly id: string;
  readonly pos: Vec2;
}
