/*
 * Tears the seam between two faces of a tetrahedron and checks when the gap is filled: by its
 * width, or by lying in the plane of a flat face.
 */
import { expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { isClosedMesh } from "#foundation/geometry/triangles/is-closed-mesh.ts";

import { mergeFaceMeshes } from "./merge-face-meshes.ts";
import { withoutGaps } from "./without-gaps.ts";

const face = (...corners: readonly (Vec3 | undefined)[]) => ({
  positions: Float32Array.from(corners.flatMap((corner) => corner ?? [])),
  normals: new Float32Array(3 * corners.length),
  indices: Uint32Array.from(corners.keys()),
});

const [O, A, B, C]: Vec3[] = [
  [0, 0, 0],
  [10, 0, 0],
  [0, 10, 0],
  [0, 0, 10],
];

it("fills a gap between two faces, but none that is wider than asked", () => {
  /** The slanted side goes round by it, and the bottom doesn't. */
  const aside: Vec3 = [5, 5, -0.01];
  // The gap is the triangle of A, aside and B, 0.01 high over its longest side: within 0.02, but
  // beyond 0.005.
  const torn = mergeFaceMeshes([face(O, B, A), face(A, aside, C, aside, B, C), face(O, A, C), face(O, C, B)]);
  const whole = withoutGaps(torn, 0.02, () => false);
  expect([torn, withoutGaps(torn, 0.005, () => false), whole].map(isClosedMesh)).toEqual([false, false, true]);
  // Fillings are sorted in among the triangles of the face beside them, so face numbers still
  // ascend.
  expect(whole.triangleFaces).toEqual(whole.triangleFaces.toSorted());
});

it("completes a flat face that lacks a corner", () => {
  const middle: Vec3 = [5, 5, 0];
  // Real normals are needed here, since the plane and the direction of a filling are judged by
  // them. The missing triangle is 5 high, far beyond the width of 0.02.
  const bottom = { ...face(O, B, middle), normals: Float32Array.from([0, 0, -1, 0, 0, -1, 0, 0, -1]) };
  const torn = mergeFaceMeshes([bottom, face(A, middle, C, middle, B, C), face(O, A, C), face(O, C, B)]);
  const [curved, flat] = [() => false, (index: number) => index === 0].map((isFlat) => withoutGaps(torn, 0.02, isFlat));
  expect([curved, flat].map((mesh) => mesh && isClosedMesh(mesh))).toEqual([false, true]);
});
