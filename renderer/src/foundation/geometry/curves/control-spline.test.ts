/*
 * Checks how a control spline is cut into Bezier pieces, comparing control points exactly. The
 * first table covers default, uneven and repeated knots as well as inputs that leave no piece. The
 * other tests compare a call with unusable knots to the same call without knots, so both must fall
 * back to uniform ones.
 */
import { describe, expect, it } from "vitest";

import type { Vec2 } from "#foundation/basics/math/vec2.ts";

import { controlSplineBeziers } from "./control-spline.ts";

const [P0, P1, P2, P3, P4]: readonly [Vec2, Vec2, Vec2, Vec2, Vec2] = [
  [0, 0],
  [0, 8],
  [8, 8],
  [8, 0],
  [16, 0],
];

describe("the pieces of a control spline", () => {
  // Five points have one inner knot, at 0.5, so the joint [6, 6] is the middle of the middles [4,
  // 8] and [8, 4]. With the uneven knots the joint lies a quarter of the way from P1 to P2, at [2,
  // 8], because knot 1 is a quarter of 4.
  it.each<{ name: string; points: readonly Vec2[]; degree?: number; knots?: readonly number[]; pieces: Vec2[][] }>([
    { name: "two points", points: [P0, P1], pieces: [[P0, P1]] },
    { name: "three points", points: [P0, P1, P2], pieces: [[P0, P1, P2]] },
    { name: "four points", points: [P0, P1, P2, P3], pieces: [[P0, P1, P2, P3]] },
    {
      name: "five points",
      points: [P0, P1, P2, P3, P4],
      pieces: [
        [P0, P1, [4, 8], [6, 6]],
        [[6, 6], [8, 4], P3, P4],
      ],
    },
    {
      name: "knots at uneven distances",
      points: [P0, P1, P2, P3],
      degree: 2,
      knots: [0, 0, 0, 1, 4, 4, 4],
      pieces: [
        [P0, P1, [2, 8]],
        [[2, 8], P2, P3],
      ],
    },
    {
      name: "a knot that makes a corner",
      points: [P0, P1, P2, P3, P4],
      degree: 2,
      knots: [0, 0, 0, 1, 1, 2, 2, 2],
      pieces: [
        [P0, P1, P2],
        [P2, P3, P4],
      ],
    },
    { name: "one point", points: [P0], pieces: [] },
    { name: "points that all coincide", points: [P1, P1, P1, P1, P1], pieces: [] },
  ])("are right for $name", ({ points, degree, knots, pieces }) => {
    expect(controlSplineBeziers(points, degree, knots)).toEqual(pieces);
  });

  // Four points of degree 2 need 4 + 2 + 1 = 7 knots, so the first list is one short.
  it.each([
    ["of the wrong number", [0, 0, 0, 1, 1, 1]],
    ["that don't hold the ends", [0, 0, 0.5, 1, 1.5, 2, 2]],
    ["that fall", [0, 0, 0, -1, 1, 1, 1]],
    ["that are all the same", [1, 1, 1, 1, 1, 1, 1]],
  ])("ignore knots %s", (_, knots) => {
    expect(controlSplineBeziers([P0, P1, P2, P3], 2, knots)).toEqual(controlSplineBeziers([P0, P1, P2, P3], 2));
  });

  // Knot 1 stands twice at degree 1, which would let the curve jump there.
  it("stay in one chain when a knot repeats more often than the degree", () => {
    const points = [P0, P1, P2, P3, P4];
    expect(controlSplineBeziers(points, 1, [0, 0, 1, 1, 2, 3, 3])).toEqual(controlSplineBeziers(points, 1));
  });
});
