import { add2, dot2, scale2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { intersectCurves } from "#foundation/geometry/curves/intersect-curves.ts";

import type { Drawing } from "./drawing.ts";
import type { Layout } from "./layout.ts";
import { SAME_PLACE } from "./outline.ts";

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
  x: facingsAlong([1, 0], drawing, layout),
  y: facingsAlong([0, 1], drawing, layout),
});

function facingsAlong(
  ahead: Vec2,
  { placeOf, size }: Drawing,
  { outlines, segments }: Layout,
): ReadonlyMap<string, Facing> {
  const curves = new Map(outlines.map((outline) => [outline.shape, outline.curves]));
  const across = ahead[0] === 0 ? 0 : 1;
  return new Map(
    segments.flatMap(({ a, b, shape, x, y, wayX, wayY, length }) => {
      const way = scale2([wayX, wayY], length);
      if (Math.abs(dot2(way, ahead)) > SAME_PLACE) return [];
      const beside = add2(add2([x, y], scale2(way, BESIDE_MIDDLE)), scale2(ahead, SAME_PLACE));
      const sight = { kind: "line", a: beside, b: add2(beside, scale2(ahead, 2 * size)) } as const;
      // From within the outline, its curves are met an odd number of times.
      const met = (curves.get(shape) ?? []).flatMap((curve) => {
        // Most lines lie beside the sight: to skip them first makes it many times as fast.
        const isBeside = curve.kind === "line" && curve.a[across] > beside[across] === curve.b[across] > beside[across];
        return isBeside ? [] : intersectCurves(curve, sight, 0);
      });
      const facing = met.length % 2 === 1 ? "above" : "below";
      return [a, b].map((end) => [placeOf(end), facing] as const);
    }),
  );
}
