/*
 * Checks pointInBody on a box with a box-shaped hole against plain arithmetic, at each point of a
 * lattice.
 */
import { expect, it } from "vitest";

import { vecAdd, vecNormalize, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { boxBody } from "#test/support/view/box-body.ts";

import { pointInBody } from "./point-in-body.ts";

const [outer, cavity] = [boxBody("outer", [0, 0, 0], [8, 8, 8]), boxBody("cavity", [2, 2, 2], [6, 6, 6])];
/**
 * The cavity's indices skip the 24 vertices of the outer box, which come first in the joined
 * positions.
 */
const hollow = {
  ...outer,
  mesh: {
    ...outer.mesh,
    positions: Float32Array.of(...outer.mesh.positions, ...cavity.mesh.positions),
    indices: Uint32Array.of(...outer.mesh.indices, ...cavity.mesh.indices.map((index) => index + 24)),
  },
};

const fromMiddle = (point: Vec3): number => Math.max(...point.map((part) => Math.abs(part - 4)));
const isInWall = (point: Vec3): boolean => fromMiddle(point) > 2 && fromMiddle(point) < 4;
/**
 * Whole coordinates from -1 to 9, so some points lie exactly on a surface: n = 137 gives [4, 0,
 * 0], 4 from the middle and thus not in the wall.
 */
const LATTICE = Array.from({ length: 11 ** 3 }, (_, n): Vec3 => [
  (n % 11) - 1,
  (Math.floor(n / 11) % 11) - 1,
  Math.floor(n / 121) - 1,
]);

it("counts the wall of a hollow body as inside, but neither its surface nor its cavity", () => {
  expect(LATTICE.filter((point) => pointInBody(hollow, point) !== isInWall(point))).toEqual([]);
});

it("isn't misled by rays through corners and edges", () => {
  // About -0.404 on each axis, so a ray going back along this line meets a lattice point, be it a
  // corner or on an edge.
  const back = vecScale(vecNormalize([0.5773, 0.5774, 0.5775]), -0.7);
  const points = LATTICE.map((point) => vecAdd(point, back));
  expect(points.filter((point) => pointInBody(hollow, point) !== isInWall(point))).toEqual([]);
});
