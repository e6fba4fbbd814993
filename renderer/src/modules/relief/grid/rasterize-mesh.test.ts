/*
 * Checks which of several surfaces over a sample is returned.
 */
import { expect, it } from "vitest";

import { principalPlaneFrame } from "#foundation/model/references/plane-frame.ts";
import { boxTriangles, moved, soupMesh } from "#test/support/files/sample-meshes.ts";

import { rasterizeMesh } from "./rasterize-mesh.ts";

// Above the plane at -1 the surfaces lie at 1, 3, 6 and 8, of which 3 and 8 face up. Percentile 75
// takes rank 3 of all four, so 6, but rank ceil(1.5) = 2 of the two, so 8.
it.each([
  ["XY", "up", 100, 8],
  ["XY", "up", 50, 3],
  ["XY", "any", 0, 1],
  ["XY", "any", 75, 6],
  ["XZ", "up", 0, 3],
  ["YZ", "up", 75, 8],
] as const)(
  "takes one of the surfaces of two cubes, on edges too: %s, %s, percentile %i",
  (plane, facing, percentile, height) => {
    const frame = principalPlaneFrame(plane, -1);
    const [dx, dy, dz] = frame.normal;
    const upper = moved(boxTriangles(2), ([x, y, z]) => [x + 5 * dx, y + 5 * dy, z + 5 * dz]);
    const mesh = { ...soupMesh([...boxTriangles(2), ...upper]), offset: [0, 0, 0] } as const;
    const { heights, covered } = rasterizeMesh({ nx: 5, ny: 5, px: 1, u0: -1, v0: -1 }, frame, mesh, {
      percentile,
      facing,
    });
    // A side of 2 at px 1 covers 3 × 3 samples, rim included.
    expect(covered).toBe(9);
    expect(new Set(heights)).toEqual(new Set([NaN, height]));
  },
);
