/*
 * Finds the meetings by treating lines as endless and arcs as full circles, so a result may lie
 * outside the drawn pieces. The pair of kinds picks the calculation; where a circle takes part, it
 * comes down to a middle point, a direction and a squared half chord, from which two points
 * follow.
 */
import {
  add2,
  cross2,
  dist2,
  dot2,
  length2,
  normalize2,
  scale2,
  sub2,
  type Vec2,
} from "#foundation/basics/math/vec2.ts";
import type { ArcCurve, LineCurve } from "#foundation/geometry/curves/curve.ts";

import { leftNormal } from "./left-normal.ts";

/** Where two lines or arcs would meet if they ran on: the whole lines and circles that they are part of. */
export function extendedMeetings(first: LineCurve | ArcCurve, second: LineCurve | ArcCurve): readonly Vec2[] {
  if (first.kind === "arc") {
    return second.kind === "arc" ? circlesMeet(first, second) : lineMeetsCircle(second, first);
  }
  return second.kind === "arc" ? lineMeetsCircle(first, second) : linesMeet(first, second);
}

function linesMeet(first: LineCurve, second: LineCurve): readonly Vec2[] {
  const along = normalize2(sub2(first.b, first.a));
  const other = normalize2(sub2(second.b, second.a));
  const sine = cross2(along, other);
  // Both directions have length 1, so this is the sine of their angle. Parallel lines give
  // nothing, even when they coincide.
  if (Math.abs(sine) < 1e-12) return [];
  return [add2(first.a, scale2(along, cross2(sub2(second.a, first.a), other) / sine))];
}

function lineMeetsCircle({ a, b }: LineCurve, { c, r }: ArcCurve): readonly Vec2[] {
  const along = normalize2(sub2(b, a));
  const foot = add2(a, scale2(along, dot2(sub2(c, a), along)));
  // With a radius of 5 and a foot 3 from the centre, the square is 16 and the points lie 4 to
  // either side.
  return bothSides(foot, along, r * r - dist2(c, foot) ** 2);
}

function circlesMeet(first: ArcCurve, second: ArcCurve): readonly Vec2[] {
  const between = sub2(second.c, first.c);
  const apart = length2(between);
  // Circles with one centre have no direction between them, and the division below would fail.
  if (apart < 1e-12) return [];
  const reach = (first.r ** 2 - second.r ** 2 + apart ** 2) / (2 * apart);
  const along = scale2(between, 1 / apart);
  return bothSides(add2(first.c, scale2(along, reach)), leftNormal(along), first.r ** 2 - reach ** 2);
}

/** Nothing for a negative square: the curves pass each other by. */
function bothSides(middle: Vec2, direction: Vec2, square: number): readonly Vec2[] {
  if (square < 0) return [];
  const step = scale2(direction, Math.sqrt(square));
  // Curves that just touch have a square of 0 and give the same point twice.
  return [sub2(middle, step), add2(middle, step)];
}
