/*
 * Lets a distance on the drawing be expressed in solver unknowns: each spot pairs its place with
 * the terms by which it moves along a way. The distance subtracts one spot's terms and adds the
 * other's.
 */
import { add2, dot2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import type { ValueOf } from "../problem/equations.ts";
import type { SolverCircle, SolverPoint } from "../problem/unknowns.ts";

import type { Measured, Spot } from "./drawing.ts";
import { sumMeasured } from "./measures.ts";

export const cornerSpot = ({ x, y }: SolverPoint, place: Vec2): Spot => ({
  place,
  along: (way) => [
    [x, way[0]],
    [y, way[1]],
  ],
});

/** Where an arc reaches farthest in a direction. */
export const rimSpot = ({ center, radius }: SolverCircle, out: Vec2, at: ValueOf): Spot => ({
  place: add2([at(center.x), at(center.y)], scale2(out, at(radius))),
  // With `out` [1, 0], the radius counts once along [1, 0] and not at all along [0, 1].
  along: (way) => [
    [center.x, way[0]],
    [center.y, way[1]],
    [radius, dot2(out, way)],
  ],
});

/** Along a direction. */
export const distanceBetween = (from: Spot, to: Spot, along: Vec2, at: ValueOf): Measured =>
  sumMeasured([...from.along(scale2(along, -1)), ...to.along(along)], at, dot2(along, sub2(to.place, from.place)));
