import { length2, normalize2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import type { Drawing, DrawnLine, Shape } from "../../drawing/drawing.ts";
import type { Layout } from "../../drawing/layout.ts";
import { nearestSide } from "../../drawing/nearest-side.ts";
import { SAME_PLACE } from "../../drawing/outline.ts";
import type { RoundSide } from "../../drawing/round-sides.ts";
import { MOST_LINES, withSpan } from "../../drawing/side-by-side.ts";
import { limitsIn, type Trait } from "../../least-change/trait.ts";
import { LENGTHS } from "../../least-change/weights.ts";
import type { SolverPoint } from "../../problem/unknowns.ts";
import type { EndsOnDiscs } from "../arcs/ends-on-discs.ts";
import { ALMOST_HALF } from "../arcs/round-sides.ts";
import { distanceTraits, sumTraits } from "../trait-kinds.ts";

/**
 * Thicknesses and openings of a shape: how far it is from the end of a line, straight on, to the next one.
 */
export function gapTraits(drawing: Drawing, layout: Layout, { discAt }: EndsOnDiscs): readonly Trait[] {
  const { geometry, at, lines } = drawing;
  const drawn = lines.filter(({ isHelper }) => !isHelper).map((line) => withSpan(line, at));
  if (drawn.length > MOST_LINES) return [];
  const sides = groupBy(drawn, ({ shape }) => shape);
  const corners = groupBy(roundCorners(drawing, layout), ({ shape }) => shape);
  return [
    ...drawn.flatMap((side) => {
      const { shape, a, b } = side;
      const way = normalize2(sub2(geometry.position(b), geometry.position(a)));
      return keepGap(b, way, shape).concat(keepGap(a, scale2(way, -1), shape));
    }),
    ...keepOnSides(drawing, drawn),
  ];

  function keepGap(from: SolverPoint, ahead: Vec2, shape: Shape): readonly Trait[] {
    const spot = { point: from, out: [0, 0], place: geometry.position(from) } as const;
    const seen = { straight: sides.get(shape) ?? [], round: corners.get(shape) ?? [] };
    const sight = nearestSide(seen, at, spot, ahead);
    if (!sight) return [];
    return sumTraits("gap", discAt(from) ? LENGTHS.opening : LENGTHS.gap, sight.terms, sight.distance);
  }
}

/** Arcs that run on smoothly at both ends, as a rounded corner does: behind one there is a wall as behind a side. */
const roundCorners = ({ isSmoothAt }: Drawing, { round }: Layout): readonly RoundSide[] =>
  round.filter(({ sweep, ends }) => sweep < ALMOST_HALF && ends.every(isSmoothAt));

/** What ends on a side, as a rib does, doesn't go past the ends of that. */
const keepOnSides = ({ sketch, geometry }: Drawing, sides: readonly DrawnLine[]): readonly Trait[] =>
  sketch.constraints.flatMap(({ kind, refs: [id = "", curve = ""] }) => {
    const point = geometry.point(id);
    const side = kind === "pointOnObject" ? sides.find((each) => each.id === curve) : undefined;
    if (!point || !side) return [];
    return [side.a, side.b].flatMap((end) => {
      const way = sub2(geometry.position(end), geometry.position(point));
      const distance = length2(way);
      return distance < SAME_PLACE
        ? []
        : limitsIn(distanceTraits("gap", LENGTHS.gap, point, end, normalize2(way), distance));
    });
  });
