import { pointOf, type EntityMap, type Sketch } from "#foundation/model/sketch/sketch.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";

import type { DragStart } from "./drag-start.ts";
import { levelsOf } from "./levels.ts";
import { SAME_LEVEL } from "./outlines.ts";

/**
 * Whether sides of a dragged outline that lie in one line would leave it, though none goes where the pull does: the tops on
 * both sides of a groove stay level when its tip is pulled.
 */
export function breaksLevels({ sketch, pointIds, pulled }: DragStart, after: Sketch): boolean {
  const [from, to] = [sketchIndex(sketch).entities, sketchIndex(after).entities];
  return pulled.some(({ drawn }) => {
    const lines = drawn.flatMap((entity) => (entity.kind === "line" && !entity.construction ? [entity] : []));
    return ([0, 1] as const).some((axis) => {
      const placeIn = (places: EntityMap, id: string): number => pointOf(places, id)?.[axis] ?? 0;
      const wayOf = (id: string): number => placeIn(to, id) - placeIn(from, id);
      const pulls = pointIds.map(wayOf).filter((way) => Math.abs(way) > SAME_LEVEL);
      const sides = lines.filter(
        ({ a, b }) =>
          Math.abs(placeIn(from, a) - placeIn(from, b)) < SAME_LEVEL &&
          !pulls.some((way) => Math.abs(wayOf(a) - way) < SAME_LEVEL),
      );
      return levelsOf(sides, ({ a }) => placeIn(from, a), SAME_LEVEL).some((level) => {
        const ways = level.map(({ a }) => wayOf(a));
        return Math.max(...ways) - Math.min(...ways) > SAME_LEVEL;
      });
    });
  });
}
