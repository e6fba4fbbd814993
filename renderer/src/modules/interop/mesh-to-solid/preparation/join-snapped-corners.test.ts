/*
 * Checks that corners which snapping has brought together are merged in both meshes alike, and
 * that a mesh without such corners comes back untouched.
 */
import { expect, it } from "vitest";

import { triangleCount } from "#foundation/geometry/triangles/indexed-mesh.ts";
import { MeshEdges } from "#foundation/geometry/triangles/mesh-edges.ts";
import { signedVolume } from "#foundation/geometry/triangles/mesh-volume.ts";

import { joinSnappedCorners } from "./join-snapped-corners.ts";

/** A pyramid whose third corner is doubled; between the two stands a pair of slivers. */
const INDICES = Uint32Array.of(0, 2, 1, 0, 3, 2, 0, 1, 4, 1, 2, 4, 2, 3, 4, 3, 0, 4);
const pyramid = (doubled: readonly [number, number]) => ({
  positions: Float32Array.of(0, 0, 0, 9, 0, 0, 9, 9, 0, ...doubled, 0, 0, 0, 9),
  indices: INDICES,
});

it("drops the slivers between corners that have come to lie together, and stays closed", () => {
  const before = pyramid([8.999, 9]);
  const joined = joinSnappedCorners(pyramid([9, 9]), before);
  expect([triangleCount(joined.snapped), triangleCount(joined.before)]).toEqual([4, 4]);
  expect(new MeshEdges(joined.snapped).isClosedManifold()).toBe(true);
  // Half a 9 by 9 square under a height of 9 gives 40.5 * 9 / 3 = 121.5.
  expect(signedVolume(joined.snapped)).toBeCloseTo(121.5, 4);
  // Here the gap is 0.001, far more than the welding distance, so the very same object is
  // returned.
  expect(joinSnappedCorners(before, before).snapped).toBe(before);
});
