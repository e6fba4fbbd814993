import { groupBy } from "#foundation/basics/values/lists-by-key.ts";
import { entityEndpoints } from "#foundation/model/sketch/entities.ts";

import type { AxisName } from "../../drawing/axes.ts";
import type { Drawing } from "../../drawing/drawing.ts";
import type { Facings } from "../../drawing/facing.ts";
import { levelsOf } from "../../drawing/levels.ts";
import { SAME_PLACE } from "../../drawing/outline.ts";
import type { Shape } from "../../drawing/shape.ts";
import { stepBetween } from "../../drawing/terms.ts";
import type { Trait } from "../../least-change/trait.ts";
import { LENGTHS, PLACES } from "../../least-change/weights.ts";
import type { ValueOf } from "../../problem/equations.ts";
import type { SolverLine, SolverPoint, Unknown } from "../../problem/unknowns.ts";
import type { EndsOnDiscs } from "../arcs/ends-on-discs.ts";
import { placeTrait, sumTraits } from "../trait-kinds.ts";

/** The widths and heights of outlines, the axes that they stand on or about, and corners that are level with each other. */
export function widthAndLevelTraits(
  drawing: Drawing,
  facings: Facings,
  { discAt }: EndsOnDiscs,
  sectionAxes: ReadonlyMap<Shape, SolverLine>,
): readonly Trait[] {
  const { at, lines, arcs, near } = drawing;
  const isJoint = jointsOf(drawing);
  return [...groupBy(lines, ({ shape }) => shape)].flatMap(([shape, sides]) => {
    // All of a slanting outline may turn.
    if (!sides.some(({ isLevelOrUpright }) => isLevelOrUpright)) return [];
    const arcEnds = arcs.flatMap((arc) => (arc.shape === shape ? arc.ends : []));
    const corners = [...new Set([...sides.flatMap(({ a, b }) => [a, b]), ...arcEnds])];
    const joints = corners.filter((corner) => isJoint(corner) && !discAt(corner));
    const section = sectionAxes.get(shape);
    return drawing.axes.flatMap((axis) => {
      // Half a section is measured from its axis.
      const isRadius = section && Math.abs(at(section.b[axis]) - at(section.a[axis])) < SAME_PLACE;
      const scale = Math.max(spanOf(corners, axis, at).width, near);
      return [
        isRadius ? [] : keepWidth(drawing, joints, axis),
        keepOnOrigin(drawing, corners, axis, scale),
        keepLevels(drawing, corners, axis, scale, facings),
      ].flat();
    });
  });
}

/** From the leftmost corner to the rightmost one, or from the lowest to the highest. */
function keepWidth({ at, near }: Drawing, corners: readonly SolverPoint[], axis: AxisName): readonly Trait[] {
  const { low, high, width } = spanOf(corners, axis, at);
  return width > near ? sumTraits("extent", LENGTHS.outline, stepBetween(low, high), at) : [];
}

const keepOnOrigin = (
  { at }: Drawing,
  corners: readonly SolverPoint[],
  axis: AxisName,
  scale: number,
): readonly Trait[] =>
  corners
    .filter((corner) => Math.abs(at(corner[axis])) < SAME_PLACE)
    .map((corner) => placeTrait("alignment", PLACES.onOrigin, [[corner[axis], 1]], scale, at));

function keepLevels(
  { at, near, placeOf }: Drawing,
  corners: readonly SolverPoint[],
  axis: AxisName,
  scale: number,
  facings: Facings,
): readonly Trait[] {
  // Sides that face each other lie in one line by chance, as those of a spanner's mouth do with its handle.
  const alike = [...groupBy(corners, (corner) => facings[axis].get(placeOf(corner))).values()];
  return alike
    .flatMap((some) => levelsOf(some, (corner) => at(corner[axis]), near))
    .flatMap((level) => level.slice(1).map((corner, i) => stepBetween((level[i] ?? corner)[axis], corner[axis])))
    .map((step) => placeTrait("alignment", PLACES.levelCorners, step, scale, at));
}

function spanOf(
  points: readonly SolverPoint[],
  axis: AxisName,
  at: ValueOf,
): { readonly low: Unknown; readonly high: Unknown; readonly width: number } {
  const places = points.map((point) => point[axis]).toSorted((one, other) => at(one) - at(other));
  const [low = 0, high = 0] = [places[0], places.at(-1)];
  return { low, high, width: at(high) - at(low) };
}

/** Tells corners where two curves meet: how far a loose end reaches says nothing of the width. */
function jointsOf({ sketch, geometry, lines, placeOf }: Drawing): (corner: SolverPoint) => boolean {
  const lineEnds = lines.flatMap(({ a, b }) => [placeOf(a), placeOf(b)]);
  const curveEnds = sketch.entities.flatMap((entity) => {
    if (entity.kind === "line") return [];
    const places = (entityEndpoints(entity) ?? []).flatMap((id) => geometry.point(id) ?? []).map(placeOf);
    // Where a spline meets a rounded corner depends on the radius of that.
    return entity.kind === "spline" ? places.filter((place) => lineEnds.includes(place)) : places;
  });
  const ends = groupBy([...lineEnds, ...curveEnds], (place) => place);
  return (corner) => (ends.get(placeOf(corner))?.length ?? 0) > 1;
}
