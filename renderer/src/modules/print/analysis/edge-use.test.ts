/*
 * Checks the edge counts on bare index lists, since positions play no part in them.
 */
import { expect, it } from "vitest";

import { meshEdgeCheck } from "./edge-use.ts";

const tetrahedron = (a: number, b: number, c: number, d: number) => [a, c, b, a, b, d, b, c, d, c, a, d];

// The flipped side turns 0, 2, 1 into 0, 1, 2, so its three edges run the same way as their
// neighbours'. Two tetrahedra on edge 0–1 use it four times.
it.each([
  ["nothing", [], [0, 0, 0]],
  ["one triangle", [0, 1, 2], [3, 0, 0]],
  ["a tetrahedron", tetrahedron(0, 1, 2, 3), [0, 0, 0]],
  ["one with a flipped side", tetrahedron(0, 1, 2, 3).with(1, 1).with(2, 2), [0, 0, 3]],
  ["two that share an edge", [...tetrahedron(0, 1, 2, 3), ...tetrahedron(0, 1, 4, 5)], [0, 1, 0]],
])("counts the faulty edges of %s", (_, indices, faults) => {
  const [boundaryEdges, nonManifoldEdges, inconsistentEdges] = faults;
  expect(meshEdgeCheck({ indices: Uint32Array.from(indices) })).toEqual({
    watertight: faults.every((count) => count === 0),
    boundaryEdges,
    nonManifoldEdges,
    inconsistentEdges,
  });
});
