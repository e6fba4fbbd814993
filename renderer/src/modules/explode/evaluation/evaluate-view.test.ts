/*
 * Checks where exploded views put the bodies of a small box model, by evaluating them at chosen
 * positions and reading the resulting matrices. The cases cover the order and easing of steps,
 * bodies carried along with others, screws, turned axes, and a view on top of a joint pose. The
 * last case goes through the transform source, and so covers finding a view by name and the texts
 * of refusals too.
 */
import { expect, it } from "vitest";

import { transformPointBy, rigidTransformOf } from "#foundation/geometry/placement.ts";
import { poseTransformSource } from "#foundation/model/assembly/pose-source.ts";
import { registerBodyTransformSource } from "#foundation/model/body-transforms/body-transforms.ts";
import type { ExplodeView } from "#foundation/model/explode/explode-view.ts";
import { explodeSceneFor } from "#foundation/model/explode/scene/explode-scene.ts";
import { stepOf } from "#test/support/kernel/growing-model.ts";
import { jointOf } from "#test/support/values/assemblies.ts";
import { boxModel } from "#test/support/values/explode-model.ts";
import { explodeStepOf } from "#test/support/values/explode-steps.ts";
import { near } from "#test/support/values/near.ts";

import { evaluateExplodeView } from "./evaluate-view.ts";
import { explodeTransformSource } from "./explode-source.ts";

/**
 * Lower and upper corners of a plate, a block on it and a tall rod on the block. Their middles are
 * [50, 50, 5], [50, 50, 20] and [50, 50, 55], from which the expected trails start.
 */
const boxes = {
  base: [
    [0, 0, 0],
    [100, 100, 10],
  ],
  arm: [
    [40, 40, 10],
    [60, 60, 30],
  ],
  tip: [
    [45, 45, 30],
    [55, 55, 80],
  ],
} as const;
const view = (steps: ExplodeView["steps"], fields: Partial<ExplodeView> = {}): ExplodeView => ({
  id: "explode-1",
  name: "Apart",
  steps,
  ...fields,
});

it("plays one step after the other, eased, and carries what lies in a component's folder", () => {
  const context = boxModel(boxes, { inside: { tip: "arm" } });
  const scene = explodeSceneFor(context);
  const shown = view([
    explodeStepOf("arm", { distance: 40 }),
    explodeStepOf(["tip", "gone"], { direction: [2, 0, 0] }),
  ]);
  const at = (position: number) => evaluateExplodeView(scene, shown, position);
  // Entries 12 to 14 of a column matrix are the translation. A body that stays has no matrix,
  // hence undefined for the base.
  const placeOf = (position: number, id: string) => at(position).transforms.get(id)?.slice(12, 15);

  // Smoothstep of 0.25 is 3 · 0.0625 - 2 · 0.015625 = 0.15625, and 40 times that is 6.25. The tip
  // rises equally because it lies in the arm's folder.
  expect([placeOf(0.25, "arm"), placeOf(0.25, "tip"), placeOf(0.25, "base")]).toEqual([
    [0, 0, 6.25],
    [0, 0, 6.25],
    undefined,
  ]);
  // The progress is reported as it was before easing.
  expect(at(0.25).active).toMatchObject({ step: 0, from: [50, 50, 20], progress: 0.25 });
  // At a whole number one step is done and the next has not begun, so none is under way.
  expect(at(1).active).toBeNull();
  // The tip has the arm's 40 upwards and its own 20 along X; the length 2 of its direction doesn't
  // count.
  expect([placeOf(2, "arm"), placeOf(2, "tip")]).toEqual([
    [0, 0, 40],
    [20, 0, 40],
  ]);
  expect(at(2).trails).toEqual([
    { unitKey: "component:arm", from: [50, 50, 20], to: [50, 50, 60] },
    { unitKey: "component:tip", from: [50, 50, 55], to: [70, 50, 95] },
  ]);
  // A missing part is reported at position 0 too, before anything moves.
  expect(at(0).problems).toEqual(['Step "Lift tip,gone": component:gone is not in the assembly any more']);
});

it.each([["loose ones", ["body:screw"], 40] as const, ["parts of their own", [], 15] as const])(
  "takes screws along with their part unless they leave it by themselves: %s",
  (_, loose, leftAt) => {
    const plane = { kind: "face", face: { bodyId: "tip", key: "+z" } };
    const parts = {
      ...boxes,
      "body:screw": [
        [48, 48, 70],
        [52, 52, 84],
      ],
    } as const;
    // The screw sits on a face of the tip, and the tip lies in the arm's folder, so lifting the
    // arm has to reach it through both.
    const features = [stepOf("fastener", "screw", { plane })];
    const scene = explodeSceneFor(boxModel(parts, { inside: { tip: "arm" }, loose, features }));
    const lift = explodeStepOf("arm", { distance: 40 });
    const heightAfter = (...steps: ExplodeView["steps"]) =>
      evaluateExplodeView(scene, view(steps), steps.length).transforms.get("body:screw")?.[14];
    const leaving = explodeStepOf("body:screw", { distance: 15 });
    // A second height of 40 means that the screw just followed the arm. At 15 it left by its own
    // step, and the later lift no longer took it along; 55 would mean that it did both.
    expect([heightAfter(lift), heightAfter(leaving, lift)]).toEqual([40, leftAt]);
  },
);

it("sends a part along its own axis, and turns that with the part", () => {
  const scene = explodeSceneFor(boxModel(boxes));
  // With a distance of 0 the rod turns without being moved away, so the next step shows the turned
  // axis by itself.
  const turned = explodeStepOf("tip", { distance: 0, rotate: { axis: [0, 1, 0], angle: 90 } });
  const shown = view([turned, explodeStepOf("tip", { direction: "auto", distance: 30 })]);
  const matrix = evaluateExplodeView(scene, shown, 2).transforms.get("tip") ?? [];
  // The rod points along Z, so after a quarter turn about Y it leaves along X.
  expect(transformPointBy(rigidTransformOf(matrix), [50, 50, 55])).toEqual(near([80, 50, 55]));
});

it("explodes from a pose, about the axis that the pose has turned", () => {
  registerBodyTransformSource(poseTransformSource);
  // The hinge stands upright through [50, 50], so a pose of 90 takes the point [60, 50, 20] to
  // [50, 60, 20].
  const joint = jointOf("hinge", "base", "arm", { axis: { kind: "world", axis: "Z", origin: [50, 50, 0] } });
  const context = boxModel(boxes, {
    assembly: {
      joints: [joint, jointOf("slide", "arm", "tip", { kind: "slider", axis: { kind: "world", axis: "X" } })],
    },
    explodeViews: [view([explodeStepOf("tip", { direction: "auto", distance: 10 })])],
  });
  const answer = explodeTransformSource.provide({ kind: "explode", viewId: "Apart", pose: { hinge: 90 } }, context);
  const transforms = "transforms" in answer ? answer.transforms : new Map<string, readonly number[]>();
  const place = (id: string) => transformPointBy(rigidTransformOf(transforms.get(id) ?? []), [60, 50, 20]);
  expect(place("arm")).toEqual(near([50, 60, 20]));
  // The slider's axis X has been turned to Y by the hinge, so the 10 of the step lead from 60 to
  // 70 along Y.
  expect(place("tip")).toEqual(near([50, 70, 20]));

  const refused = (viewId: string, step?: number) =>
    explodeTransformSource.provide({ kind: "explode", viewId, ...(step !== undefined && { step }) }, context);
  expect(refused("Lid")).toEqual({ problem: 'No exploded view "Lid" (views: explode-1)' });
  // Steps count from 0, so 1 lies just outside a view with a single step.
  expect(refused("Apart", 1)).toEqual({ problem: 'The view "Apart" has 1 steps (0 … 0)' });
});
