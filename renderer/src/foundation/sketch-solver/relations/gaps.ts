import { dist2, scale2 } from "#foundation/basics/math/vec2.ts";

import type { Drawing } from "../drawing/drawing.ts";
import { reaches } from "../drawing/drawn-arcs.ts";
import { SIDES } from "../drawing/places.ts";
import { lookAhead, sidesOf } from "../drawing/sight.ts";
import { cornerSpot, rimSpot } from "../drawing/spot.ts";
import { keepLength, keepSome } from "../least-change/prices.ts";
import type { Trait } from "../least-change/trait.ts";
import { LENGTHS, ROOM } from "../least-change/weights.ts";

/** The share that stays of what is beyond an arc. */
const LEFT_BEYOND = 0.7;

/** Thicknesses and openings of a shape: straight on from the end of a side, or from an arc, to the next side. */
export const gapTraits = (drawing: Drawing): readonly Trait[] =>
  drawing.outlines.flatMap(({ shape }) => {
    const { geometry, discs, at, near } = drawing;
    const { lines, arcs } = sidesOf(drawing, (other) => other === shape);
    // From the inner corner of an L to its outer side: so thick is the leg there.
    const beyondSides = lines.filter(drawing.canStretch).flatMap(({ a, b, way }) =>
      [a, b].flatMap((point) => {
        const ahead = scale2(way, point === a ? -1 : 1);
        const next = lookAhead({ lines, arcs: [] }, cornerSpot(point, geometry.position(point)), ahead, at);
        return next ? keepLength("form", discs.at(point) ? LENGTHS.opening : LENGTHS.gap, next.distance) : [];
      }),
    );
    // The floor below a round notch, and the rim of a dial around a curved slot.
    const rims = arcs.filter(({ isCircle }) => isCircle);
    const beyondArcs = arcs.flatMap((arc) => {
      if (arc.isCircle) return [];
      return SIDES.filter((out) => reaches(arc, out)).flatMap((out) => {
        const spot = rimSpot(arc, out, at);
        // From the end of an arc, the side that goes on there sees the same gap.
        const isEnd = arc.ends.some((end) => dist2(geometry.position(end), spot.place) < near);
        const next = lookAhead({ lines: isEnd ? [] : lines, arcs: rims }, spot, out, at);
        return next ? [keepSome(ROOM.beyondArc, LEFT_BEYOND, next.distance)] : [];
      });
    });
    return [...beyondSides, ...beyondArcs];
  });
