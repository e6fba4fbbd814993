/*
 * Times distance estimates between kernel-built bodies and a very dense ring mesh, against limits
 * scaled by a yardstick. The three timings share one ring and run in a fixed order: the first
 * bears the cost of building the ring's triangle tree, while the later ones measure the search
 * with that tree kept. No `distance` function is passed, which forces the estimate.
 */
import { expect, it } from "vitest";

import { boxAround } from "#foundation/geometry/box3.ts";
import type { ReferenceMesh } from "#foundation/model/reference-mesh/reference-mesh.ts";
import { reportAgainstYardstick } from "#test/support/bench/yardstick.ts";
import { torus } from "#test/support/files/sample-meshes.ts";
import { blockStep, primitiveStep, showModel } from "#test/support/kernel/shown-model.ts";
import { onXY } from "#test/support/kernel/solid-steps.ts";

import { buildMeasurement } from "./build-measurement.ts";

it("estimates the distance of bodies to a mesh of 500,000 triangles", async () => {
  const { points, corners } = torus(500);
  const [min, max] = boxAround(points);
  const positions = Float32Array.from(points.flat());
  const ring: ReferenceMesh = {
    id: "ring",
    name: "Ring",
    fileName: "",
    hidden: false,
    min,
    max,
    transform: { dx: 0, dy: 0, dz: 0 },
    positions,
    normals: positions,
    indices: Uint32Array.from(corners.flat()),
  };
  // Guards the size that the test's name and its limits rely on.
  expect(corners).toHaveLength(500_000);
  // The plate starts 1 mm above the ring's highest point. The ball's centre is 12 mm beyond the
  // ring's greatest x with a radius of 10, which leaves about 2 mm.
  const { result } = await showModel(
    blockStep("plate", [min[0], min[1], max[2] + 1], [max[0], max[1], max[2] + 3]),
    primitiveStep("ball", "sphere", { center: [max[0] + 12, 0, 0], plane: onXY(-10), radius: 10 }),
    primitiveStep("axle", "cylinder", { plane: onXY(-20), radius: 3, height: 40 }),
  );
  const timeTo = (id: string): number => {
    const start = performance.now();
    const refs = [
      { kind: "body", bodyId: `body:${id}` },
      { kind: "mesh", meshId: "ring" },
    ] as const;
    const measurement = buildMeasurement(refs, { bodies: result.bodies, referenceMeshes: [ring] });
    // A value of 0 or a missing value would make the timing meaningless. The bound is a little
    // under the plate's gap of 1 mm, as the estimate works on triangles.
    expect(measurement?.values[0]?.value).toBeGreaterThan(0.9);
    return performance.now() - start;
  };
  reportAgainstYardstick("the first estimate, from a plate above the ring", timeTo("plate"), 1500);
  reportAgainstYardstick("the next, from a ball beside it", timeTo("ball"), 100);
  // Equally near all round, so that little is pruned.
  reportAgainstYardstick("the next, from an axle through it", timeTo("axle"), 100);
});
