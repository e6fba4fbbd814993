import { add2, scale2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import type { LineCurve } from "#foundation/geometry/curves/curve.ts";
import { intersectCurves } from "#foundation/geometry/curves/intersect-curves.ts";

import type { Drawing } from "./drawing.ts";
import type { Layout } from "./layout.ts";
import { SAME_PLACE, WAYS, type Axis } from "./outline.ts";

/** Where the material lies from a level or upright side: above it or to its right, or else below it or to its left. */
type Facing = "above" | "below";

/** By the places of corners, for the upright side that ends there and for the level one. */
export interface Facings {
  readonly x: ReadonlyMap<string, Facing>;
  readonly y: ReadonlyMap<string, Facing>;
}

/** How far along a side it is looked from: straight on from the middle there often is a corner. */
const BESIDE_MIDDLE = 0.47;

export const facingsOf = (drawing: Drawing, layout: Layout): Facings => ({
  x: facingsAlong(0, drawing, layout),
  y: facingsAlong(1, drawing, layout),
});

function facingsAlong(axis: Axis, { placeOf, size }: Drawing, { outlines, segments }: Layout): Facings["x"] {
  const ahead = WAYS[axis][1];
  const curves = new Map(outlines.map((outline) => [outline.shape, outline.curves]));
  return new Map(
    segments.flatMap(({ a, b, shape, x, y, wayX, wayY, length }) => {
      const way = scale2([wayX, wayY], length);
      if (Math.abs(way[axis]) > SAME_PLACE) return [];
      const beside = add2(add2([x, y], scale2(way, BESIDE_MIDDLE)), scale2(ahead, SAME_PLACE));
      const sight = { kind: "line", a: beside, b: add2(beside, scale2(ahead, 2 * size)) } as const;
      // From within the outline, its curves are met an odd number of times.
      let isWithin = false;
      for (const curve of curves.get(shape) ?? []) {
        // There are so many lines that the general way would take long.
        const times =
          curve.kind === "line" ? Number(isAhead(curve, beside, axis)) : intersectCurves(curve, sight, 0).length;
        if (times % 2 === 1) isWithin = !isWithin;
      }
      return [a, b].map((end) => [placeOf(end), isWithin ? "above" : "below"] as const);
    }),
  );
}

/** Whether a line is met from a place straight along an axis. */
function isAhead({ a, b }: LineCurve, place: Vec2, axis: Axis): boolean {
  const across = axis === 0 ? 1 : 0;
  const [from, to] = [a[across] - place[across], b[across] - place[across]];
  return from > 0 !== to > 0 && a[axis] + ((b[axis] - a[axis]) * from) / (from - to) > place[axis];
}
