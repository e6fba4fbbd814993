/*
 * Generates steps for small models built of boxes and checks which part stays, in what order the
 * others leave, and which of them share a step. `generate` uses one set of boxes both for the
 * scene and for measuring clearance, so what the search runs into is what the scene shows. The
 * last test builds a unit by hand and calls the exit helpers directly.
 */
import { expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { explodeSceneFor, type ExplodeUnit } from "#foundation/model/explode/scene/explode-scene.ts";
import { boxModel } from "#test/support/values/explode-model.ts";
import { boxClearance } from "#test/support/values/overlapping-boxes.ts";

import { clearanceOf } from "../clearance/pair-overlap.ts";

import { travelUntilBlocked } from "./exit-probe.ts";
import { exitDirections, travelToClear } from "./exits.ts";
import { generateExplodeSteps } from "./generate-steps.ts";

type Model = Parameters<typeof boxModel>;
/**
 * Turns a corner and a size into the lowest and highest corner: `slab(5, 5, 12, [4, 4, 20])` spans
 * [5, 5, 12] to [9, 9, 32].
 */
const slab = (x: number, y: number, z: number, size: Vec3 = [10, 10, 5]): readonly [Vec3, Vec3] => [
  [x, y, z],
  [x + size[0], y + size[1], z + size[2]],
];

function generate(...model: Model) {
  const context = boxModel(...model);
  const measure = clearanceOf({ measureClearance: boxClearance(context.bodies) }, []);
  return generateExplodeSteps(explodeSceneFor(context), travelUntilBlocked(measure));
}

it("takes fasteners first, puts alike ones in one step, and lets the largest part stay", async () => {
  const { datum, steps, notes } = await generate({
    Base: slab(0, 0, 0, [60, 60, 10]),
    Plate: slab(0, 0, 10, [60, 60, 2]),
    "Screw 1": slab(5, 5, 12, [4, 4, 20]),
    "Screw #2": slab(50, 5, 12, [4, 4, 20]),
    "screw (3)": slab(5, 50, 12, [4, 4, 20]),
  });
  expect([datum, notes]).toEqual(["component:Base", []]);
  // The three names differ in numbering and case, yet all come down to "screw" when compared. The
  // step is named after the first to leave.
  expect(steps.map(({ name, unitKeys, direction }) => [name, unitKeys.length, direction])).toEqual([
    ["Screw ×3", 3, [0, 0, 1]],
    ["Plate", 1, [0, 0, 1]],
  ]);
});

it("forces out what is shut in, through as few parts as possible, and says so", async () => {
  const walls = {
    floor: slab(0, 0, 0, [30, 30, 5]),
    roof: slab(0, 0, 25, [30, 30, 5]),
    left: slab(0, 0, 5, [5, 30, 20]),
    right: slab(25, 0, 5, [5, 30, 20]),
    front: slab(5, 0, 5, [20, 5, 20]),
    back: slab(5, 25, 5, [20, 5, 20]),
  };
  const { steps } = await generate({ ...walls, core: slab(10, 10, 10) });
  // The walls leave one after the other, which frees the core.
  expect(steps.some(({ forced }) => forced)).toBe(false);

  // A block around the pin leaves it only ways through the block, which stays.
  const caught = await generate({ Base: slab(0, 0, 0, [30, 30, 30]), Pin: slab(10, 10, 10) });
  // One of the two parts stays, so one step is due even though no way is free. Without the
  // fallback to the least blocked way the list would be empty.
  expect(caught.steps).toHaveLength(1);
});

it("takes a sub-assembly off as a whole, and then apart", async () => {
  const { steps, datum } = await generate(
    {
      base: slab(0, 0, 0, [80, 80, 10]),
      frame: slab(0, 0, 10, [40, 40, 5]),
      wheel: slab(5, 5, 15, [30, 30, 3]),
      cap: slab(5, 5, 18, [30, 30, 3]),
    },
    { inside: { wheel: "frame", cap: "frame" } },
  );
  // The frame carries the wheel and the cap, so neither may leave before it. The cap lies on the
  // wheel and goes first.
  expect([datum, steps.map(({ name }) => name)]).toEqual(["component:base", ["frame", "cap", "wheel"]]);
});

it("lifts a lid straight off, though a boss tilts its normal, and not for miles", () => {
  const unit: ExplodeUnit = {
    key: "lid",
    ref: null,
    name: "lid",
    ownBodyIds: ["lid"],
    riderIds: [],
    bodyIds: ["lid"],
    bounds: { min: [0, 0, 20], max: [60, 40, 25] },
    path: [],
    shape: { center: [30, 20, 22], kind: "flat", major: [1, 0, 0], minor: [0.087, 0, 0.9962] },
    jointAxis: null,
    fastener: false,
    grounded: false,
  };
  // The normal leans about 5° from Z, but the first direction tried must be exactly Z.
  expect(exitDirections(unit, [30, 20, 10])[0]).toEqual([0, 0, 1]);
  // The lid rests on the box below at height 20, so the gap of 2 is all it needs. Clearing it
  // sideways would take 62 / 1e-7, or 620 million.
  expect(travelToClear(unit.bounds, [1e-7, 0, 1], { min: [0, 0, 0], max: [60, 40, 20] }, 2)).toBe(2);
});
