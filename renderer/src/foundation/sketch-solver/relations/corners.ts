import { dot2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import type { Drawing, DrawnLine, Term } from "../drawing/drawing.ts";
import { pieceOf } from "../drawing/drawn-sides.ts";
import { stepBetween, sumMeasured } from "../drawing/measures.ts";
import { SAME_PLACE, type AxisName } from "../drawing/places.ts";
import { keep, keepLength } from "../least-change/prices.ts";
import type { Trait } from "../least-change/trait.ts";
import { LENGTHS, PLACES } from "../least-change/weights.ts";
import type { SolverPoint } from "../problem/unknowns.ts";

interface Corner {
  readonly point: SolverPoint;
  /** Where the side begins, or the middle of the arc, that ends there. */
  readonly from: SolverPoint;
  readonly isLoose: boolean;
}

/** Outlines keep their width and height, and corners that are level with each other or with the origin stay so. */
export function cornerTraits(drawing: Drawing): readonly Trait[] {
  const shapes = groupBy(
    drawing.lines.filter(({ isCurve }) => !isCurve),
    ({ shape }) => shape,
  );
  return [...shapes.values()].flatMap((sides) => {
    // All of a slanting outline may turn.
    if (!sides.some(({ isLevelOrUpright }) => isLevelOrUpright)) return [];
    const corners = cornersOf(sides, drawing);
    return drawing.axes.flatMap((axis) => [
      ...widthTraits(corners, axis, drawing),
      ...levelTraits(corners, axis, drawing),
      ...inLineTraits(sides, axis, drawing),
    ]);
  });
}

/** Where sides meet, or would if they weren't rounded there. */
function cornersOf(sides: readonly DrawnLine[], { arcs, placeName, geometry }: Drawing): readonly Corner[] {
  const pieces = sides.flatMap((side) => pieceOf(side, geometry) ?? []);
  const roundings = arcs.filter(({ isRounding }) => isRounding);
  const cutOff = new Set(
    [...pieces.flatMap(({ a, b }) => [a, b]), ...roundings.flatMap(({ ends }) => ends)].map(placeName),
  );
  const ends = [
    ...sides.flatMap(({ a, b }) => [
      { point: a, from: b },
      { point: b, from: a },
    ]),
    ...arcs
      .filter(({ shape }) => shape === sides[0]?.shape)
      .flatMap(({ center, ends: own }) => own.map((point) => ({ point, from: center })))
      .filter(({ point }) => !cutOff.has(placeName(point))),
  ];
  return [...groupBy(ends, ({ point }) => placeName(point)).values()].flatMap(([end, other]) =>
    end ? [{ ...end, isLoose: other === undefined }] : [],
  );
}

/** From the outermost corner on one side to that on the other. */
function widthTraits(corners: readonly Corner[], axis: AxisName, { at, near, discAt }: Drawing): readonly Trait[] {
  const coordinates = corners
    .filter(({ point }) => !discAt(point))
    // How far a loose end reaches says nothing of the width, unless its side runs across.
    .filter(({ point, from, isLoose }) => !isLoose || Math.abs(at(point[axis]) - at(from[axis])) < SAME_PLACE)
    .map(({ point }) => point[axis])
    .toSorted((one, other) => at(one) - at(other));
  const width = sumMeasured(stepBetween(coordinates[0] ?? 0, coordinates.at(-1) ?? 0), at);
  return width.drawn > near ? keepLength("extent", LENGTHS.outline, width) : [];
}

function levelTraits(corners: readonly Corner[], axis: AxisName, { at, near }: Drawing): readonly Trait[] {
  const coordinates = corners.map(({ point }) => point[axis]).toSorted((one, other) => at(one) - at(other));
  const width = Math.max(near, at(coordinates.at(-1) ?? 0) - at(coordinates[0] ?? 0));
  const keepLevel = (weight: number, terms: readonly Term[]): Trait =>
    keep("alignment", weight, sumMeasured(terms, at), width);
  const level = coordinates.slice(1).flatMap((each, i) => {
    const former = coordinates[i] ?? each;
    return at(each) - at(former) < near ? [keepLevel(PLACES.levelCorners, stepBetween(former, each))] : [];
  });
  const onOrigin = coordinates.filter((each) => Math.abs(at(each)) < SAME_PLACE);
  return [...level, ...onOrigin.map((each) => keepLevel(PLACES.onOrigin, [[each, 1]]))];
}

/** Sides that face the same way and are in line with each other stay so, as on both sides of a rib or of a notch. */
const inLineTraits = (sides: readonly DrawnLine[], axis: AxisName, { at, near, size }: Drawing): readonly Trait[] =>
  [1, -1].flatMap((sign) => {
    const along: Vec2 = axis === "x" ? [0, sign] : [sign, 0];
    const places = sides
      .filter(({ way, isLevelOrUpright, isHelper }) => isLevelOrUpright && !isHelper && dot2(way, along) > 0.5)
      .map(({ a }) => a[axis])
      .toSorted((one, other) => at(one) - at(other));
    return places.slice(1).flatMap((place, i) => {
      const step = sumMeasured(stepBetween(places[i] ?? place, place), at);
      return step.drawn < near ? [keep("line", PLACES.inLine, step, size)] : [];
    });
  });
