/*
 * Times a 20 by 20 linear pattern of a filleted cube and reports it against a reference taken from
 * meshing the single cube.
 */
import { expect, it } from "vitest";

import { report } from "#test/support/bench/report.ts";
import { stepOf } from "#test/support/kernel/growing-model.ts";
import { blockStep, showModel, worldAxis } from "#test/support/kernel/shown-model.ts";

const roundedCube = (size: number) =>
  showModel(
    blockStep("cube", [0, 0, 0], [size, size, size]),
    stepOf("fillet", "round", { edges: [], rules: [{ kind: "convex", bodyId: "body:cube" }], radius: 1 }),
  );
/**
 * Cubes 10 wide at a spacing of 15 stay 5 apart.
 */
const row = (axis: "X" | "Y") => ({ direction: worldAxis(axis), count: 20, spacing: 15 });

it("shows 400 copies of a rounded cube within five times the meshing of one, plus a second", async () => {
  // The result is dropped: this run takes first-time costs before the timed part.
  await roundedCube(9);
  const cube = await roundedCube(10);
  const start = performance.now();
  const copies = await cube.with(
    stepOf("pattern", "copies", { bodyIds: ["body:cube"], pattern: { kind: "linear", ...row("X"), second: row("Y") } }),
  );
  const ours = performance.now() - start;
  // The source counts too, with 399 copies beside it.
  expect(copies.result.bodies).toHaveLength(400);
  // In milliseconds: a meshing of 40 would give 1200.
  const reference = 5 * cube.result.stats.tessellateMs + 1000;
  report({ what: "400 copies, step to mesh", ours, reference, referenceIs: "five meshings and a second", limit: 1 });
});
