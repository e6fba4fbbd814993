import { add2, scale2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import { canStretch, type Drawing } from "../../drawing/drawing.ts";
import { reaches, type DrawnArc } from "../../drawing/drawn-arcs.ts";
import type { Layout } from "../../drawing/layout.ts";
import { nearestSide, type SeenSides } from "../../drawing/nearest-side.ts";
import { SIDES } from "../../drawing/outline.ts";
import type { Segment } from "../../drawing/segments.ts";
import { leastTrait, SHORT } from "../../least-change/prices.ts";
import { limitsIn, type Trait } from "../../least-change/trait.ts";
import { LENGTHS, ROOM } from "../../least-change/weights.ts";
import type { EndsOnDiscs } from "../arcs/ends-on-discs.ts";
import { stretchTraits, sumTraits } from "../trait-kinds.ts";

import { MOST_SIDES } from "./walls.ts";

/** Radians: where an arc reaches farthest this close to its end, the side that goes on from there sees the same gap. */
const NEAR_END = 0.2;

/** Thicknesses and openings of an outline: straight on from the end of a side, or from an arc, to the next side. */
export function gapTraits(drawing: Drawing, layout: Layout, discEnds: EndsOnDiscs): readonly Trait[] {
  const { outlines, segments, solidArcs } = layout;
  if (segments.length > MOST_SIDES) return [];
  const sidesOf = groupBy(segments, ({ shape }) => shape);
  const arcsOf = groupBy(
    solidArcs.filter(({ isCircle }) => !isCircle),
    ({ shape }) => shape,
  );
  const gaps = outlines.flatMap(({ shape }) => {
    const [sides, arcs] = [sidesOf.get(shape) ?? [], arcsOf.get(shape) ?? []];
    // Behind an arc that runs on smoothly at both ends, as a rounded corner does, there is a wall as behind a side.
    const seen = { segments: sides, arcs: arcs.filter(({ ends }) => ends.every(drawing.isSmoothAt)) };
    return [
      sides.flatMap((side) => (canStretch(side, drawing) ? keepBeyondEnds(drawing, side, seen, discEnds) : [])),
      arcs.flatMap((arc) => keepBeyondArc(drawing, arc, seen)),
    ].flat();
  });
  return [...gaps, ...keepOnSides(drawing, segments)];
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
  return SIDES.filter((out) => reaches(middle, out)).flatMap((out: Vec2) => {
    const place = add2(geometry.position(center), scale2(out, at(radius)));
    const next = nearestSide(seen, at, { point: center, radius, out, place }, out);
    if (!next) return [];
    // A thin floor may get thicker but hardly thinner; of a thick one, only some must be left.
    const isThin = next.distance < at(radius);
    return [leastTrait(ROOM.beyondArc, isThin ? 1 : SHORT, next, at)];
  });
}

/** What ends on a side, as a rib does on a plate, may come nearer to the ends of that, but doesn't go past them. */
const keepOnSides = ({ sketch, geometry, at }: Drawing, segments: readonly Segment[]): readonly Trait[] =>
  sketch.constraints.flatMap(({ kind, refs: [id = "", curve = ""] }) => {
    const point = geometry.point(id);
    const side = kind === "pointOnObject" ? segments.find((each) => each.id === curve) : undefined;
    if (!point || !side) return [];
    return [side.a, side.b].flatMap((end) => limitsIn(stretchTraits("gap", LENGTHS.gap, { a: point, b: end }, at)));
  });
