import { add2, scale2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import type { Drawing } from "../../drawing/drawing.ts";
import { reaches, type DrawnArc } from "../../drawing/drawn-arcs.ts";
import type { Layout, Segment } from "../../drawing/layout.ts";
import { nearestSide, type Sight } from "../../drawing/nearest-side.ts";
import { SIDES, type Spot } from "../../drawing/outline.ts";
import { leastTrait, SHORT } from "../../least-change/prices.ts";
import { limitsIn, type Trait } from "../../least-change/trait.ts";
import { LENGTHS, ROOM } from "../../least-change/weights.ts";
import type { SolverPoint } from "../../problem/unknowns.ts";
import type { EndsOnDiscs } from "../arcs/ends-on-discs.ts";
import { stretchTraits, sumTraits } from "../trait-kinds.ts";

import { MOST_SIDES } from "./wall.ts";

/** Up to that share of an arc's width, what is beyond it is a floor: it may get thicker but hardly thinner. */
const FLOOR = 0.6;
/** Radians: from this close to its end, an arc is looked at there. */
const NEAR_END = 0.2;

/** Thicknesses and openings of an outline: straight on from the end of a side, or from an arc, to the next side. */
export function gapTraits(
  drawing: Drawing,
  { segments, solidArcs }: Layout,
  { discAt }: EndsOnDiscs,
): readonly Trait[] {
  const { geometry, at, isSmoothAt } = drawing;
  if (segments.length > MOST_SIDES) return [];
  const sides = groupBy(segments, ({ shape }) => shape);
  const arcs = solidArcs.filter(({ isCircle }) => !isCircle);
  // Behind an arc that runs on smoothly at both ends, as a rounded corner does, there is a wall as behind a side.
  const corners = groupBy(
    arcs.filter(({ ends }) => ends.every(isSmoothAt)),
    ({ shape }) => shape,
  );
  return [
    ...segments.flatMap((side) => {
      const way: Vec2 = [side.wayX, side.wayY];
      return [...keepBeyondEnd(side, side.b, way), ...keepBeyondEnd(side, side.a, scale2(way, -1))];
    }),
    ...arcs.flatMap(keepBeyondArc),
    ...keepOnSides(drawing, segments),
  ];

  function nextSide({ shape }: Segment | DrawnArc, from: Spot, ahead: Vec2): Sight | undefined {
    const seen = { segments: sides.get(shape) ?? [], arcs: corners.get(shape) ?? [] };
    return nearestSide(seen, at, from, ahead);
  }

  function keepBeyondEnd(side: Segment, end: SolverPoint, ahead: Vec2): readonly Trait[] {
    const next = nextSide(side, { point: end, out: [0, 0], place: geometry.position(end) }, ahead);
    return next ? sumTraits("gap", discAt(end) ? LENGTHS.opening : LENGTHS.gap, next.terms, at) : [];
  }

  /** From where it reaches farthest. */
  function keepBeyondArc(arc: DrawnArc): readonly Trait[] {
    const { center, radius, start, sweep } = arc;
    const width = 2 * at(radius) * Math.sin(Math.min(sweep, Math.PI) / 2);
    const middle = { start: start + NEAR_END, sweep: sweep - 2 * NEAR_END };
    return SIDES.filter((out) => reaches(middle, out)).flatMap((out) => {
      const place = add2(geometry.position(center), scale2(out, at(radius)));
      const next = nextSide(arc, { point: center, radius, out, place }, out);
      if (!next) return [];
      const share = next.distance > FLOOR * width ? SHORT : 1;
      return [leastTrait(ROOM.beyondArc, share, next, at)];
    });
  }
}

/** What ends on a side, as a rib does, doesn't go past the ends of that. */
const keepOnSides = ({ sketch, geometry, at }: Drawing, sides: readonly Segment[]): readonly Trait[] =>
  sketch.constraints.flatMap(({ kind, refs: [id = "", curve = ""] }) => {
    const point = geometry.point(id);
    const side = kind === "pointOnObject" ? sides.find((each) => each.id === curve) : undefined;
    if (!point || !side) return [];
    // It may come nearer to them, but some of the way stays.
    return [side.a, side.b].flatMap((end) => limitsIn(stretchTraits("gap", LENGTHS.gap, { a: point, b: end }, at)));
  });
