/*
 * Measures a small robot with the real clearance query and checks which pairs of links end up as
 * Default or Never. One arm turns on a base beside a post with a cap, so that each outcome occurs
 * at least once. The kernel is opened once for all tests, and the last test looks at the sampled
 * poses alone, without measuring.
 */
import { beforeAll, expect, it } from "vitest";

import { measureClearance } from "#kernel/queries/clearance.ts";
import { openModelKernel } from "#test/support/kernel/model-kernel.ts";
import type { ScriptedKernel } from "#test/support/kernel/scripted-kernel.ts";
import { shapeSteps } from "#test/support/kernel/shape-steps.ts";
import { assemblyOf, jointOf } from "#test/support/values/assemblies.ts";
import { robotOf } from "#test/support/values/robots.ts";
import { boxBody } from "#test/support/view/box-body.ts";

import { buildRobotModel } from "../model/build-robot-model.ts";

import { findDisabledCollisions, type CollisionOptions } from "./disabled-collisions.ts";
import { sampleCollisionPoses } from "./sample-poses.ts";

/** The arm runs into the post when it has turned by about 80°, and clears the cap that stands on it. */
const STEPS = shapeSteps({
  base: ({ box }) => box([10, 10, 10], [-20, 0, 0]),
  // The arm is 2 wide on each side of its middle and the post has a radius of 3. With the post 30
  // from the pivot they meet where 30 times the cosine of the angle is 5, at about 80.4°.
  arm: ({ box }) => box([40, 4, 4], [0, -2, 0]),
  post: ({ cylinder }) => cylinder(3, 10, [0, 30, 0]),
  // It begins at height 10, where the post ends, and the arm reaches up to 4 only, so it passes 6
  // below.
  cap: ({ box }) => box([6, 6, 6], [-3, 27, 10]),
});
const TURN = jointOf("turn", "base", "arm", { limits: { value: [-90, 90] } });
const robot = robotOf(
  STEPS.map(({ id }) => boxBody(id, [0, 0, 0], [1, 1, 1])),
  { joints: [TURN] },
  STEPS,
);
const model = buildRobotModel({ ...robot, densityOf: () => 1, robotName: "r" });

let kernel: ScriptedKernel;
beforeAll(async () => {
  kernel = await openModelKernel({ operations: { measureClearance } });
});

async function disabled(options: CollisionOptions = {}) {
  const { pairs, sampling } = await findDisabledCollisions(model, { ...robot, kernel }, options);
  // Base and arm share the joint and are adjacent without any measurement.
  const found = pairs.filter(({ reason }) => reason !== "Adjacent");
  return { found: found.map(({ link1, link2, reason }) => `${link1} ${link2} ${reason}`), sampling };
}

it("tells links that touch at rest, that never meet, and that run into each other", async () => {
  const { found, sampling } = await disabled();
  // Post and arm are missing on purpose: they are clear at rest but meet at 90°, so planners must
  // go on checking them.
  expect(found).toEqual(["post cap Default", "base post Never", "base cap Never", "cap arm Never"]);
  // Four links make six pairs, less the joined one. The 11 poses are the one at rest, the two ends
  // of the turn and 8 random ones.
  expect(sampling).toMatchObject({ poses: 11, pairsChecked: 5, complete: true });
  expect((await disabled({ collisionSampling: false })).found).toEqual(["post cap Default"]);
});

it("promises nothing that time didn't suffice for", async () => {
  expect(await disabled({ budgetMs: 0 })).toMatchObject({ found: [], sampling: { poses: 1, complete: false } });
});

it("tries every joint at its ends and in its middle, then all together, then at random", () => {
  const slide = jointOf("slide", "arm", "post", { kind: "slider" });
  const lift = jointOf("lift", "base", "cap", { kind: "slider", limits: { value: [0, 8] } });
  // The middle between -90 and 90 is the rest pose, which comes first anyway and is not repeated.
  expect(sampleCollisionPoses(assemblyOf([TURN]), 0)).toEqual([{}, { turn: -90 }, { turn: 90 }]);
  const poses = sampleCollisionPoses(assemblyOf([TURN, slide, lift]), 2);
  expect(poses.slice(3, 7)).toEqual([
    { lift: 4 },
    { lift: 8 },
    { turn: -90, slide: 0, lift: 0 },
    { turn: 90, slide: 0, lift: 8 },
  ]);
  // Three for the turn with the rest pose, two for the lift, two for all together and two at
  // random.
  expect(poses).toHaveLength(9);
  // The random poses must come out the same each time, or two exports of one robot could differ.
  expect(sampleCollisionPoses(assemblyOf([TURN, slide, lift]), 2)).toEqual(poses);
});
