import { add2, scale2 } from "#foundation/basics/math/vec2.ts";

import { canStretch, type Drawing } from "../../drawing/drawing.ts";
import { reaches, type DrawnArc } from "../../drawing/drawn-arcs.ts";
import type { Layout } from "../../drawing/layout.ts";
import { nearestSide, seenSides, type SeenSides } from "../../drawing/nearest-side.ts";
import { SIDES } from "../../drawing/outline.ts";
import type { Segment } from "../../drawing/segments.ts";
import { leastTrait } from "../../least-change/prices.ts";
import type { Trait } from "../../least-change/trait.ts";
import { LENGTHS, ROOM } from "../../least-change/weights.ts";
import type { EndsOnDiscs } from "../arcs/ends-on-discs.ts";
import { sumTraits } from "../trait-kinds.ts";

import { MOST_SIDES } from "./walls.ts";

/** Radians: where an arc reaches farthest this close to its end, the side that goes on from there sees the same gap. */
const NEAR_END = 0.2;
/** The share that stays of what is beyond an arc. */
const LEFT_BEYOND = 0.7;

/** Thicknesses and openings of an outline: straight on from the end of a side, or from an arc, to the next side. */
export function gapTraits(drawing: Drawing, layout: Layout, discEnds: EndsOnDiscs): readonly Trait[] {
  if (layout.segments.length > MOST_SIDES) return [];
  return layout.outlines.flatMap(({ shape }) => {
    const own = seenSides(layout, (other) => other === shape);
    const sides = own.segments.filter((side) => canStretch(side, drawing));
    const arcs = own.arcs.filter(({ isCircle }) => !isCircle);
    // Behind an arc that runs on smoothly at both ends, as a rounded corner does, there is a wall as behind a side.
    const seen = { segments: own.segments, arcs: arcs.filter(({ ends }) => ends.every(drawing.isSmoothAt)) };
    return [
      sides.flatMap((side) => keepBeyondEnds(drawing, side, seen, discEnds)),
      arcs.flatMap((arc) => keepBeyondArc(drawing, arc, seen)),
    ].flat();
  });
}

/** From the inner corner of an L, straight on to its outer side: so thick is the leg there. */
function keepBeyondEnds(
  { geometry, at }: Drawing,
  { a, b, wayX, wayY }: Segment,
  seen: SeenSides,
  { discAt }: EndsOnDiscs,
): readonly Trait[] {
  const ends = [
    { point: a, ahead: [-wayX, -wayY] },
    { point: b, ahead: [wayX, wayY] },
  ] as const;
  return ends.flatMap(({ point, ahead }) => {
    const next = nearestSide(seen, at, { point, out: [0, 0], place: geometry.position(point) }, ahead);
    return next ? sumTraits("gap", discAt(point) ? LENGTHS.opening : LENGTHS.gap, next.terms, at) : [];
  });
}

/** The floor below a round notch: from where the arc reaches farthest. */
function keepBeyondArc({ geometry, at }: Drawing, arc: DrawnArc, seen: SeenSides): readonly Trait[] {
  const { center, radius, start, sweep } = arc;
  const middle = { start: start + NEAR_END, sweep: sweep - 2 * NEAR_END };
  return SIDES.filter((out) => reaches(middle, out)).flatMap((out) => {
    const place = add2(geometry.position(center), scale2(out, at(radius)));
    const next = nearestSide(seen, at, { point: center, radius, out, place }, out);
    return next ? [leastTrait(ROOM.beyondArc, LEFT_BEYOND, next, at)] : [];
  });
}
