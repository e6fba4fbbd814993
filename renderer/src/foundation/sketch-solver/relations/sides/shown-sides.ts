import { groupBy } from "#foundation/basics/values/lists-by-key.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";

import { AXES } from "../../drawing/axes.ts";
import type { Drawing } from "../../drawing/drawing.ts";
import { SAME_PLACE } from "../../drawing/outline.ts";
import type { Trait } from "../../least-change/trait.ts";
import { LENGTHS, SHARES, TURNS } from "../../least-change/weights.ts";
import type { Unknown } from "../../problem/unknowns.ts";
import { extentTraits, stretchTraits, turnTraits } from "../trait-kinds.ts";

/**
 * Earlier changes have left sides and outlines with other sizes than they were drawn with. Where both ways cost about as
 * much, they stay as the user sees them rather than jump.
 */
export function shownSideTraits({ geometry, lines, points }: Drawing, shown: Sketch): readonly Trait[] {
  const places = new Map<Unknown, number>();
  for (const entity of shown.entities) {
    const point = entity.kind === "point" ? geometry.point(entity.id) : undefined;
    if (entity.kind === "point" && point) places.set(point.x, entity.x).set(point.y, entity.y);
  }
  const at = (unknown: Unknown): number => places.get(unknown) ?? geometry.unknowns.valueOf(unknown);
  const sides = lines.flatMap((line) => [
    ...turnTraits(TURNS.side * SHARES.shown, line.rest, at),
    ...stretchTraits("line", LENGTHS.side * SHARES.shown, line, at),
  ]);
  const extents = [...groupBy(points, ({ shape }) => shape).values()].flatMap((own) =>
    AXES.flatMap((axis) => {
      const inOrder = own.map(({ point }) => point[axis]).toSorted((one, other) => at(one) - at(other));
      const [low = 0, high = 0] = [inOrder[0], inOrder.at(-1)];
      return at(high) - at(low) < SAME_PLACE ? [] : extentTraits(LENGTHS.outline * SHARES.shown, [low, high], at);
    }),
  );
  return [...sides, ...extents].filter(({ kind }) => kind !== "least length");
}
