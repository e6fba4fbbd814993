/*
 * Replaces a roughly drawn four-cornered polygon by an exact rectangle, or declines it. The
 * corners are checked first, then one common angle is found for all sides, and the box is taken in
 * a frame turned by that angle.
 */
import { DEGREE } from "#foundation/basics/math/angles.ts";
import { angleOf, directionAt, rotate2 } from "#foundation/basics/math/direction.ts";
import { scale2, sub2 } from "#foundation/basics/math/vec2.ts";
import { controlPointBox } from "#foundation/geometry/curves/bezier.ts";
import { spansBetween } from "#foundation/geometry/curves/polyline.ts";

import { meanOf, turnAnglesDeg, type Stroke } from "./stroke-geometry.ts";
import { AXIS_SNAP_DEG, type StrokeShape } from "./stroke-shape.ts";

const OFF_SQUARE_DEG = 20;

/** The rectangle around a polygon of four nearly square corners; null for any other. */
export function snapStrokeRectangle(vertices: Stroke): StrokeShape | null {
  // The first two vertices are repeated because only inner points get a turn; this way all four
  // corners have one.
  const turns = turnAnglesDeg([...vertices, ...vertices.slice(0, 2)]);
  if (vertices.length !== 4 || turns.some((turn) => Math.abs(turn - 90) > OFF_SQUARE_DEG)) return null;
  // At four times their angles all sides of a rectangle point the same way.
  const sides = spansBetween([...vertices, ...vertices.slice(0, 1)]).map(({ from, to, length }) =>
    scale2(directionAt(4 * angleOf(sub2(to, from))), length),
  );
  // Sides at 10, 100, 190 and 280 degrees all become 40, and a quarter of that is 10. Longer sides
  // weigh more.
  const drawn = angleOf(meanOf(sides)) / 4;
  const axisAligned = Math.abs(drawn) <= AXIS_SNAP_DEG * DEGREE;
  const turn = axisAligned ? 0 : drawn;
  const [left, bottom, right, top] = controlPointBox([vertices.map((vertex) => rotate2(vertex, -turn))]);
  const corner = (u: number, v: number) => rotate2([u, v], turn);
  return {
    kind: "rectangle",
    corners: [corner(left, bottom), corner(right, bottom), corner(right, top), corner(left, top)],
    angle: turn / DEGREE,
    axisAligned,
  };
}
