/*
 * Checks that bevels on hole rims follow when the hole step gets more holes. The plate is drilled
 * twice and bevelled, then the drill step is changed to four holes and the later bevel is worked
 * out again on the result.
 */
import { expect, it } from "vitest";

import { stepOf } from "#test/support/kernel/growing-model.ts";
import { blockStep, showModel, type ShownModel } from "#test/support/kernel/shown-model.ts";

const holeAt = (u: number) => ({ kind: "point", u, v: 10 });
/**
 * A simple hole has a cylindrical wall, so every cone is a bevel.
 */
const bevels = (model: ShownModel): number =>
  model.body("plate").faces.filter(({ surface }) => surface === "cone").length;

it.each([
  ["all rims", [0, 1], 4],
  ["one of the rims", [1], 1],
])("bevels the rims of further holes in a step where %s had a bevel", async (_, bevelled, after) => {
  const plate = await showModel(blockStep("plate", [0, 0, 0], [60, 20, 5]));
  const drilled = await plate.with(
    stepOf("hole", "drill", {
      face: plate.face("plate", "plate:top"),
      placements: [holeAt(10), holeAt(20)],
      holeType: "simple",
      diameter: 4,
      extent: { kind: "through" },
    }),
  );
  const edges = bevelled.map((number) => drilled.edge("plate", "plate:top", `drill:wall:${number}`));
  const finished = await drilled.with(stepOf("chamfer", "bevel", { edges, distance: 0.5 }));
  expect(bevels(finished)).toBe(bevelled.length);
  // With both rims chosen the new ones are bevelled too, making 4; a single chosen rim stays the
  // only one.
  const further = await finished.followed("drill", { placements: [10, 20, 30, 40].map(holeAt) });
  expect(bevels(further)).toBe(after);
  expect(further.result.warnings).toEqual({});
});
