import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import type { Drawing } from "../../drawing/drawing.ts";
import { levelsOf } from "../../drawing/levels.ts";
import { SAME_PLACE } from "../../drawing/outline.ts";
import type { Shape } from "../../drawing/shape.ts";
import { stepBetween } from "../../drawing/terms.ts";
import type { Trait } from "../../least-change/trait.ts";
import { LENGTHS, PLACES } from "../../least-change/weights.ts";
import type { SolverLine, Unknown } from "../../problem/unknowns.ts";
import type { EndsOnDiscs } from "../arcs/ends-on-discs.ts";
import { placeTrait, sumTraits } from "../trait-kinds.ts";

/** The widths and heights of outlines, the axes that they stand on or about, and corners that are level with each other. */
export function widthAndLevelTraits(
  drawing: Drawing,
  { discAt }: EndsOnDiscs,
  sectionAxes: ReadonlyMap<Shape, SolverLine>,
): readonly Trait[] {
  const { at, lines, arcs, placeOf, isSmoothAt } = drawing;
  return [...groupBy(lines, ({ shape }) => shape)].flatMap(([shape, sides]) => {
    // All of a slanting outline may turn.
    if (!sides.some(({ isLevelOrUpright }) => isLevelOrUpright)) return [];
    const arcEnds = arcs.flatMap((arc) => (arc.shape === shape ? arc.ends : []));
    const endsByPlace = groupBy([...sides.flatMap(({ a, b }) => [a, b]), ...arcEnds], placeOf);
    const ends = [...endsByPlace.values()].flatMap(([point, other]) => (point ? { point, isJoined: !!other } : []));
    // How far a loose end reaches says nothing of the width.
    const joints = ends.filter(({ point, isJoined }) => isJoined && !discAt(point));
    // Sides go on to the corners that they had before these were rounded. Where a rounding ends depends on its radius.
    const corners = ends.filter(({ point, isJoined }) => isJoined || !isSmoothAt(point));
    const section = sectionAxes.get(shape);
    return drawing.axes.flatMap((axis) => {
      const jointPlaces = joints.map(({ point }) => point[axis]);
      const cornerPlaces = corners.map(({ point }) => point[axis]);
      // Half a section is measured from its axis.
      const isRadius = section && Math.abs(at(section.b[axis]) - at(section.a[axis])) < SAME_PLACE;
      return [isRadius ? [] : keepWidth(jointPlaces, drawing), keepLevels(cornerPlaces, drawing)].flat();
    });
  });
}

/** From the leftmost corner to the rightmost one, or from the lowest to the highest. */
function keepWidth(places: readonly Unknown[], { at, near }: Drawing): readonly Trait[] {
  const sorted = places.toSorted((one, other) => at(one) - at(other));
  const [low = 0, high = 0] = [sorted[0], sorted.at(-1)];
  return at(high) - at(low) > near ? sumTraits("extent", LENGTHS.outline, stepBetween(low, high), at) : [];
}

/** With each other, and with the origin. */
function keepLevels(places: readonly Unknown[], { at, near }: Drawing): readonly Trait[] {
  const levels = levelsOf(places, at, near);
  const [low = 0, high = 0] = [levels[0]?.[0], levels.at(-1)?.at(-1)];
  const width = Math.max(at(high) - at(low), near);
  return levels.flatMap((level) =>
    level.flatMap((place, i) => {
      const former = level[i - 1];
      return [
        former === undefined ? [] : placeTrait("alignment", PLACES.levelCorners, stepBetween(former, place), width, at),
        Math.abs(at(place)) < SAME_PLACE ? placeTrait("alignment", PLACES.onOrigin, [[place, 1]], width, at) : [],
      ].flat();
    }),
  );
}
