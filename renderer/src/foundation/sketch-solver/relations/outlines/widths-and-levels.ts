import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import type { AxisName } from "../../drawing/axes.ts";
import type { Drawing } from "../../drawing/drawing.ts";
import { levelsOf } from "../../drawing/levels.ts";
import { SAME_PLACE } from "../../drawing/outline.ts";
import type { Shape } from "../../drawing/shape.ts";
import { stepBetween } from "../../drawing/terms.ts";
import type { Trait } from "../../least-change/trait.ts";
import { LENGTHS, PLACES } from "../../least-change/weights.ts";
import type { SolverLine, SolverPoint } from "../../problem/unknowns.ts";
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
    const ends = [...groupBy([...sides.flatMap(({ a, b }) => [a, b]), ...arcEnds], placeOf).values()];
    // How far a loose end reaches says nothing of the width.
    const joints = ends.flatMap(([end, other]) => (end && other && !discAt(end) ? [end] : []));
    // Sides go on to the corners that they had before these were rounded. Where a rounding ends depends on its radius.
    const corners = ends.flatMap(([end, other]) => (end && (other || !isSmoothAt(end)) ? [end] : []));
    const section = sectionAxes.get(shape);
    return drawing.axes.flatMap((axis) => {
      // Half a section is measured from its axis.
      const isRadius = section && Math.abs(at(section.b[axis]) - at(section.a[axis])) < SAME_PLACE;
      return [isRadius ? [] : keepWidth(drawing, joints, axis), keepLevels(drawing, corners, axis)].flat();
    });
  });
}

/** From the leftmost corner to the rightmost one, or from the lowest to the highest. */
function keepWidth({ at, near }: Drawing, corners: readonly SolverPoint[], axis: AxisName): readonly Trait[] {
  const places = corners.map((corner) => corner[axis]).toSorted((one, other) => at(one) - at(other));
  const [low = 0, high = 0] = [places[0], places.at(-1)];
  return at(high) - at(low) > near ? sumTraits("extent", LENGTHS.outline, stepBetween(low, high), at) : [];
}

/** With each other, and with the origin. */
function keepLevels({ at, near }: Drawing, corners: readonly SolverPoint[], axis: AxisName): readonly Trait[] {
  const levels = levelsOf(
    corners.map((corner) => corner[axis]),
    at,
    near,
  );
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
