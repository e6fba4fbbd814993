/*
 * Measures the time the path check needs for itself, without the kernel, on 24 screws and three
 * stacked plates. The shapes are built in a kernel session, and a wrapper around the clearance
 * query adds up the time spent waiting for answers. That sum is taken off the check's total. The
 * result must be ok and complete first, since a search that stopped early would have done less
 * work.
 */
import { expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { BodyTransformContext } from "#foundation/model/body-transforms/body-transforms.ts";
import { explodeSceneFor } from "#foundation/model/explode/scene/explode-scene.ts";
import type { KernelClient } from "#kernel/client/kernel-client.ts";
import { measureClearance } from "#kernel/queries/clearance.ts";
import { report } from "#test/support/bench/report.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { shapeSteps, type MakeShape } from "#test/support/kernel/shape-steps.ts";
import { boxModel } from "#test/support/values/explode-model.ts";
import { explodeStepOf } from "#test/support/values/explode-steps.ts";

import { clearanceOf } from "../clearance/pair-overlap.ts";

import { checkExplodePaths } from "./check-paths.ts";

/**
 * Eight columns 15 mm apart in three rows 20 mm apart. For n = 9 this gives x = 25 and y = 30, and
 * the last hole, at 115 and 50, is still inside the plate of 125 by 60.
 */
const HOLES = Array.from({ length: 24 }, (_, n): Vec3 => [10 + 15 * (n % 8), 10 + 20 * Math.floor(n / 8), 0]);
const at = ([x, y]: Vec3, z: number): Vec3 => [x, y, z];

/** 0.2 mm around each screw. */
const plate =
  (z: number): MakeShape =>
  ({ box, cut, cylinder }) =>
    HOLES.reduce((body, hole) => cut(body, cylinder(1.7, 6, at(hole, z - 1))), box([125, 60, 4], [0, 0, z]));
/**
 * The shaft reaches 0.5 mm into the head, so the two fuse into one body. The head starts at 12,
 * the top of the uppermost plate.
 */
const screw =
  (hole: Vec3): MakeShape =>
  ({ cylinder, fuse }) =>
    fuse(cylinder(1.5, 12.5, at(hole, 0)), cylinder(3, 2, at(hole, 12)));

it("checks 24 screws through three plates within its budget", { timeout: 600_000 }, async () => {
  const plates = [0, 4, 8].map((z, n): [string, MakeShape] => [`Plate ${n}`, plate(z)]);
  const screws = HOLES.map((hole, n): [string, MakeShape] => [`Screw ${n}`, screw(hole)]);
  const features = shapeSteps(Object.fromEntries([...plates, ...screws]));
  const session = await openKernelSession({ operations: { measureClearance } });
  const { bodies } = await session.evaluate(features);
  const corners = bodies.map(({ id, min, max }) => [id, [min, max]] as const);
  // The corners give boxModel its boxes. The evaluated bodies come after the spread, so they
  // replace the ones it made.
  const context: BodyTransformContext = { ...boxModel(Object.fromEntries(corners)), bodies };
  let kernelMs = 0;
  // Adding up single waits is only right because the check awaits each answer before it asks
  // again. Overlapping queries would be counted twice.
  const kernel: Pick<KernelClient, "measureClearance"> = {
    async measureClearance(history, request) {
      const start = performance.now();
      const answer = await session.measureClearance(history, request);
      kernelMs += performance.now() - start;
      return answer;
    },
  };
  // The screws go first, as their heads lie on the top plate, and the plates follow from the top
  // down. Plate 0 stays.
  const steps = [
    ...HOLES.map((_, n) => explodeStepOf(`Screw ${n}`, { distance: 40 })),
    explodeStepOf("Plate 2", { distance: 20 }),
    explodeStepOf("Plate 1", { distance: 10 }),
  ];
  const view = { id: "v", name: "v", steps };
  const result = await checkExplodePaths(explodeSceneFor(context), view, clearanceOf(kernel, features));
  expect(result).toMatchObject({ ok: true, complete: true });
  report({
    what: `Path check of 24 screws through three plates, own work`,
    ours: result.ms - kernelMs,
    reference: kernelMs,
    referenceIs: `its ${result.exactCalls} queries, of 4000`,
    limit: 0.3,
  });
});
