/*
 * Watches the speed of two costly steps of the comparison: filling the voxel grid at its finest
 * resolution, and welding points that lie in regular rows.
 */
import { expect, it } from "vitest";

import { seededRandom } from "#foundation/basics/math/seeded-random.ts";
import { compare } from "#test/support/bench/measure.ts";
import { report } from "#test/support/bench/report.ts";
import { reportAgainstYardstick } from "#test/support/bench/yardstick.ts";
import { soupMesh, torusTriangles } from "#test/support/files/sample-meshes.ts";

import { compareMeshDeviation } from "./compare-mesh-deviation.ts";
import { weldExact } from "./weld-exact.ts";

it("fills a grid of 400 cells a side", () => {
  // The second ring takes each point (x, y, z) to (y, z, x), which is a rotation and so leaves its
  // triangles facing outwards.
  const ring = soupMesh(torusTriangles(235));
  // On edge, so that the two fill a cube.
  const standing = { ...ring, positions: ring.positions.map((_, at, all) => all[at - (at % 3) + ((at + 1) % 3)] ?? 0) };
  // Only the time of the volume step is judged, so the samples are kept at their minimum of 100.
  const { iou, timingsMs } = compareMeshDeviation(ring, standing, { tolerance: 0.2, samples: 100, iouResolution: 400 });
  expect(iou).toBeGreaterThan(0);
  reportAgainstYardstick("common volume of two meshes of 110,000 triangles in 400³ cells", timingsMs.iou, 2000);
});

it("welds points on a grid about as quickly as random ones", () => {
  const random = seededRandom(1);
  const scattered = new Float32Array(270_000).map(() => 150 * random());
  // 300 rows of 300 points, 0.5 mm apart at one height: point 301 is (0.5, 0.5, 12.5). No two
  // coincide, and they span about the same 150 mm as the random ones.
  const onGrid = scattered.map(
    (_, at) => [Math.floor(at / 900) / 2, (Math.floor(at / 3) % 300) / 2, 12.5][at % 3] ?? 0,
  );
  const [grid, reference] = compare(
    () => weldExact(onGrid),
    () => weldExact(scattered),
    21,
  );
  report({
    what: "welding 90,000 points of a grid",
    ours: grid.median,
    reference: reference.median,
    referenceIs: "random points",
    limit: 2,
  });
});
