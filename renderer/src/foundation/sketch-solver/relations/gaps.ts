import { dist2, scale2 } from "#foundation/basics/math/vec2.ts";

import type { Drawing, DrawnArc, DrawnLine, Sides } from "../drawing/drawing.ts";
import { farthestWays } from "../drawing/drawn-sides.ts";
import { cornerSpot, rimSpot } from "../drawing/measures.ts";
import { lookAhead, sidesOf } from "../drawing/sight.ts";
import { keepLength, keepSome } from "../least-change/prices.ts";
import type { Trait } from "../least-change/trait.ts";
import { LENGTHS, ROOM } from "../least-change/weights.ts";

/** The share that stays of what is beyond an arc. */
const LEFT_BEYOND = 0.7;

/** Thicknesses and openings of a shape: straight on from the end of a side, or from an arc, to the next side. */
export const gapTraits = (drawing: Drawing): readonly Trait[] =>
  drawing.outlines.flatMap(({ shape }) => {
    const own = sidesOf(drawing, (other) => other === shape);
    return [
      ...own.lines.filter(drawing.canStretch).flatMap((line) => beyondSide(line, own, drawing)),
      ...own.arcs.filter(({ isCircle }) => !isCircle).flatMap((arc) => beyondArc(arc, own, drawing)),
    ];
  });

/** From the inner corner of an L to its outer side: so thick is the leg there. */
const beyondSide = ({ a, b, way }: DrawnLine, { lines }: Sides, { geometry, discAt, at }: Drawing): readonly Trait[] =>
  [a, b].flatMap((end) => {
    const ahead = scale2(way, end === a ? -1 : 1);
    const next = lookAhead({ lines, arcs: [] }, cornerSpot(end, geometry.position(end)), ahead, at);
    if (!next) return [];
    const isAslant = "way" in next.side && !next.side.isLevelOrUpright;
    const weight = discAt(end) ? LENGTHS.opening : isAslant ? LENGTHS.gapAslant : LENGTHS.gap;
    return keepLength("form", weight, next.distance);
  });

/** The floor below a round notch, and the rim of a dial around a curved slot. */
const beyondArc = (arc: DrawnArc, { lines, arcs }: Sides, { geometry, at, near }: Drawing): readonly Trait[] =>
  farthestWays(arc.curve).flatMap((out) => {
    const spot = rimSpot(arc, out, at);
    // From the end of an arc, the side that goes on there sees the same gap.
    const isEnd = arc.ends.some((end) => dist2(geometry.position(end), spot.place) < near);
    const seen = { lines: isEnd ? [] : lines, arcs: arcs.filter(({ isCircle }) => isCircle) };
    const next = lookAhead(seen, spot, out, at);
    return next ? [keepSome(ROOM.beyondArc, LEFT_BEYOND, next.distance)] : [];
  });
