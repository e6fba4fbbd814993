import { sub2 } from "#foundation/basics/math/vec2.ts";
import { entityPointIds } from "#foundation/model/sketch/entities.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";

import { difference, type Equation } from "../problem/equations.ts";
import type { SolverGeometry } from "../problem/solver-geometry.ts";
import type { SolverPrimitives } from "../problem/solver-primitives.ts";
import type { SolverLine, SolverPoint, Unknown } from "../problem/unknowns.ts";
import type { WholeShape } from "../problem/whole-shapes.ts";

import { SAME_VALUE } from "./equal-unknowns.ts";
import { keepMost } from "./keep-most.ts";
import { ResizeAttempts } from "./resize-attempts.ts";
import { widestFirst } from "./shape-order.ts";

/** A usual sketch needs a dozen. */
const MOST_TRIES = 40;
/** How many unknowns all tries together may solve for. */
const MOST_UNKNOWNS = 10_000;

const placesOf = ({ points }: WholeShape) => [points.map(({ x }) => x), points.map(({ y }) => y)];

/**
 * The coordinates of an outline side by side, from the left or from below: it is to grow to the right and upwards. One
 * that was drawn about an axis grows both ways.
 */
function fromLeft(
  coordinates: readonly Unknown[],
  start: (unknown: Unknown) => number,
): readonly (readonly Unknown[])[] {
  const places = new Map<number, Unknown[]>();
  for (const unknown of coordinates) {
    const place = Math.round(start(unknown) / SAME_VALUE);
    places.set(place, [...(places.get(place) ?? []), unknown]);
  }
  const ordered = [...places].toSorted(([a], [b]) => a - b);
  const isCentred = Math.abs((ordered[0]?.[0] ?? 0) + (ordered.at(-1)?.[0] ?? 0)) <= 1;
  return isCentred ? [] : ordered.map(([, side]) => side);
}

/** The points of curves that aren't level or upright: moved one by one they would lose their angles. */
function slantingPoints({ entities }: Sketch, geometry: SolverGeometry): ReadonlySet<SolverPoint> {
  const isSlanting = ({ a, b }: SolverLine): boolean => {
    const [x, y] = sub2(geometry.position(b), geometry.position(a));
    return Math.min(Math.abs(x), Math.abs(y)) > SAME_VALUE;
  };
  const slanting = entities.filter((entity) => {
    if (entity.kind === "point" || entity.construction) return false;
    const line = geometry.line(entity.id);
    return line ? isSlanting(line) : entity.kind !== "arc" && entity.kind !== "circle";
  });
  return new Set(slanting.flatMap(entityPointIds).flatMap((id) => geometry.point(id) ?? []));
}

/**
 * Gives the geometry its new sizes so that everything else stays as it is, and then where it is, as far as that can be:
 * shapes without sizes of their own move, those that can't stretch, and a line that would turn round keeps its length.
 * The nearest solution would squash them all a little. False when nothing comes of it.
 */
export function disturbLeast(
  geometry: SolverGeometry,
  sketch: Sketch,
  shapes: readonly WholeShape[],
  directions: readonly Equation[],
  resizeHolding: (asks: SolverPrimitives) => boolean,
): boolean {
  const { unknowns } = geometry;
  const mostTries = Math.min(MOST_TRIES, Math.ceil(MOST_UNKNOWNS / unknowns.values.length));
  const attempts = new ResizeAttempts(geometry, sketch, shapes, resizeHolding);
  const { start } = attempts;
  const slanting = slantingPoints(sketch, geometry);
  const keep = (kept: readonly SolverPrimitives[], wishes: readonly SolverPrimitives[], mostTurned?: number) =>
    keepMost(kept, wishes, (all) => attempts.canMeet(all, mostTurned), mostTries);

  const ordered = widestFirst(shapes, unknowns.valueOf);
  const forms = new Map<WholeShape, SolverPrimitives>(
    ordered.flatMap((shape) => (shape.isResized ? [] : [[shape, { equations: shape.equations }]])),
  );
  attempts.canMeet([]);
  const formed = keep([], [{ equations: directions }, ...forms.values()]);

  const staying = (coordinates: readonly Unknown[]): SolverPrimitives => ({
    equal: coordinates.map((unknown) => [unknown, unknowns.addConstant(start(unknown))]),
  });
  const whole = new Set(ordered.filter((shape) => formed.some((wish) => wish === forms.get(shape))));
  const stretchingShapes = ordered.filter((shape) => !whole.has(shape));
  const stretching = stretchingShapes.flatMap(placesOf);
  const onAxes = stretching.map((coordinates) =>
    coordinates.filter((unknown) => Math.abs(start(unknown)) < SAME_VALUE),
  );
  const sides = stretchingShapes
    .filter(({ points }) => !points.some((point) => slanting.has(point)))
    .flatMap(placesOf)
    .flatMap((coordinates) => fromLeft(coordinates, start));
  const placed = keep(formed, [...onAxes, ...[...whole].flatMap(placesOf)].map(staying));
  keep(placed, sides.map(staying));

  if (!attempts.takeBest()) return false;
  const turned = attempts.turnedLines();
  if (turned.length === 0) return true;
  const asItIs = ({ a, b }: SolverLine): SolverPrimitives => ({
    equations: [
      difference(a.x, b.x, unknowns.addConstant(start(b.x) - start(a.x))),
      difference(a.y, b.y, unknowns.addConstant(start(b.y) - start(a.y))),
    ],
  });
  const straight = keep(placed, turned.map(asItIs), turned.length - 1);
  if (straight !== placed) {
    attempts.takeBest();
    keep(straight, [
      ...attempts.changedLines().map(asItIs),
      ...turned.flatMap(({ a, b }) => [staying([a.x, b.x]), staying([a.y, b.y])]),
      ...sides.map(staying),
    ]);
  }
  attempts.takeBest();
  return true;
}
