import { groupBy } from "#foundation/basics/values/lists-by-key.ts";
import { entityEndpoints } from "#foundation/model/sketch/entities.ts";

import { AXES } from "../../drawing/axes.ts";
import type { Drawing, Shape } from "../../drawing/drawing.ts";
import type { Facings } from "../../drawing/facing.ts";
import { SAME_PLACE } from "../../drawing/outline.ts";
import type { Trait } from "../../least-change/trait.ts";
import { LENGTHS, PLACES } from "../../least-change/weights.ts";
import type { SolverLine, SolverPoint, Unknown } from "../../problem/unknowns.ts";
import type { EndsOnDiscs } from "../arcs/ends-on-discs.ts";
import { extentTraits, placeTrait } from "../trait-kinds.ts";

/** Shares of the sketch's size: a shape that is flatter has no extent, and steps aren't compared with less. */
const FLAT = 0.02;
const LEAST_EXTENT = 0.05;

/** The widths and heights of outlines, the axes that they stand on or about, and corners that are level with each other. */
export function widthAndLevelTraits(
  drawing: Drawing,
  facings: Facings,
  { discAt }: EndsOnDiscs,
  sectionAxes: ReadonlyMap<Shape, SolverLine>,
): readonly Trait[] {
  const { sketch, geometry, at, lines, size, near, axes, placeOf } = drawing;
  const squared = new Set(lines.flatMap(({ isStraight, shape }) => (isStraight ? [shape] : [])));
  const spans = sketch.entities.flatMap((entity) =>
    entity.kind === "arc" ? (geometry.lineBetween(entity.start, entity.end) ?? []) : [],
  );
  const flush = new Set<Unknown>();
  for (const { a, b } of [...lines, ...spans])
    for (const axis of AXES) if (Math.abs(at(b[axis]) - at(a[axis])) < SAME_PLACE) flush.add(a[axis]).add(b[axis]);
  const isZero = (place: Unknown): boolean => Math.abs(at(place)) < SAME_PLACE;
  const endCount = endsAt(drawing);
  // Where a spline rises between its ends, that says nothing about the sides that carry it.
  const bent = new Set(
    sketch.entities.flatMap((entity) =>
      entity.kind === "spline" ? entity.points.flatMap((id) => geometry.point(id) ?? []) : [],
    ),
  );
  for (const { a, b, isStraight } of lines) for (const end of isStraight ? [a, b] : []) bent.delete(end);
  return [...cornersOf(drawing, endCount)].flatMap(([shape, own]) => {
    const isSquared = squared.has(shape);
    const isOutline = isSquared && own.length > 2;
    // Nor does the far end of an axis that begins at a corner.
    const firm = own.filter((point) => isOutline && !discAt(point) && !bent.has(point) && endCount(point) > 1);
    return axes.flatMap((axis) => {
      const inOrder = (points: readonly SolverPoint[]): readonly Unknown[] =>
        points.map((point) => point[axis]).toSorted((one, other) => at(one) - at(other));
      const section = sectionAxes.get(shape);
      // Half a section is measured from its axis.
      const isMeasured = section && Math.abs(at(section.b[axis]) - at(section.a[axis])) < SAME_PLACE;
      const extent = isMeasured ? [] : keepExtent(inOrder(firm));
      // Sides that face each other lie in one line by chance, as those of a spanner's mouth do with its handle.
      const alike = groupBy(own, (point) => facings[axis].get(placeOf(point)));
      const places = inOrder(own);
      const scale = Math.max(at(places.at(-1) ?? 0) - at(places[0] ?? 0), LEAST_EXTENT * size);
      const levels = [...alike.values()].flatMap((corners) =>
        levelTraits(inOrder(corners), scale, isSquared || own.length < 3),
      );
      return extent.concat(levels);
    });
  });

  function keepExtent(places: readonly Unknown[]): readonly Trait[] {
    const [low = 0, high = 0] = [places[0], places.at(-1)];
    const extent = at(high) - at(low);
    if (places.length === 0 || extent <= FLAT * size) return [];
    return extentTraits(LENGTHS.outline, [low, high], at);
  }

  function levelTraits(places: readonly Unknown[], scale: number, staysOnAxis: boolean): readonly Trait[] {
    return places.flatMap((place, i) => {
      const former = places[i - 1];
      const onAxis =
        staysOnAxis && isZero(place) ? [placeTrait("alignment", PLACES.onOrigin, [[place, 1]], scale, at)] : [];
      if (former === undefined || at(place) - at(former) >= near) return onAxis;
      const isFlush = flush.has(former) && flush.has(place);
      const [about, weight] = isFlush
        ? (["flush", PLACES.flushSides] as const)
        : (["alignment", PLACES.levelCorners] as const);
      const step = [[former, -1] as const, [place, 1] as const];
      return [...onAxis, placeTrait(about, weight, step, scale, at)];
    });
  }
}

/** By shape, its points but for the ends of roundings and the centres of curved sides, which may lie anywhere. */
function cornersOf(
  { sketch, points, lines }: Drawing,
  endCount: (point: SolverPoint) => number,
): ReadonlyMap<Shape, readonly SolverPoint[]> {
  const centers = new Set(sketch.entities.flatMap((entity) => (entity.kind === "arc" ? [entity.center] : [])));
  const roundings = new Set(
    lines.flatMap(({ a, b, rest }) => [rest.a, rest.b].filter((end) => end !== a && end !== b)),
  );
  const corners = points.filter(({ id, point }) => !roundings.has(point) && (!centers.has(id) || endCount(point) > 0));
  const byShape = groupBy(corners, ({ shape }) => shape);
  return new Map([...byShape].map(([shape, own]) => [shape, own.map(({ point }) => point)]));
}

/** Tells the ends of outlines that aren't closed. Those of axes are none. */
export function openEnds(drawing: Drawing): (point: SolverPoint) => boolean {
  const endCount = endsAt(drawing);
  const { lines, placeOf } = drawing;
  const dashed = new Set(lines.flatMap(({ a, b, isHelper }) => (isHelper ? [placeOf(a), placeOf(b)] : [])));
  return (point) => endCount(point) === 1 && !dashed.has(placeOf(point));
}

/** Tells how many curves end at the place of a point. */
function endsAt({ sketch, geometry, placeOf }: Drawing): (point: SolverPoint) => number {
  const ends = new Map<string, number>();
  const onCurves = sketch.constraints.flatMap(({ kind, refs }) => (kind === "pointOnObject" ? refs.slice(0, 1) : []));
  for (const id of [...sketch.entities.flatMap((entity) => entityEndpoints(entity) ?? []), ...onCurves]) {
    const point = geometry.point(id);
    if (point) ends.set(placeOf(point), (ends.get(placeOf(point)) ?? 0) + 1);
  }
  return (point) => ends.get(placeOf(point)) ?? 0;
}
