/*
 * Checks which corners get welded near the limit of the tolerance, which triangles are dropped,
 * and whether shared corners are found far from the origin. The meshes start with a vertex of its
 * own for every corner, so any sharing in the result comes from the welding.
 */
import { expect, it } from "vitest";

import { weldMesh, type TriangleMesh } from "./weld-mesh.ts";

const soup = (coordinates: readonly number[]): TriangleMesh => ({
  positions: Float64Array.from(coordinates),
  indices: Uint32Array.from({ length: coordinates.length / 3 }, (_, index) => index),
});

it.each([
  { apart: 0.000_09, vertices: 4 },
  { apart: -0.000_09, vertices: 4 },
  { apart: 0.000_11, vertices: 5 },
])("leaves $vertices vertices of two triangles whose corners are $apart mm apart", ({ apart, vertices }) => {
  // Only the fourth corner is off; the third and fifth are equal. 5 / 1e-4 is 50000, a cell's
  // border, so the negative offset falls into the neighbouring cell.
  const { positions } = weldMesh(soup([5, 5, 5, 6, 5, 5, 5, 6, 5, 5 + apart, 5, 5, 5, 6, 5, 4, 5, 5]));
  expect(positions.length / 3).toBe(vertices);
  expect([...positions.subarray(0, 3)]).toEqual([5, 5, 5]);
});

it("drops a triangle that loses a corner, and says where the others came from", () => {
  // Two corners of the second triangle join in vertex 0, so it goes.
  const welded = weldMesh(soup([0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0, 0, 0, 0, 1e-5, 1, 0, 0, 1, 0, 0, 1, 1, 0, 0, 1, 0]));
  expect([...welded.indices]).toEqual([0, 1, 2, 1, 3, 2]);
  expect([...welded.sourceTriangles]).toEqual([0, 2]);
});

it.each([1e-4, 0])("finds every shared corner of a sheet far from the origin at a tolerance of %d", (tolerance) => {
  const corners = [0, 0, 1, 0, 1, 1, 0, 0, 1, 1, 0, 1];
  const coordinates = Array.from({ length: 40 * 40 * 6 }, (_, at) => {
    const [square, corner] = [Math.floor(at / 6), at % 6];
    return [(square % 40) + (corners[2 * corner] ?? 0), Math.floor(square / 40) + (corners[2 * corner + 1] ?? 0), -5e4];
  });
  const welded = weldMesh(soup(coordinates.flat()), tolerance);
  // 40 squares in a row have 41 corners.
  expect(welded.positions.length / 3).toBe(41 * 41);
  expect(Array.from(welded.indices, (at) => Array.from(welded.positions.subarray(3 * at, 3 * at + 3)))).toEqual(
    coordinates,
  );
});
