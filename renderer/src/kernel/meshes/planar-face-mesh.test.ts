/*
 * Feeds planarFaceMesh with outlines built from plain corner lists and counts the indices that
 * come back. Both cases are degenerate: one outline crosses itself slightly, the other has holes
 * that share corners with the rim.
 */
import { expect, it } from "vitest";

import { loadMeshLibrary } from "#kernel/library/mesh-library.ts";

import { planarFaceMesh } from "./planar-face-mesh.ts";

type Corners = readonly (readonly [x: number, y: number])[];

const outline = (corners: Corners) =>
  corners.map(([x, y], index) => {
    // The modulo leads the last corner back to the first, so the outline closes.
    const [nextX, nextY] = corners[(index + 1) % corners.length] ?? [0, 0];
    return Float32Array.of(x, y, 0, nextX, nextY, 0);
  });

it("meshes a face that runs out into a cusp, where the chords of two arcs cross by a hair", async () => {
  const corners = [
    [-4.2569, 4.8731],
    [-5.1751, 4.8237],
    [-5.1897, 4.8564],
    [-4.8624, 4.1284],
    [-3.0553, 1.5091],
    [0.1284, -0.8624],
    [0.8564, -1.1897],
    [0.8237, -1.1751],
    [3.4351, 2.7825],
  ] as const;
  const { triangulate } = await loadMeshLibrary();
  // One simple outline with nine corners gives 9 − 2 = 7 triangles.
  expect(planarFaceMesh([0, 0, 1], outline(corners), triangulate)?.indices).toHaveLength(3 * 7);
});

it("meshes a face whose holes touch its rim and each other in corners, as between chamfers that meet", async () => {
  const rim: Corners = [
    [0, 0],
    [10, 0],
    [10, 10],
    [0, 10],
  ];
  const holes: readonly Corners[] = [
    [
      [0, 0],
      [5, 5],
      [2, 5],
    ],
    [
      [5, 5],
      [8, 5],
      [8, 8],
    ],
  ];
  const { triangulate } = await loadMeshLibrary();
  // Ten corners in three outlines give 10 + 2 · 3 − 4 = 12 triangles at first; those that collapse
  // at shared corners don't count below.
  const mesh = planarFaceMesh([0, 0, 1], [rim, ...holes].flatMap(outline), triangulate);
  // All in all it is one outline with ten sides.
  expect(mesh?.indices).toHaveLength(3 * 8);
});
