import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { pointOf, type Sketch } from "#foundation/model/sketch/sketch.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";

import { highOf, isWithin, lowOf, type Axis, type Box } from "../drawing/places.ts";
import { SAME_VALUE } from "../solving/equal-unknowns.ts";

import type { DragStart } from "./drag-start.ts";
import { endsGone, SAME_LEVEL, type DrawnBox } from "./outlines.ts";

/** How far from the centre of a round end, as a share of its radius, a hole may be that was drawn into it. */
const ASIDE = 0.1;

/**
 * Whether the outline of dragged points would go along with these from end to end, past what holds it: a piece of itself, or
 * a hole that sits in its middle or in a round end.
 */
export function leavesItsHold({ sketch, pointIds, outlines, pulled }: DragStart, after: Sketch): boolean {
  const [from, to] = [sketchIndex(sketch).entities, sketchIndex(after).entities];
  const placeOf = (id: string, axis: Axis): number => pointOf(from, id)?.[axis] ?? 0;
  const isGoing = (axis: Axis, way: number) => (id: string) =>
    Math.abs((pointOf(to, id)?.[axis] ?? 0) - placeOf(id, axis) - way) < SAME_VALUE;
  const spotOf = (id: string): Vec2 => [placeOf(id, 0), placeOf(id, 1)];
  const isInRoundEnd = ({ drawn }: DrawnBox, [left, low, right, high]: Box): boolean =>
    drawn.some((entity) => {
      if (entity.kind !== "arc") return false;
      const middle = spotOf(entity.center);
      const radius = dist2(middle, spotOf(entity.start));
      return dist2(middle, [(left + right) / 2, (low + high) / 2]) < ASIDE * radius;
    });

  const whole = endsGone(pulled, after).filter(
    ({ axis, low, high }) =>
      Math.abs(high - low) < SAME_VALUE && Math.abs(low) > SAME_VALUE && pointIds.every(isGoing(axis, low)),
  );
  return whole.some(({ outline, axis }) => {
    const stays = isGoing(axis, 0);
    if ([...outline.shape].some(stays)) return true;
    const { box } = outline;
    const contents = outlines.filter((each) => !pulled.includes(each) && isWithin(box, each.box));
    const left = contents.filter((each) => [...each.shape].some(stays));
    return left.some((each) => Math.abs(aside(box, each.box, axis)) < SAME_LEVEL || isInRoundEnd(outline, each.box));
  });
}

const aside = (outer: Box, inner: Box, axis: Axis): number =>
  (lowOf(inner, axis) - lowOf(outer, axis) + highOf(inner, axis) - highOf(outer, axis)) / 2;
