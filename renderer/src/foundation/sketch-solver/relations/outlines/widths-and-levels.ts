import { groupBy } from "#foundation/basics/values/lists-by-key.ts";
import { entityEndpoints } from "#foundation/model/sketch/entities.ts";

import { AXES } from "../../drawing/axes.ts";
import type { Drawing, DrawnPoint, Shape } from "../../drawing/drawing.ts";
import type { Facings } from "../../drawing/facing.ts";
import { SAME_PLACE } from "../../drawing/outline.ts";
import { stepBetween } from "../../drawing/terms.ts";
import type { Trait } from "../../least-change/trait.ts";
import { LENGTHS, PLACES } from "../../least-change/weights.ts";
import type { SolverLine, SolverPoint, Unknown } from "../../problem/unknowns.ts";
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
  const { sketch, geometry, at, lines, size, near, placeOf } = drawing;
  const squared = new Set(lines.flatMap(({ isStraight, shape }) => (isStraight ? [shape] : [])));
  const isLevel = ({ a, b }: SolverLine, axis: "x" | "y"): boolean => Math.abs(at(b[axis]) - at(a[axis])) < SAME_PLACE;
  const endCount = endsAt(drawing);
  const straightEnds = new Set(lines.flatMap(({ a, b, isStraight }) => (isStraight ? [a, b] : [])));
  const splinePoints = sketch.entities.flatMap((entity) => (entity.kind === "spline" ? entity.points : []));
  // Where a spline rises between its ends, that says nothing about the sides that carry it.
  const bent = new Set(
    splinePoints.map((id) => geometry.point(id)).filter((point) => point && !straightEnds.has(point)),
  );
  return [...cornersOf(drawing)].flatMap(([shape, own]) => {
    const corners = own.map(({ point }) => point);
    const isSquared = squared.has(shape);
    const section = sectionAxes.get(shape);
    const isOutline = isSquared && corners.length > 2;
    // Nor does the far end of an axis that begins at a corner.
    const firm = corners.filter((point) => isOutline && !discAt(point) && !bent.has(point) && endCount(point) > 1);
    return AXES.flatMap((axis) => {
      const inOrder = (points: readonly SolverPoint[]): readonly Unknown[] =>
        points.map((point) => point[axis]).toSorted((one, other) => at(one) - at(other));
      const [places, outermost] = [inOrder(corners), inOrder(firm)];
      const [low = 0, high = 0] = [outermost[0], outermost.at(-1)];
      // Half a section is measured from its axis.
      const hasExtent = at(high) - at(low) > near && !(section && isLevel(section, axis));
      const scale = Math.max(at(places.at(-1) ?? 0) - at(places[0] ?? 0), LEAST_EXTENT * size);
      const width = hasExtent ? sumTraits("extent", LENGTHS.outline, stepBetween(low, high), at(high) - at(low)) : [];
      const onAxis = places
        .filter((place) => isSquared && Math.abs(at(place)) < SAME_PLACE)
        .map((place) => placeTrait("alignment", PLACES.onOrigin, [[place, 1]], scale, at));
      // Sides that face each other lie in one line by chance, as those of a spanner's mouth do with its handle.
      const alike = groupBy(corners, (point) => facings[axis].get(placeOf(point)));
      return width.concat(onAxis, ...[...alike.values()].map((side) => levelTraits(inOrder(side), scale)));
    });
  });

  function levelTraits(places: readonly Unknown[], scale: number): readonly Trait[] {
    return places.slice(1).flatMap((place, i) => {
      const former = places[i] ?? place;
      if (at(place) - at(former) >= near) return [];
      return [placeTrait("alignment", PLACES.levelCorners, stepBetween(former, place), scale, at)];
    });
  }
}

/** By shape, its points but for the ends of roundings and the centres of curved sides, which may lie anywhere. */
function cornersOf({ sketch, points, lines }: Drawing): ReadonlyMap<Shape, readonly DrawnPoint[]> {
  const centers = new Set(sketch.entities.flatMap((entity) => (entity.kind === "arc" ? [entity.center] : [])));
  const roundings = new Set(
    lines.flatMap(({ a, b, rest }) => [rest.a, rest.b].filter((end) => end !== a && end !== b)),
  );
  return groupBy(
    points.filter(({ id, point }) => !roundings.has(point) && !centers.has(id)),
    ({ shape }) => shape,
  );
}

/** Tells how many curves end at the place of a point. */
function endsAt({ sketch, geometry, placeOf }: Drawing): (point: SolverPoint) => number {
  const onCurves = sketch.constraints.flatMap(({ kind, refs }) => (kind === "pointOnObject" ? refs.slice(0, 1) : []));
  const ends = [...sketch.entities.flatMap((entity) => entityEndpoints(entity) ?? []), ...onCurves];
  const byPlace = groupBy(
    ends.flatMap((id) => geometry.point(id) ?? []),
    placeOf,
  );
  return (point) => byPlace.get(placeOf(point))?.length ?? 0;
}
