import type { Sketch } from "#foundation/model/sketch/sketch.ts";

import type { Drawing } from "../../drawing/drawing.ts";
import type { Trait } from "../../least-change/trait.ts";
import { LENGTHS, SHARES, TURNS } from "../../least-change/weights.ts";
import type { Unknown } from "../../problem/unknowns.ts";
import { stretchTraits, turnTraits } from "../trait-kinds.ts";

/**
 * Earlier changes have left sides with other lengths than they were drawn with. Where both ways cost about as much, they
 * stay as the user sees them rather than jump.
 */
export function shownSideTraits({ geometry, lines }: Drawing, shown: Sketch): readonly Trait[] {
  const places = new Map<Unknown, number>();
  for (const entity of shown.entities) {
    const point = entity.kind === "point" ? geometry.point(entity.id) : undefined;
    if (entity.kind === "point" && point) places.set(point.x, entity.x).set(point.y, entity.y);
  }
  const at = (unknown: Unknown): number => places.get(unknown) ?? geometry.unknowns.valueOf(unknown);
  return lines.flatMap((line) => [
    ...turnTraits(TURNS.side * SHARES.shown, line.rest, at),
    ...stretchTraits("line", LENGTHS.side * SHARES.shown, line, at),
  ]);
}
