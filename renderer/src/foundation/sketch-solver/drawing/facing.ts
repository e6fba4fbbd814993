import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import type { SolverPoint } from "../problem/unknowns.ts";

import type { Drawing } from "./drawing.ts";
import type { Layout } from "./layout.ts";
import { SAME_PLACE } from "./outline.ts";
import { reaches } from "./round-sides.ts";

/** Where the material lies from a level or upright side: above it or to its right, or else below it or to its left. */
type Facing = "above" | "below";

/** Of the way along a side: straight on from its middle there often is a corner. */
const OFF_MIDDLE = 0.47;

/** By the places of corners, for the upright side that ends there and for the level one. */
export interface Facings {
  readonly x: ReadonlyMap<string, Facing>;
  readonly y: ReadonlyMap<string, Facing>;
}

export const facingsOf = (drawing: Drawing, layout: Layout): Facings => ({
  x: facingsAlong("x", drawing, layout),
  y: facingsAlong("y", drawing, layout),
});

/** Tells by the places of corners which way the level or the upright side faces that ends there. */
function facingsAlong(
  axis: "x" | "y",
  { at, placeOf }: Drawing,
  { straight, round }: Pick<Layout, "straight" | "round">,
): ReadonlyMap<string, Facing> {
  const across = axis === "x" ? "y" : "x";
  const endOf = (point: SolverPoint) => ({ aside: at(point[across]), height: at(point[axis]) });
  const sides = straight.map(({ a, b, shape }) => ({ a, b, shape, from: endOf(a), to: endOf(b) }));
  const lines = groupBy(sides, ({ shape }) => shape);
  const arcs = groupBy(round, ({ shape }) => shape);
  const facings = new Map<string, Facing>();
  for (const { a, b, shape, from, to } of sides) {
    if (Math.abs(to.height - from.height) > SAME_PLACE) continue;
    const aside = from.aside + OFF_MIDDLE * (to.aside - from.aside);
    // Within the outline, an odd number of its sides lies ahead.
    let facing: Facing = "below";
    const pass = (height: number): void => {
      if (height > from.height + SAME_PLACE) facing = facing === "above" ? "below" : "above";
    };
    for (const { from: start, to: end } of lines.get(shape) ?? []) {
      if (start.aside > aside !== end.aside > aside)
        pass(start.height + ((end.height - start.height) * (aside - start.aside)) / (end.aside - start.aside));
    }
    for (const arc of arcs.get(shape) ?? []) {
      const center = endOf(arc.center);
      const off = aside - center.aside;
      const half = Math.sqrt(at(arc.radius) ** 2 - off ** 2);
      for (const way of half > 0 ? [half, -half] : [])
        if (reaches(arc, axis === "x" ? [way, off] : [off, way])) pass(center.height + way);
    }
    for (const end of [a, b]) facings.set(placeOf(end), facing);
  }
  return facings;
}
