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

it("fills a gap between two faces, but none that is wider than asked", () => {
  const [o, a, b, c]: Vec3[] = [
    [0, 0, 0],
    [10, 0, 0],
    [0, 10, 0],
    [0, 0, 10],
  ];
  /** The slanted side goes round by it, and the bottom doesn't. */
  const aside: Vec3 = [5, 5, -0.01];
  const torn = mergeFaceMeshes([face(o, b, a), face(a, aside, c, aside, b, c), face(o, a, c), face(o, c, b)]);
  const whole = withoutGaps(torn, 0.02);
  expect([torn, withoutGaps(torn, 0.005), whole].map(isClosedMesh)).toEqual([false, false, true]);
  expect(whole.triangleFaces).toEqual(whole.triangleFaces.toSorted());
});
