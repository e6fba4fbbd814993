/*
 * Tests the path check on models made of plain boxes. The shared helper builds the model, answers
 * clearance queries from the same boxes instead of a kernel and runs the check, so the expected
 * volumes can be worked out from the corners. The cases cover blocked, carried, press-fitted,
 * turning and spreading parts, and checks that stop early.
 */
import { expect, it } from "vitest";

import type { ExplodeStep } from "#foundation/model/explode/explode-view.ts";
import { explodeSceneFor } from "#foundation/model/explode/scene/explode-scene.ts";
import { stepOf } from "#test/support/kernel/growing-model.ts";
import { boxModel } from "#test/support/values/explode-model.ts";
import { explodeStepOf } from "#test/support/values/explode-steps.ts";
import { boxClearance } from "#test/support/values/overlapping-boxes.ts";

import { clearanceOf } from "../clearance/pair-overlap.ts";

import { checkExplodePaths, type PathCheckOptions } from "./check-paths.ts";

type Model = Parameters<typeof boxModel>;

/**
 * A spread of 0 leaves auto out of the view altogether, so the steps are all there is to check.
 */
function check([boxes, fields]: Model, steps: readonly ExplodeStep[], options: PathCheckOptions = {}, spread = 0) {
  const context = boxModel(boxes, fields);
  const measure = clearanceOf({ measureClearance: boxClearance(context.bodies) }, []);
  const view = { id: "v", name: "v", steps, ...(spread > 0 && { auto: { amount: spread } }) };
  return checkExplodePaths(explodeSceneFor(context), view, measure, options);
}

/**
 * The shelf hangs 10 mm above the block and covers its whole top. At most they can share 10 × 10 ×
 * 3 = 300 mm³.
 */
const shelf: Model[0] = {
  block: [
    [0, 0, 0],
    [10, 10, 10],
  ],
  shelf: [
    [0, 0, 20],
    [30, 30, 23],
  ],
};

it("tells which step drives which part through what, and after how long a way", async () => {
  // Ends with the block at 40 to 50, clear above the shelf, so looking only at the start and the
  // end would miss the clash.
  const lift = explodeStepOf("block", { distance: 40 });
  // The first step moves the shelf by nothing. It is there so that the clash has to be reported
  // for step 1, not 0.
  const { ok, violations } = await check(
    [shelf],
    [explodeStepOf("shelf", { direction: [0, 0, -1], distance: 0 }), lift],
  );
  expect([ok, violations]).toEqual([
    false,
    [
      expect.objectContaining({
        step: 1,
        moving: "component:block",
        other: "component:shelf",
        message: expect.stringMatching(
          /^Lift block: block is blocked by shelf \([\d.]+ mm³ after (?:1\d|2\d|3\d)\.\d mm\)$/u,
        ),
      }),
    ],
  ]);
  // One more than the 300 mm³ they can share, so the same lift passes, although the pair was
  // looked at.
  expect(await check([shelf], [lift], { clashVolume: 301 })).toMatchObject({ ok: true, pairsChecked: 1 });
});

it("lets a lid leave together with its screw, whose head lies on it", async () => {
  const lid: Model[0] = {
    lid: [
      [0, 0, 0],
      [20, 20, 4],
    ],
    "body:screw": [
      [8, 8, 4],
      [12, 12, 7],
    ],
  };
  // Ties the fastener to a face of the lid. Only the lid has a step, so its screw has to travel
  // with it.
  const plane = { kind: "face", face: { bodyId: "lid", key: "top" } };
  const fields = { loose: ["body:screw"], features: [stepOf("fastener", "screw", { plane })] };
  expect(await check([lid, fields], [explodeStepOf("lid", { distance: 40 })])).toMatchObject({ ok: true });
});

/**
 * The bar reaches 30 mm to either side of the origin and the post starts at 20, so the post is hit
 * only while the bar turns.
 */
const bar: Model[0] = {
  bar: [
    [-30, -2, 0],
    [30, 2, 4],
  ],
  post: [
    [-2, 20, 0],
    [2, 24, 4],
  ],
};

// After 180, 360 or −720 degrees the bar covers the same place as before, and after 350 nearly so.
// Only the way between shows the clash.
it.each([90, 180, 350, 360, -720])("sees what a bar sweeps that turns by %d°", async (angle) => {
  const turn = explodeStepOf("bar", { distance: 0, rotate: { axis: [0, 0, 1], angle } });
  expect(await check([bar], [turn])).toMatchObject({ ok: false, violations: [{ otherName: "post" }] });
});

it("sees a part that is driven through the one that carries it", async () => {
  const inside: Model = [
    {
      ...shelf,
      cart: [
        [0, 0, -5],
        [10, 10, 0],
      ],
    },
    { inside: { block: "shelf" } },
  ];
  // The block rides along with the shelf that carries it, so their gap stays the same.
  expect(await check(inside, [explodeStepOf("shelf", { distance: 50 })])).toMatchObject({ ok: true });
  // Moved alone, the block runs into its own carrier, which must not be exempt.
  expect(await check(inside, [explodeStepOf("block", { distance: 50 })])).toMatchObject({ ok: false });
});

it("takes a press fit for granted, but not more of it", async () => {
  const fit: Model = [
    {
      hub: [
        [0, 0, 0],
        [20, 20, 10],
      ],
      pin: [
        [5, 5, 9],
        [8, 8, 20],
      ],
    },
  ];
  // The pin is 3 by 3 and starts 1 mm inside the hub: 3 × 3 × 1 = 9 mm³ at rest.
  const baseline = [{ a: "component:hub", b: "component:pin", volume: 9 }];
  expect(await check(fit, [explodeStepOf("pin")])).toMatchObject({ ok: true, baseline });
  // Pushed 3 mm further in, the pin shares up to 36 mm³, well above the 9 at rest plus the default
  // tolerance of 0.5.
  const deeper = explodeStepOf("pin", { direction: [0, 0, -1], distance: 3 });
  expect(await check(fit, [deeper])).toMatchObject({
    ok: false,
    baseline,
    violations: [{ travel: expect.any(Number) }],
  });
});

it("sees a large part overtake a small one while all parts spread", async () => {
  const row: Model[0] = {
    anchor: [
      [-16, -100, 0],
      [-14, 100, 2],
    ],
    rail: [
      [9, -100, 0],
      [11, 100, 2],
    ],
    cube: [
      [14, -1, 0],
      [16, 1, 2],
    ],
  };
  // The spread is no step, hence −1. It has no distance of its own either, so the travel is 0.
  const clash = { step: -1, stepName: "Automatic spread", movingName: "rail", otherName: "cube", travel: 0 };
  expect(await check([row], [], {}, 1)).toMatchObject({ ok: false, violations: [clash] });
});

it("never calls a check free that it didn't finish", async () => {
  // The block ends at 15 to 25, inside the shelf. The single call allowed goes to the free start,
  // so the clash is not found, yet the result may not be ok.
  const lift = [explodeStepOf("block", { distance: 15 })];
  expect(await check([shelf], lift, { maxExactCalls: 1 })).toMatchObject({ ok: false, complete: false, exactCalls: 1 });
  // The signal is aborted before the check begins, so not one query is made.
  expect(await check([shelf], lift, { signal: AbortSignal.abort() })).toMatchObject({
    ok: false,
    complete: false,
    cancelled: true,
    exactCalls: 0,
  });
  // So many turns split into more pieces than calls are allowed. The check then compares no pairs,
  // and the empty list of violations must not pass for a free path.
  const spin = explodeStepOf("block", { rotate: { axis: "auto", angle: 1e12 } });
  expect(await check([shelf], [spin])).toMatchObject({ ok: false, complete: false, violations: [] });
});
