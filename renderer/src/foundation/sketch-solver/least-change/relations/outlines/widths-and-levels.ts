import { addToList } from "#foundation/basics/values/lists-by-key.ts";
import { entityEndpoints, entityPointIds } from "#foundation/model/sketch/entities.ts";
import { ORIGIN_POINT_ID } from "#foundation/model/sketch/sketch.ts";

import type { SolverLine, SolverPoint, Unknown } from "../../../problem/unknowns.ts";
import { AXES, type Drawing, type Shape } from "../../drawing.ts";
import { SAME_PLACE } from "../../figure.ts";
import { lengthTraits, placeTrait, type Term, type Trait } from "../../trait.ts";
import { LENGTHS, PLACES } from "../../weights.ts";
import type { Heads } from "../arcs/ends-on-discs.ts";

/** Shares of the sketch's size: a shape that is flatter has no extent, and steps aren't compared with less. */
const FLAT = 0.02;
const LEAST_EXTENT = 0.05;

/** The widths and heights of outlines, the axes that they stand on or about, and corners that are level with each other. */
export function widthAndLevelTraits(
  drawing: Drawing,
  { headAt }: Heads,
  sectionAxes: ReadonlyMap<Shape, SolverLine>,
): readonly Trait[] {
  const { sketch, geometry, at, lines, size, near } = drawing;
  const squared = new Set(lines.flatMap(({ isStraight, shape }) => (isStraight ? [shape] : [])));
  const spans = sketch.entities.flatMap((entity) =>
    entity.kind === "arc" ? (geometry.lineBetween(entity.start, entity.end) ?? []) : [],
  );
  const flush = new Set(
    [...lines, ...spans].flatMap(({ a, b }) =>
      AXES.flatMap((axis) => (Math.abs(at(b[axis]) - at(a[axis])) < SAME_PLACE ? [a[axis], b[axis]] : [])),
    ),
  );
  const isZero = (place: Unknown): boolean => Math.abs(at(place)) < SAME_PLACE;
  const corners = cornersOf(drawing);
  const isOpen = openEnds(drawing);
  const ends = endsAt(drawing);
  // Where a spline rises between its ends, that says nothing about the sides that carry it.
  const bent = new Set(
    sketch.entities.flatMap((entity) =>
      entity.kind === "spline" ? entity.points.flatMap((id) => geometry.point(id) ?? []) : [],
    ),
  );
  for (const { a, b, isStraight } of lines) for (const end of isStraight ? [a, b] : []) bent.delete(end);
  return [...corners].flatMap(([shape, own]) => {
    const isSquared = squared.has(shape);
    const isOutline = isSquared && own.length > 2 && !own.some(isOpen);
    return AXES.flatMap((axis) => {
      const inOrder = own.toSorted((one, other) => at(one[axis]) - at(other[axis]));
      // Nor does the far end of an axis that begins at a corner.
      const firm = isOutline ? inOrder.filter((point) => !headAt(point) && ends(point) > 1 && !bent.has(point)) : [];
      const extent = extentTraits(
        axis,
        firm.map((point) => point[axis]),
        sectionAxes.get(shape),
      );
      return extent.concat(
        alignmentTraits(
          inOrder.map((point) => point[axis]),
          isSquared || own.length < 3,
        ),
      );
    });
  });

  function extentTraits(
    axis: "x" | "y",
    places: readonly Unknown[],
    sectionAxis: SolverLine | undefined,
  ): readonly Trait[] {
    const [low, high] = [places[0], places.at(-1)];
    if (low === undefined || high === undefined || at(high) - at(low) <= FLAT * size) return [];
    // Half a section is measured from its axis.
    if (sectionAxis && Math.abs(at(sectionAxis.b[axis]) - at(sectionAxis.a[axis])) < SAME_PLACE) return [];
    const isPerhapsHalf = axis === "x" && [places.slice(0, 2), places.slice(-2)].some((ends) => ends.every(isZero));
    const weight = isPerhapsHalf ? LENGTHS.perhapsHalf : LENGTHS.outline;
    return lengthTraits("extent", weight, [low, high], at(high) - at(low), (valueOf, slopes) => {
      slopes[0] = -1;
      slopes[1] = 1;
      return valueOf(high) - valueOf(low);
    });
  }

  function alignmentTraits(places: readonly Unknown[], staysOnAxis: boolean): readonly Trait[] {
    const scale = Math.max(at(places.at(-1) ?? 0) - at(places[0] ?? 0), LEAST_EXTENT * size);
    const keep = (about: "alignment" | "flush", weight: number, terms: readonly Term[]): Trait =>
      placeTrait(about, weight, terms, scale, at);
    const traits: Trait[] = [];
    places.forEach((place, i) => {
      const former = places[i - 1];
      if (staysOnAxis && isZero(place)) traits.push(keep("alignment", PLACES.onOrigin, [[place, 1]]));
      if (former === undefined || at(place) - at(former) >= near) return;
      const isFlush = flush.has(former) && flush.has(place);
      traits.push(
        keep(isFlush ? "flush" : "alignment", isFlush ? PLACES.flushSides : PLACES.levelCorners, [
          [former, -1],
          [place, 1],
        ]),
      );
    });
    return traits;
  }
}

/** By shape, its points but for the ends of roundings and the centres of curved sides, which may lie anywhere. */
function cornersOf({ sketch, points, lines }: Drawing): ReadonlyMap<Shape, readonly SolverPoint[]> {
  const centers = new Set(sketch.entities.flatMap((entity) => (entity.kind === "arc" ? [entity.center] : [])));
  const used = [
    ...sketch.entities.flatMap((entity) =>
      entity.kind === "arc" ? [entity.start, entity.end] : entityPointIds(entity),
    ),
    ...sketch.constraints.flatMap(({ kind, refs }) =>
      kind === "coincident" && !refs.includes(ORIGIN_POINT_ID) ? refs : [],
    ),
  ];
  for (const id of used) centers.delete(id);
  const roundings = new Set(
    lines.flatMap(({ a, b, rest }) => [rest.a, rest.b].filter((end) => end !== a && end !== b)),
  );
  const corners = new Map<Shape, SolverPoint[]>();
  for (const { id, point, shape } of points)
    if (!centers.has(id) && !roundings.has(point)) addToList(corners, shape, point);
  return corners;
}

/** Tells the ends of outlines that aren't closed. Those of axes are none. */
export function openEnds(drawing: Drawing): (point: SolverPoint) => boolean {
  const { lines, placeOf } = drawing;
  const ends = endsAt(drawing);
  const dashed = new Set(lines.flatMap(({ a, b, isHelper }) => (isHelper ? [placeOf(a), placeOf(b)] : [])));
  return (point) => ends(point) === 1 && !dashed.has(placeOf(point));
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
