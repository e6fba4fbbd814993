/*
 * Checks the searches for the nearest triangle and the inside test on trees built from loose
 * triangles. The nearest distance is compared with the least over all triangles, the inside test
 * with the formula of an octahedron, and an empty mesh must give an answer too.
 */
import { describe, expect, it } from "vitest";

import { seededRandom } from "#foundation/basics/math/seeded-random.ts";
import { vecDistance, type Vec3 } from "#foundation/basics/math/vec3.ts";

import { triangleOf, type IndexedMesh } from "../indexed-mesh.ts";

import { isInsideByRays } from "./inside-by-rays.ts";
import { closestOnTree, distanceToTree, isNearTree } from "./tree-closest.ts";
import { closestPointOnTriangle } from "./triangle-distance.ts";
import { buildTriangleTree } from "./triangle-tree.ts";

/**
 * No two triangles share a vertex. Positions are rounded to 32 bits, so the expected distances are
 * measured on the mesh, not on the list of coordinates.
 */
const soup = (coordinates: readonly number[]): IndexedMesh => ({
  positions: Float32Array.from(coordinates),
  indices: Uint32Array.from({ length: coordinates.length / 3 }, (_, vertex) => vertex),
});

const numbers = (length: number, make: (at: number) => number): number[] => Array.from({ length }, (_, at) => make(at));

describe("the tree of triangles", () => {
  const random = seededRandom(3);

  // The grid has only the coordinates 0, 10 and 20, so corners often coincide. Equal triangles
  // have equal centres, which no plane can part, so the tree must halve them by number. In the
  // last mesh each triangle is about half the size of the one before, so a cut at the middle
  // splits off just a few.
  it.each([
    ["scattered triangles", numbers(9 * 300, () => 20 * random())],
    ["triangles on a grid, many without area", numbers(9 * 40, () => 10 * Math.floor(3 * random()))],
    ["one triangle many times", numbers(9 * 50, (at) => ((at % 9) * (at % 9)) % 7)],
    ["triangles that make it deep", numbers(9 * 100, (at) => 2 ** (5 - Math.floor(at / 9)) * (1 + random() / 9))],
  ])("finds what trying all finds among %s", (_, coordinates) => {
    const mesh = soup(coordinates);
    const tree = buildTriangleTree(mesh);
    for (let trial = 0; trial < 100; trial++) {
      const point: Vec3 = [30 * random() - 5, 30 * random() - 5, 30 * random() - 5];
      const distances = numbers(coordinates.length / 9, (triangle) => {
        return vecDistance(point, closestPointOnTriangle(point, triangleOf(mesh, triangle)));
      });
      const least = Math.min(...distances);
      expect(distanceToTree(tree, ...point)).toBeCloseTo(least, 9);
      // Compares distances, not triangle numbers, since several triangles may be equally near. A
      // null answer looks up -1, gets undefined and fails.
      expect(distances[closestOnTree(tree, ...point)?.triangle ?? -1]).toBeCloseTo(least, 9);
      // One tree serves all trials, so the triangle remembered from an earlier point must not
      // spoil the answer for a radius just too small.
      expect([0.999, 1.001].map((share) => isNearTree(tree, ...point, share * least))).toEqual([false, true]);
    }
  });

  it("tells inside from outside, however the triangles are turned", () => {
    // Eight faces, one for each choice of signs. Flipping one sign reverses the order of the
    // corners as seen from outside, so half the faces are turned the other way.
    const octahedron = [-1, 1].flatMap((x) =>
      [-1, 1].flatMap((y) => [-1, 1].flatMap((z) => [x, 0, 0, 0, y, 0, 0, 0, z])),
    );
    const tree = buildTriangleTree(soup(octahedron));
    for (let trial = 0; trial < 500; trial++) {
      const [x, y, z] = [2 * random() - 1, 2 * random() - 1, 2 * random() - 1];
      expect(isInsideByRays(tree, x, y, z)).toBe(Math.abs(x) + Math.abs(y) + Math.abs(z) < 1);
    }
  });

  it("finds nothing without triangles", () => {
    const tree = buildTriangleTree(soup([]));
    const answers = [closestOnTree(tree, 0, 0, 0), distanceToTree(tree, 0, 0, 0), isInsideByRays(tree, 0, 0, 0)];
    expect(answers).toEqual([null, Infinity, false]);
  });
});
