/*
 * Checks that joinCorners merges the separate corners of triangles without losing a triangle, and
 * that the same tiny distance keeps surfaces of a closed mesh apart but is bridged in an open one.
 */
import { expect, it } from "vitest";

import { joinCorners } from "./join-corners.ts";

/** Tetrahedra with their tips at these heights, each triangle with corners of its own. */
const tetrahedra = (...tips: readonly number[]) => {
  const positions = tips.flatMap((tip) => {
    const corners = [0, 0, tip, 9, 0, tip + 9, 0, 9, tip + 9, -9, -9, tip + 9];
    return [0, 1, 2, 0, 2, 3, 0, 3, 1, 3, 2, 1].flatMap((at) => corners.slice(3 * at, 3 * at + 3));
  });
  return {
    positions: Float32Array.from(positions),
    indices: Uint32Array.from({ length: 12 * tips.length }, (_, i) => i),
  };
};

// Two tetrahedra bring 24 corners, which become 8, so the near tips stay apart.
it.each([
  { mesh: "a closed one, where surfaces come as near as 0.00005 mm", ...tetrahedra(0, 0.000_05), at: [], corners: 8 },
  {
    mesh: "an open one, whose corners miss each other by as much",
    ...tetrahedra(0),
    at: [2, 11],
    corners: 4,
  },
])("joins the corners of $mesh", ({ positions, indices, at, corners }) => {
  // Entries 2 and 11 are the heights of the tip in the first two triangles; the third keeps its
  // own.
  for (const coordinate of at) positions[coordinate] = (positions[coordinate] ?? 0) + 0.000_05;
  const joined = joinCorners({ positions, indices });
  expect(joined.positions.length / 3).toBe(corners);
  expect(joined.sourceTriangles.length).toBe(indices.length / 3);
});
