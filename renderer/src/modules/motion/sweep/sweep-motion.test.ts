/*
 * Tests the sweep and the search for limits on real kernel shapes, chosen so that the place of
 * contact can be calculated by hand. All tests share one session, opened before the first of them;
 * `build` evaluates a test's shapes in it and returns what both functions take as their
 * environment. The tests cover found violations, proofs, running out of queries, cancelling and
 * refused input.
 */
import { beforeAll, expect, it, vi } from "vitest";

import type { Assembly, AssemblyJoint } from "#foundation/model/assembly/assembly-document.ts";
import { poseTransformSource } from "#foundation/model/assembly/pose-source.ts";
import { registerBodyTransformSource } from "#foundation/model/body-transforms/body-transforms.ts";
import type { MotionStudy } from "#foundation/model/motion/motion-study.ts";
import { measureClearance } from "#kernel/queries/clearance.ts";
import type { KernelSession } from "#kernel/session/kernel-session.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { shapeSteps, type MakeShape } from "#test/support/kernel/shape-steps.ts";
import { assemblyOf, jointOf } from "#test/support/values/assemblies.ts";
import { mechanismOf, studyOf } from "#test/support/values/mechanisms.ts";

import { findDofLimits } from "./find-limits.ts";
import { sweepMotionClearance, type MotionSweepOptions } from "./sweep-motion.ts";

vi.setConfig({ testTimeout: 120_000, hookTimeout: 120_000 });

let session: KernelSession;

beforeAll(async () => {
  registerBodyTransformSource(poseTransformSource);
  session = await openKernelSession({ operations: { measureClearance } });
});

type Shapes = Readonly<Record<string, MakeShape>>;

async function build(shapes: Shapes, assembly: Assembly, ...studies: readonly MotionStudy[]) {
  const features = shapeSteps(shapes);
  const { bodies } = await session.evaluate(features);
  // The mock passes each call on to the session, but lets a test count the calls or put another
  // answer in their place. A bare method would lose its `this`, hence the `bind`.
  const kernel = { measureClearance: vi.fn<KernelSession["measureClearance"]>(session.measureClearance.bind(session)) };
  return { context: mechanismOf(bodies, assembly, studies), features, kernel };
}

/**
 * `fields` changes the joint "j" itself, `more` the assembly around it.
 */
const joint = (fields: Partial<AssemblyJoint> = {}, more: Partial<Assembly> = {}) =>
  assemblyOf([jointOf("j", "base", "a", fields)], more);
/**
 * The joint moves `ratio` times as far as the coupling's value: at ratio 500, a value of 0.5
 * pushes a slider 250 mm.
 */
const geared = (ratio: number) => ({ couplings: [{ id: "gear", name: "gear", gears: { j: ratio } }] });

/** An arm 4 wide along X, and a post Ø6 on the Y axis at distance 30. */
const ARM: Shapes = {
  a: ({ box }) => box([40, 4, 4], [0, -2, 0]),
  "base:post": ({ cylinder }) => cylinder(3, 10, [0, 30, -3]),
};
const degrees = (radians: number) => (radians * 180) / Math.PI;
/**
 * The arm's side lies 2 from its centre line and the post has radius 3, so they touch when the
 * post's centre is 5 from that line. That is asin(5 / 30) = 9.59 degrees before the arm points at
 * the post, at 80.41.
 */
const HIT = 90 - degrees(Math.asin(5 / 30));

it.each<[string, Assembly, MotionSweepOptions, expr: string, hit: number, tolerance: number]>([
  ["one turn", joint(), { dof: "j" }, "0", HIT, 0.05],
  ["four whole turns", joint(), { dof: "j", to: 1440 }, "0", HIT, 0.05],
  ["twenty turns backwards", joint(), { dof: "j", from: 3600, to: -3600 }, "0", 3420 - HIT, 0.05],
  [
    "through a link without bodies",
    assemblyOf([jointOf("j", "base", "b"), jointOf("k", "b", "a", { kind: "fixed" }), jointOf("idle", "base", "c")]),
    { dof: "j", base: { idle: 5 } },
    "0",
    HIT,
    0.05,
  ],
  ["beyond its limits", joint({ limits: { value: [0, 10] } }), { dof: "j", to: 90 }, "0", HIT, 0.05],
  [
    "beyond its coupling's limits",
    joint({}, geared(1)),
    { dof: "j", from: 30, to: 90, base: { j: 5 } },
    "0",
    HIT,
    0.05,
  ],
  ["with a gap of 1", joint(), { dof: "j", minClearance: 1 }, "0", 90 - degrees(Math.asin(6 / 30)), 0.05],
  ["a turn a second", joint(), { study: "s" }, "360 * t", HIT / 360, 0.005],
  ["swinging", joint(), { study: "Swing" }, "90 * sin(360 * t)", degrees(Math.asin(HIT / 90)) / 360, 0.005],
  ["in a short flick", joint(), { study: "s" }, "max(0, 90 - 4500 * abs(t - 1.3))", 1.28 + HIT / 4500, 0.005],
])("finds the post: %s", async (_, assembly, options, expr, hit, tolerance) => {
  const sweep = await sweepMotionClearance(options, await build(ARM, assembly, studyOf([{ dof: "j", expr }])));
  const { at = NaN, lastClear = null } = sweep.firstViolation ?? {};
  expect(sweep.proven).toBe(false);
  // The product is negative when the hit lies between the two values, whichever way the sweep
  // runs: 80.43 and 80.39 give 0.02 times -0.02. Without a violation `at` is NaN, and the
  // comparison fails.
  expect((at - hit) * (Number(lastClear) - hit)).toBeLessThanOrEqual(0);
  expect(Math.abs(at - Number(lastClear))).toBeLessThanOrEqual(tolerance);
});

// The nut's top is at 4 and the plate begins at 7; at 2 mm a turn, those 3 mm take one and a half
// turns, 540 degrees. The blade's top is at 0.2 and the wall begins at 313.2, so the coupling's
// value at contact is 313 / 500 = 0.626.
it.each<[string, Shapes, Assembly, MotionSweepOptions, hit: number]>([
  [
    "a nut of lead 2 that closes 3 mm",
    { a: ({ box }) => box([10, 10, 4], [-5, -5, 0]), base: ({ cylinder }) => cylinder(9, 2, [0, 0, 7]) },
    joint({ kind: "screw", lead: 2 }),
    { dof: "j", to: 720, step: 2 },
    540,
  ],
  [
    "a blade that a coupling drives through a thin wall",
    { a: ({ box }) => box([5, 5, 0.2]), base: ({ box }) => box([20, 20, 1], [-5, -5, 313.2]) },
    joint({ kind: "slider" }, geared(500)),
    { dof: "gear" },
    313 / 500,
  ],
])("stops %s", async (_, shapes, assembly, options, hit) => {
  const { firstViolation } = await sweepMotionClearance(options, await build(shapes, assembly));
  // Relative, because the two ranges differ so much in size: within 0.54 degrees for the nut,
  // within 0.000626 for the blade.
  expect(Math.abs(Number(firstViolation?.at) / hit - 1)).toBeLessThan(0.001);
});

// The small box lies 28 mm or more inside the faces of the big one. The distance between surfaces
// alone would make it look clear.
it.each<[string, MakeShape]>([
  ["one solid", ({ box }) => box([60, 60, 60], [-30, -30, -30])],
  ["two solids", ({ box, fuse }) => fuse(box([60, 60, 60], [-30, -30, -30]), box([5, 5, 5], [50, 0, 0]))],
])("notices a part that is buried in a body of %s", async (_, base) => {
  const mechanism = await build({ a: ({ box }) => box([2, 2, 2]), base }, joint());
  const { firstViolation } = await sweepMotionClearance({ dof: "j" }, mechanism);
  expect(firstViolation).toMatchObject({ at: 0, lastClear: null, relation: "overlap" });
  await expect(findDofLimits("j", {}, mechanism)).rejects.toThrow("The parts already touch at rest");
});

/**
 * The gap between bore and shaft is 0.3 at every angle. The cap sits on top of the wheel and turns
 * with it.
 */
const WHEEL: Shapes = {
  a: ({ cut, cylinder }) => cut(cylinder(10, 4), cylinder(2.3, 4)),
  base: ({ cylinder }) => cylinder(2, 10, [0, 0, -3]),
  "a:cap": ({ box }) => box([2, 2, 2], [8, 0, 4]),
};

it("proves a wheel clear of its shaft, leaves out what moves together, and asks nothing twice", async () => {
  const mechanism = await build(WHEEL, joint());
  const options = { dof: "j", to: 45, minClearance: 0.2 };
  const sweep = await sweepMotionClearance(options, mechanism);
  expect(sweep).toMatchObject({ proven: true, minDistance: expect.closeTo(0.3, 5), bodies: 3 });
  // "a" and "a:cap" are missing here because they never move against each other.
  expect(sweep.pairs.map(({ a, b }) => `${a} ${b}`)).toEqual(["a base", "base a:cap"]);
  expect(await sweepMotionClearance(options, mechanism)).toMatchObject({ proven: true });
  // Two sweeps have run, but the calls add up to those of the first, so the second needed none.
  // The count has to be checked before the next sweep adds its own.
  expect(mechanism.kernel.measureClearance).toHaveBeenCalledTimes(sweep.exactCalls);
  // Exactly the gap that was modelled: no bound can prove it, and no sample violates it.
  const tight = await sweepMotionClearance({ ...options, minClearance: 0.3 }, mechanism);
  expect(tight).toMatchObject({ proven: false, firstViolation: null });
});

// Four pairs move against each other, and the clash is the last of them in the order of the
// shapes. With four queries in all, none is left over for searching an earlier pair first.
it("tells of a clash at rest before it searches other pairs, which may take minutes", async () => {
  const clashing: Shapes = { ...WHEEL, "base:block": ({ box }) => box([4, 4, 4], [9, 0, 5]) };
  const sweep = await sweepMotionClearance(
    { dof: "j", minClearance: 0.2, maxExactCalls: 4 },
    await build(clashing, joint()),
  );
  // The block starts at x = 9 and z = 5, and the cap reaches to 10 and 6, so they overlap in the
  // start pose.
  const clash = { a: "a:cap", b: "base:block", at: 0, lastClear: null };
  expect(sweep).toMatchObject({ truncated: false, proven: false, firstViolation: clash });
});

it("does not know when it runs out of queries, or is cancelled during one", async () => {
  const mechanism = await build(WHEEL, joint());
  const few = { minClearance: 0.2, maxExactCalls: 3 };
  expect(await sweepMotionClearance({ dof: "j", ...few }, mechanism)).toMatchObject({ truncated: true, proven: false });
  await expect(findDofLimits("j", few, mechanism)).rejects.toThrow("Not finished: more than 3 kernel samples needed.");

  const controller = new AbortController();
  // This query never settles; the sweep can only end because it stops waiting for the answer once
  // the signal aborts.
  mechanism.kernel.measureClearance.mockImplementation(() => new Promise(() => setTimeout(() => controller.abort())));
  const sweep = await sweepMotionClearance({ dof: "j" }, { ...mechanism, signal: controller.signal });
  expect(sweep).toMatchObject({ cancelled: true, proven: false });
});

// The timer can only fire if the sweep gives the event loop a turn between its own steps. The
// formula swings the arm by one degree at most, far from the post, so no query would give it that
// turn.
it("lets a timer cancel a sweep that asks the kernel nothing", async () => {
  const mechanism = await build(ARM, joint(), studyOf([{ dof: "j", expr: "sin(t)" }], { duration: 9000 }));
  const sweep = await sweepMotionClearance({ study: "s" }, { ...mechanism, signal: AbortSignal.timeout(1) });
  expect(sweep).toMatchObject({ cancelled: true, proven: false, exactCalls: 0 });
});

it("proposes limits that every pair is clear at", async () => {
  const shapes: Shapes = { ...ARM, "base:stop": ({ cylinder }) => cylinder(3, 10, [0, -20, -3]) };
  const { limits, contact } = await findDofLimits("j", {}, await build(shapes, joint()));
  // How far each limit stays short of its contact. The stop is 20 away, so the arm touches it at
  // -(90 - 14.48) = -75.52 degrees.
  const shortOf = [limits[0] + 90 - degrees(Math.asin(5 / 20)), HIT - limits[1]];
  // A limit on the contact itself would fail too: the rest must be above zero, and at most the
  // tolerance of 0.05 with a little room for rounding.
  expect(shortOf.map((rest) => rest > 0 && rest <= 0.051)).toEqual([true, true]);
  expect(contact).toEqual({ lo: true, hi: true });
  // A single body has nothing to touch, so the search runs a whole turn each way.
  expect(await findDofLimits("j", { bodyIds: ["a"] }, await build(ARM, joint()))).toMatchObject({
    limits: [-360, 360],
  });
});

/**
 * The axis refers to a sketch line of a feature that the shapes don't contain.
 */
const LOST = joint({ axis: { kind: "sketchLine", featureId: "gone", entityId: "line" } });

it.each<[Assembly, MotionSweepOptions, string, string]>([
  [LOST, { dof: "j" }, 'Joint "j" has lost its axis', "unsupported"],
  [joint({ child: jointOf("j", "base", "b").child }), { dof: "j" }, 'Joint "j" moves no body', "unsupported"],
  [joint({ kind: "cylindrical" }), { study: "s" }, 'The study moves nothing: no DOF "j"', "notFound"],
  [joint(), { dof: "j", study: "s" }, "Give either a DOF (dof) or a motion study (study)", "invalidParams"],
  [joint(), { dof: "k" }, 'No DOF "k" (DOFs: j)', "notFound"],
  [joint({ kind: "slider" }), { dof: "j" }, '"j" has no limits: give from and to (mm)', "invalidParams"],
  [joint(), { dof: "j", bodyIds: ["x", "y"] }, 'No body "x", "y"', "notFound"],
  [joint(), { study: "s" }, "j: The formula has no value at t = 0 s", "invalidParams"],
  [joint(), { study: "s", to: 1e9 }, expect.stringContaining("too long"), "unsupported"],
])("refuses a sweep: %#", async (assembly, options, message, code) => {
  // Every row gets this study, whose formula divides by zero at its very start; the rows that
  // sweep a DOF don't evaluate it.
  const mechanism = await build(ARM, assembly, studyOf([{ dof: "j", expr: "1 / t" }]));
  await expect(sweepMotionClearance(options, mechanism)).rejects.toMatchObject({ message, code });
});
