import { groupBy } from "#foundation/basics/values/lists-by-key.ts";
import { entityEndpoints } from "#foundation/model/sketch/entities.ts";

import { AXES } from "../../drawing/axes.ts";
import type { Drawing, DrawnPoint, Shape } from "../../drawing/drawing.ts";
import type { Facings } from "../../drawing/facing.ts";
import { levelsOf } from "../../drawing/levels.ts";
import { SAME_PLACE } from "../../drawing/outline.ts";
import { stepBetween } from "../../drawing/terms.ts";
import type { Trait } from "../../least-change/trait.ts";
import { LENGTHS, PLACES } from "../../least-change/weights.ts";
import type { SolverLine, SolverPoint } from "../../problem/unknowns.ts";
import type { EndsOnDiscs } from "../arcs/ends-on-discs.ts";
import { placeTrait, sumTraits } from "../trait-kinds.ts";

/** Of the sketch's size: steps aren't compared with less. */
const LEAST_EXTENT = 0.05;

/** The widths and heights of outlines, the axes that they stand on or about, and corners that are level with each other. */
export function widthAndLevelTraits(
  drawing: Drawing,
  facings: Facings,
  { discAt }: EndsOnDiscs,
  sectionAxes: ReadonlyMap<Shape, SolverLine>,
): readonly Trait[] {
  const { at, lines, arcs, size, near, placeOf } = drawing;
  const joints = jointsOf(drawing);
  return [...groupBy(lines, ({ shape }) => shape)].flatMap(([shape, sides]) => {
    // All of a slanting outline may turn.
    if (!sides.some(({ isLevelOrUpright }) => isLevelOrUpright)) return [];
    const arcEnds = arcs.flatMap((arc) => (arc.shape === shape ? arc.ends : []));
    const corners = [...new Set([...sides.flatMap(({ a, b }) => [a, b]), ...arcEnds])];
    const firm = (joints.get(shape) ?? []).flatMap(({ point }) => (discAt(point) ? [] : [point]));
    const section = sectionAxes.get(shape);
    return AXES.flatMap((axis) => {
      const spanOf = (points: readonly SolverPoint[]) => {
        const places = points.map((point) => point[axis]).toSorted((one, other) => at(one) - at(other));
        const [low = 0, high = 0] = [places[0], places.at(-1)];
        return { low, high, width: at(high) - at(low) };
      };
      const { low, high, width } = spanOf(firm);
      // Half a section is measured from its axis.
      const isRadius = section && Math.abs(at(section.b[axis]) - at(section.a[axis])) < SAME_PLACE;
      const extent = width > near && !isRadius ? sumTraits("extent", LENGTHS.outline, stepBetween(low, high), at) : [];

      const scale = Math.max(spanOf(corners).width, LEAST_EXTENT * size);
      const onOrigin = corners
        .filter((corner) => Math.abs(at(corner[axis])) < SAME_PLACE)
        .map((corner) => placeTrait("alignment", PLACES.onOrigin, [[corner[axis], 1]], scale, at));
      // Sides that face each other lie in one line by chance, as those of a spanner's mouth do with its handle.
      const alike = [...groupBy(corners, (corner) => facings[axis].get(placeOf(corner))).values()];
      const levels = alike
        .flatMap((some) => levelsOf(some, (corner) => at(corner[axis]), near))
        .flatMap((level) => level.slice(1).map((corner, i) => stepBetween((level[i] ?? corner)[axis], corner[axis])))
        .map((step) => placeTrait("alignment", PLACES.levelCorners, step, scale, at));
      return extent.concat(onOrigin, levels);
    });
  });
}

/** By shape, its corners where two sides meet: how far a loose end reaches says nothing of the width. */
function jointsOf({ sketch, geometry, points, lines, placeOf }: Drawing): ReadonlyMap<Shape, readonly DrawnPoint[]> {
  const sides = lines.filter(({ isHelper }) => !isHelper);
  const endsOf = (some: readonly SolverLine[]): readonly string[] => some.flatMap(({ a, b }) => [a, b].map(placeOf));
  const straightEnds = new Set(endsOf(sides.filter(({ isLevelOrUpright }) => isLevelOrUpright)));
  const curveEnds = sketch.entities.flatMap((entity) => {
    if (entity.kind === "line") return [];
    const places = (entityEndpoints(entity) ?? []).flatMap((id) => geometry.point(id) ?? []).map(placeOf);
    // A spline that meets a slanting side may end anywhere on its way up or down.
    return entity.kind === "spline" ? places.filter((place) => straightEnds.has(place)) : places;
  });
  const ends = groupBy([...endsOf(sides), ...curveEnds], (place) => place);
  const joints = points.filter(({ point }) => (ends.get(placeOf(point))?.length ?? 0) > 1);
  return groupBy(joints, ({ shape }) => shape);
}
