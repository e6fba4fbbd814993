/*
 * Checks the search between two trees against the plain minimum over all pairs of their triangles.
 * Random triangles are strewn in two cubes, the second moved one unit further along X with each
 * trial, so that the trees go from overlapping to apart.
 */
import { expect, it } from "vitest";

import { seededRandom } from "#foundation/basics/math/seeded-random.ts";

import { nearestBetweenTrees } from "./tree-distance.ts";
import { triangleDistance } from "./triangle-distance.ts";
import { buildTriangleTree, triangleOfTree, type TriangleTree } from "./triangle-tree.ts";

const random = seededRandom(7);

/** Triangles of about a size, strewn about a place on the X axis. */
function strewn(count: number, size: number, x: number): TriangleTree {
  const positions = Array.from({ length: count }, () => {
    const middle = [x + 20 * random(), 20 * random(), 20 * random()];
    // Each corner strays from the middle by at most half of `size` along each axis.
    return [0, 1, 2].flatMap(() => middle.map((part) => part + size * (random() - 0.5)));
  }).flat();
  const indices = Uint32Array.from({ length: 3 * count }, (_, at) => at);
  return buildTriangleTree({ positions: Float64Array.from(positions), indices });
}

const trianglesOf = (tree: TriangleTree) =>
  Array.from({ length: tree.triangleCount }, (_, at) => triangleOfTree(tree, at));

it("finds the distance that trying all pairs of triangles finds", () => {
  for (let trial = 0; trial < 40; trial += 1) {
    const [a, b] = [strewn(12, 30 * random(), 0), strewn(40, 4 * random(), trial)];
    const all = trianglesOf(a).flatMap((one) => trianglesOf(b).map((other) => triangleDistance(one, other).distance));
    const distance = Math.min(...all);
    const least = expect.closeTo(distance, 5);
    // Asked both ways round, since the order of the trees steers which one is split.
    expect([nearestBetweenTrees(a, b)?.distance, nearestBetweenTrees(b, a)?.distance]).toEqual([least, least]);
    // A limit just under the distance must find nothing, one just over it the same distance. Where
    // triangles cross, the lower limit is negative, which no pair can beat.
    expect(nearestBetweenTrees(a, b, distance - 0.01)).toBeNull();
    expect(nearestBetweenTrees(a, b, distance + 0.01)?.distance).toEqual(least);
  }
});

it("finds none without triangles", () => {
  expect(nearestBetweenTrees(strewn(0, 1, 0), strewn(1, 1, 0))).toBeNull();
});
