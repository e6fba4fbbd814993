/*
 * Gives the two coordinates of each point a trait that holds them where they were drawn, with a
 * weight that tells which points yield first. beginnings picks one point by shape, and placeTraits
 * holds that one harder than plain corners, the more so the further its shape reaches. Shapes in
 * the enclosed set get only the corner weight, whichever point they were begun at.
 */
import { ORIGIN_POINT_ID } from "#foundation/model/sketch/sketch.ts";

import type { SolverPoint } from "../../../problem/unknowns.ts";
import type { Drawing, Shape } from "../../drawing.ts";
import { placeTrait, type Trait } from "../../trait.ts";
import { PLACES } from "../../weights.ts";
import { isMoreThanHalf } from "../arcs/arc-bend.ts";
import type { Heads } from "../arcs/ends-on-discs.ts";

/** Among equals the one that was drawn first stays. */
const EARLIER = 0.2;

/** Shapes stay where they were begun, or about their middles, as rings do; large ones rather than small ones. */
export function placeTraits(drawing: Drawing, { seats }: Heads, enclosed: ReadonlySet<Shape>): readonly Trait[] {
  const { sketch, geometry, at, points, size, shapeOf } = drawing;
  const begun = beginnings(drawing);
  const centres = new Set<SolverPoint | undefined>(seats.map(({ head }) => head.center));
  const reaches = new Map<Shape, { x: number[]; y: number[] }>();
  const reach = (shape: Shape, { x, y }: SolverPoint, radius: number): void => {
    const known = reaches.get(shape) ?? { x: [], y: [] };
    known.x.push(at(x) - radius, at(x) + radius);
    known.y.push(at(y) - radius, at(y) + radius);
    reaches.set(shape, known);
  };
  for (const { point, shape } of points) reach(shape, point, 0);
  for (const entity of sketch.entities) {
    const center = entity.kind === "circle" ? geometry.point(entity.center) : undefined;
    if (entity.kind !== "circle" || !center) continue;
    centres.add(center);
    // The radius counts, as a circle known by its centre alone would have no extent: with radius 5
    // in a sketch of size 100 it reaches 10 by 10, a share of about 0.14.
    reach(shapeOf(entity.center), center, entity.radius);
  }
  const shareOf = (shape: Shape): number => {
    const { x, y } = reaches.get(shape) ?? { x: [0], y: [0] };
    return Math.hypot(Math.max(...x) - Math.min(...x), Math.max(...y) - Math.min(...y)) / size;
  };

  return points.flatMap(({ id, point, shape }, order) => {
    const isFirst = begun.get(shape) === id;
    const isPlaced = !enclosed.has(shape);
    // The point of beginning is tested first, so a centre that is also the beginning gets the
    // larger weight.
    const weight =
      isPlaced && isFirst
        ? PLACES.start * (1 + shareOf(shape))
        : isPlaced && centres.has(point)
          ? PLACES.start
          : PLACES.corner;
    // The factor falls with the order: 1.2 for the first point, 1.1 for the second, 1.05 for the
    // fourth.
    return [point.x, point.y].map((unknown) =>
      placeTrait("point", weight * (1 + EARLIER / (order + 1)), [[unknown, 1]], size, at),
    );
  });
}

/** By shape, the point where it was begun, or its middle. */
export function beginnings({ sketch, geometry, points, shapeOf, hanging }: Drawing): ReadonlyMap<Shape, string> {
  const begun = new Map<Shape, string>();
  for (const { id, shape } of points) if (!hanging.has(shape) && !begun.has(shape)) begun.set(shape, id);
  for (const entity of sketch.entities) {
    if (entity.kind !== "arc" || !isMoreThanHalf(geometry, entity)) continue;
    const { center, start, end } = entity;
    // Only where the shape was begun at an end of this arc does the centre take over, so the first
    // points must be known by now.
    if ([start, end].includes(begun.get(shapeOf(center)) ?? "")) begun.set(shapeOf(center), center);
  }
  // These come last and replace what was found above; of several for one shape the last one
  // counts. A middle at the origin changes nothing.
  for (const { kind, refs } of sketch.constraints) {
    const [first = "", second = "", third] = refs;
    const middle = kind === "midpoint" ? first : kind === "symmetric" && geometry.point(third) ? third : undefined;
    if (middle === undefined || middle === ORIGIN_POINT_ID) continue;
    const line = kind === "midpoint" ? geometry.entities.get(second) : undefined;
    begun.set(shapeOf(line?.kind === "line" ? line.a : first), middle);
  }
  return begun;
}
