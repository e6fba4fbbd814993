/*
 * Exercises the motion feature through its stores and through the agent API, on one small
 * mechanism with a real clearance query. The document store, player and check store are shared by
 * the tests, so a hook reloads the document and the joints before each one. Expected angles and
 * distances follow from the geometry of an arm that swings or slides towards a post. Player tests
 * use fake timers, while sweeps wait for the kernel.
 */
import { afterEach, beforeAll, beforeEach, expect, it, onTestFinished, vi } from "vitest";

import { poseTransformSource } from "#foundation/model/assembly/pose-source.ts";
import { registerBodyTransformSource } from "#foundation/model/body-transforms/body-transforms.ts";
import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { agentApiModule } from "#interface/agent-api/agent-api-module.ts";
import { plainProject } from "#interface/agent-api/session/plain-project.ts";
import { measureClearance } from "#kernel/queries/clearance.ts";
import { commitAssembly, currentAssembly } from "#store/assembly/commit-assembly.ts";
import { applyPoseValues, getPose, resetPose, setPose } from "#store/assembly/live-pose.ts";
import { runChecks } from "#store/checks/run-checks.ts";
import { documentStore } from "#store/document/document-store.ts";
import { itemsStore } from "#store/items-store.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { openModelKernel } from "#test/support/kernel/model-kernel.ts";
import type { ScriptedKernel } from "#test/support/kernel/scripted-kernel.ts";
import { shapeSteps } from "#test/support/kernel/shape-steps.ts";
import { ApiClient } from "#test/support/program/api-client.ts";
import { assemblyOf, jointOf } from "#test/support/values/assemblies.ts";
import { foldersOfParts, studyOf } from "#test/support/values/mechanisms.ts";

import { commitMotionStudy, currentStudies } from "./commit-motion.ts";
import {
  applyLimitProposal,
  cancelMotionCheck,
  closeMotionBar,
  motionCheckStore,
  openMotionCheck,
  runFindLimits,
  runMotionCheck,
  showCollidingPose,
} from "./motion-check-store.ts";
import { motionClearanceCheck } from "./motion-clearance-check.ts";
import { motionModule } from "./motion-module.ts";
import { motionPlayerStore, openMotionStudy, seekMotion, setMotionLoop, setMotionPlaying } from "./player.ts";
import { createNextMotionStudy, recordMotionKey } from "./study-actions.ts";

// Two minutes instead of the short defaults, because hooks and sweeps wait for kernel work.
vi.setConfig({ testTimeout: 120_000, hookTimeout: 120_000 });

/** The arm "a" meets the post at 80.406°, and is 0.2 mm from it at 80.018°. */
const STEPS = shapeSteps({
  // The arm spans 0…40 in x and −2…2 in y; the post has radius 3 and stands at y = 30. At a given
  // angle the arm's centre line passes 30 · cos(angle) from the post's centre, and they touch when
  // that is 2 + 3 = 5, so at acos(5 / 30) = 80.406°. A gap of 0.2 mm needs 5.2 and gives 80.018°.
  a: ({ box }) => box([40, 4, 4], [0, -2, 0]),
  base: ({ cylinder }) => cylinder(3, 10, [0, 30, -3]),
});
/**
 * Has the id "s", is named "Swing" and lasts 4 s, so it ends at 45 · 4 = 180°, well past the post.
 */
const TURN = studyOf([{ dof: "j", expr: "45 * t" }]);

const state = () => documentStore.getState();
/**
 * Both are functions, so each call reads the state of that moment and not a copy from the start.
 */
const [player, check] = [motionPlayerStore.getState, motionCheckStore.getState];
let kernel: ScriptedKernel;
let client: ApiClient;

// Done once for all tests. The module's `install` comes last, because it needs the kernel that is
// opened just before.
beforeAll(async () => {
  registerDocumentModel();
  installModules([agentApiModule, motionModule]);
  registerBodyTransformSource(poseTransformSource);
  kernel = await openModelKernel({ operations: { measureClearance } });
  client = new ApiClient({ store: documentStore, kernel });
  state().attachKernel(kernel);
  motionModule.install?.({ kernel, workers: false });
});
// The shapes are built and settled before the joints are committed, which makes the joints the
// latest edit. `j` turns the arm; `k` belongs to a body without a shape, and so only adds a second
// value to poses.
beforeEach(async () => {
  resetPose();
  state().loadDocument(STEPS);
  await kernel.finishAll();
  await state().whenSettled();
  itemsStore.getState().setItemsMeta(foldersOfParts(STEPS));
  commitAssembly(assemblyOf([jointOf("j", "base", "a"), jointOf("k", "base", "b")]));
});
// Real timers come back first: a request awaited under fake timers could wait for a timer that
// nobody advances.
afterEach(async () => {
  vi.useRealTimers();
  await client.ask("lease.release");
});

it("plays to the end, starts over, loops, and hands the former pose back", () => {
  vi.useFakeTimers();
  commitMotionStudy(TURN);
  setPose({ j: 5, k: 7 }, "pose");
  openMotionStudy("Swing");
  setMotionPlaying(true);
  // Five seconds overrun the 4 s study, which stops exactly at its end: `j` is 45 · 4 = 180, and
  // `k` keeps the 7 of the former pose.
  vi.advanceTimersByTime(5000);
  expect([player().playing, player().time, getPose().values]).toEqual([false, 4, { j: 180, k: 7 }]);
  setMotionPlaying(true);
  setMotionLoop(true);
  // Playing began again at 0, so 5.016 s wrap to 5.016 − 4, about 1 s.
  vi.advanceTimersByTime(5016);
  expect(player()).toMatchObject({ playing: true, time: expect.closeTo(1, 1) });
  // Opening a second study must not replace the pose saved before the first. Undo removes the new
  // study, which closes the player, gives that pose back with its source and leaves no frame timer
  // behind.
  createNextMotionStudy();
  state().undo();
  expect([player().studyId, getPose(), vi.getTimerCount()]).toEqual([
    null,
    { values: { j: 5, k: 7 }, source: "pose" },
    0,
  ]);
});

it("hands no pose back that counts from another rest", () => {
  commitMotionStudy(TURN);
  setPose({ j: 5 }, "user");
  openMotionStudy("Swing", 1);
  // The saved `{ j: 5 }` would now count from a rest that is gone, so the player swaps it for an
  // empty pose and closing gives `{}`.
  state().commitDocumentChange([...STEPS], {
    assemblyDocument: { ...state().assemblyDocument, assembly: { ...currentAssembly(), poses: [] } },
  });
  closeMotionBar();
  expect(getPose().values).toEqual({});
});

it("pauses where it is when somebody else poses the parts", () => {
  vi.useFakeTimers();
  commitMotionStudy(TURN);
  openMotionStudy("Swing");
  // Neither way of posing has the source "motion", so both must pause. The second of timers that
  // follows would move the parts again if a frame were still pending.
  for (const pose of [() => applyPoseValues({ j: 12 }), resetPose]) {
    setMotionPlaying(true);
    vi.advanceTimersByTime(1000);
    pose();
    const posed = getPose();
    vi.advanceTimersByTime(1000);
    expect([player().playing, getPose()]).toEqual([false, posed]);
  }
});

it("turns the other gear too when a new study turns the first", () => {
  const gears = { id: "pair", name: "Pair", gears: { j: 2, k: -1 }, limits: [-720, 720] } as const;
  commitAssembly({ ...currentAssembly(), couplings: [gears] });
  // The new study takes `j` to 360° at its middle. `j` turns 2° for each degree of the pair, so
  // the track drives the pair to 360 / 2 = 180 instead of driving `j`.
  createNextMotionStudy();
  seekMotion(2);
  expect(getPose().values).toEqual({ pair: 180 });
});

it("records the pose as keys: one that was there keeps its easing, a new track starts from rest", () => {
  createNextMotionStudy();
  seekMotion(2);
  setPose({ j: 50, k: 8 }, "user");
  recordMotionKey();
  // Halfway to the recorded keys: `j` eases evenly from 0 to 50 and is at 25, while the new track
  // of `k` runs straight from 0 to 8 and is at 4.
  seekMotion(1);
  expect(getPose()).toEqual({ values: { j: 25, k: 4 }, source: "motion" });
  // Still three keys: the one at 2 s was replaced, not doubled, and kept its `ease`.
  expect(currentStudies()[0]?.tracks[0]).toMatchObject({ keys: [{}, { t: 2, value: 50, ease: "easeInOut" }, {}] });
});

it("records joints at 0 too, which the pose leaves out", () => {
  const keys = [{ t: 0, value: 30 }];
  const study = { id: "s", name: "Both", duration: 4, tracks: ["j", "k"].map((dof) => ({ dof, keys })) };
  commitMotionStudy(study);
  openMotionStudy("s", 2);
  // The live pose drops the 0 of `k`. Unless recording puts it back, `k` would get no key at 2 s
  // and stay at 30.
  applyPoseValues({ j: 50, k: 0 }, "pose");
  recordMotionKey();
  expect(currentStudies()[0]?.tracks).toEqual([
    { dof: "j", keys: [...keys, { t: 2, value: 50 }] },
    { dof: "k", keys: [...keys, { t: 2, value: 0 }] },
  ]);
});

it("saves studies with the project, and leaves them out of the next one", async () => {
  const project = plainProject(documentStore);
  commitMotionStudy(TURN);
  // Empties the shapes but carries the assembly document over, so the saved text depends on the
  // studies and not on the bodies.
  state().loadDocument([], { assemblyDocument: state().assemblyDocument });
  const text = await project.text();
  project.newProject("Empty");
  // A project without studies writes no motion field at all.
  expect(await project.text()).not.toContain("motion");
  await project.open(text);
  expect(currentStudies()).toEqual([TURN]);
});

it("shows the collision that it found, applies limits, and forgets what was found for another model", async () => {
  setPose({ k: 7 }, "user");
  openMotionCheck();
  await runMotionCheck();
  // The collision was found with `k` at 7, so showing it must bring back that 7 and not keep the
  // 99 set since.
  setPose({ k: 99 }, "user");
  showCollidingPose();
  // The check reports too small a gap as well as contact: 80.04° lies just past 80.018°, where 0.2
  // mm are left, and before contact at 80.406°.
  expect(getPose().values).toEqual({ j: expect.closeTo(80.04, 1), k: 7 });

  await runFindLimits();
  applyLimitProposal();
  // Both ends keep the 0.2 mm gap. The post stands at 90°, so the lower end mirrors the upper one
  // from the other side: 180 − 80.018 − 360 = −260.018°.
  expect(currentAssembly().joints[0]?.limits).toEqual({ value: [expect.closeTo(-260, 1), expect.closeTo(80, 1)] });
  await runMotionCheck();
  expect(check().report).toMatchObject({ firstViolation: null });
  // Undo takes the applied limits away, and the report was made for the model that had them.
  state().undo();
  expect(check().report).toBeNull();
});

it.each([
  ["none yet", {}],
  ["some that begin at rest", { limits: { value: [0, 30] } }],
] as const)("searches the limits of a slider that has %s", async (_, fields) => {
  // Along Y the arm's edge at 2 meets the post's near side at 30 − 3 = 27 after 25 mm, so the 0.2
  // mm gap is reached at 24.8.
  const axis = { kind: "world", axis: "Y" } as const;
  commitAssembly(assemblyOf([jointOf("j", "base", "a", { kind: "slider", axis, ...fields })]));
  openMotionCheck();
  await runMotionCheck();
  expect(check().report?.firstViolation?.at).toBeCloseTo(24.8, 1);
  await runFindLimits();
  // Both cases give the same range, so limits of 0…30 do not confine the search. Nothing is in the
  // way downwards, hence no contact at the lower end.
  expect(check().proposal).toMatchObject({ limits: [-57, expect.closeTo(24.8, 1)], contact: { lo: false, hi: true } });
});

it.each([
  ["Cancel", cancelMotionCheck],
  ["an edit", () => itemsStore.getState().moveToFolder(["body:base"], "a")],
])("drops a run after %s", async (_, interrupt) => {
  openMotionCheck();
  // Interrupts once the first exact query has been counted, so in the middle of a run. The
  // listener removes itself first, because the interruption changes the same store and would call
  // it again.
  const stop = motionCheckStore.subscribe(({ exactCalls }) => exactCalls > 0 && (stop(), interrupt()));
  await runMotionCheck();
  expect(check()).toMatchObject({ running: null, progress: 0, report: null, stopped: true });
});

it("lets an agent make, evaluate, show and delete a study", async () => {
  expect(await client.ask("motion.studies.create", { loop: true, tracks: TURN.tracks })).toMatchObject({
    study: { id: "study-1", name: "Motion 1", duration: 4, loop: true },
  });
  // The study loops, so 10 s is 2 s into its third round, and 45 · 2 = 90°. The matrix is listed
  // by columns and turns x into y: the arm's 40 mm now lie along y.
  expect(await client.ask("motion.evaluate", { study: "Motion 1", t: 10 })).toMatchObject({
    studyTime: 2,
    transforms: { a: [0, 1, 0, 0, -1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1] },
    bodies: [{ id: "a", min: [-2, 0, 0], max: [2, 40, 4] }, { id: "base" }],
  });
  expect(await client.ask("motion.show", { study: "study-1", t: 1 })).toEqual({
    study: "study-1",
    t: 1,
    values: { j: 45 },
  });
  // The paused player follows the edit at the time it shows: 9 · 1 = 9. A `loop` of false reads
  // back as undefined, since only true is kept.
  await client.ask("motion.studies.update", { study: "study-1", loop: false, tracks: [{ dof: "j", expr: "9 * t" }] });
  expect([currentStudies()[0]?.loop, getPose().values]).toEqual([undefined, { j: 9 }]);
  closeMotionBar();
  await client.ask("motion.studies.delete", { study: "study-1" });
  expect([currentStudies(), getPose().source]).toEqual([[], null]);
});

// Each row holds a method, its parameters, the error code and a part of the message. `constructor`
// is there because every plain object inherits that name, so a careless lookup would take it for a
// known DOF. A range from 1 leaves out the rest value 0.
it.each([
  ["motion.studies.create", { id: "s" }, "invalidParams", 'A motion study "s" exists already'],
  ["motion.studies.update", { study: "s", name: "x".repeat(201) }, "invalidParams", "motionStudies[0].name: expected"],
  ["motion.studies.delete", { study: "x" }, "notFound", 'No motion study "x" (studies: s)'],
  [
    "motion.studies.recordKey",
    { study: "s", t: 1, values: { constructor: 1 } },
    "notFound",
    'Unknown DOF "constructor"',
  ],
  ["motion.studies.recordKey", { study: "s", t: 5, values: {} }, "invalidParams", "must be within 0…4 s"],
  ["motion.findLimits", { dof: "j", from: 1, apply: true }, "invalidParams", "must contain the rest value"],
  ["motion.findLimits", { dof: "j", pose: { Hinge: 90 }, apply: true }, "invalidParams", "Not a DOF: Hinge"],
])("refuses %s with %j, and changes nothing", async (method, params, code, message) => {
  commitMotionStudy(TURN);
  const { assemblyDocument } = state();
  expect(await client.ask(method, params)).toMatchObject({ code, message: expect.stringContaining(message) });
  // Compares by identity: even a commit of equal content would fail here.
  expect(state().assemblyDocument).toBe(assemblyDocument);
});

it("lets an agent sweep and apply limits, but not within a transaction", async () => {
  await client.ask("transaction.begin");
  // Refused before anything is applied; after the cancel the same request goes through.
  expect(await client.ask("motion.findLimits", { dof: "j", apply: true })).toMatchObject({ code: "transactionState" });
  await client.ask("transaction.cancel");
  expect(await client.ask("motion.sweep", { dof: "j" })).toMatchObject({ firstViolation: { a: "a", b: "base" } });
  expect(await client.ask("motion.findLimits", { dof: "j", apply: true })).toMatchObject({ applied: true });
  // The sweep now ends at the new limit. It lies just short of contact at 80.406°, closer than the
  // 80.018° that the motion bar proposes with its gap of 0.2 mm.
  expect(await client.ask("motion.sweep", { dof: "j" })).toMatchObject({
    to: expect.closeTo(80.38, 1),
    firstViolation: null,
  });
});

it("ends a search for limits that takes too long, so that the agent can go on", async () => {
  // The next time limit is already over when the search gets it. Only one call is replaced, so the
  // second request has its normal time.
  vi.spyOn(AbortSignal, "timeout").mockReturnValueOnce(AbortSignal.abort());
  expect(await client.ask("motion.findLimits", { dof: "j", apply: true })).toMatchObject({
    code: "cancelled",
    message: "The search for limits ran out of time",
  });
  expect(await client.ask("motion.findLimits", { dof: "j" })).toMatchObject({ applied: false });
});

it.each(["motion.sweep", "motion.findLimits"])(
  "ends %s when another project is opened between two queries",
  async (method) => {
    // Bound before the spy takes the method's place; otherwise the replacement would call itself
    // without end.
    const measure = kernel.measureClearance.bind(kernel);
    const asked = vi.spyOn(kernel, "measureClearance").mockImplementation(async (...request) => {
      const answer = await measure(...request);
      state().loadDocument([]);
      return answer;
    });
    // Runs even if an expectation fails, so the kernel shared with later tests gets its own method
    // back.
    onTestFinished(() => asked.mockRestore());
    expect(await client.ask(method, { dof: "j", from: -0.37, to: 83.1 })).toMatchObject({ code: "cancelled" });
    // After the first answer belongs to a closed project, no second query may follow.
    expect(asked).toHaveBeenCalledOnce();
  },
);

const proposed = () => motionClearanceCheck.fromSelection?.([], state().evaluation);

it("proposes a check over what the motion bar would check", () => {
  // With no study open the joint `j` is proposed; an open study takes its place.
  expect(proposed()).toEqual({ dof: "j", min: expect.any(Number) });
  commitMotionStudy(TURN);
  openMotionStudy("s");
  expect(proposed()).toEqual({ study: "s", min: expect.any(Number) });
});

it("judges a stored check anew when a parameter of the study's formula changes", async () => {
  commitMotionStudy(studyOf([{ dof: "j", expr: "speed * t" }]));
  const record = { id: "c", kind: "motionClearance", params: { study: "s", min: 0 } };
  // As in a sweep, the document keeps its own value.
  documentStore.setState({ parameters: [{ id: "p", name: "speed", unit: "", value: 10 }] });
  const context = { ...state(), kernel, bodyName: String, cancelled: () => false, budgetMs: 100_000 };
  // Carries each result into the next run, which is what could wrongly bring back the verdict for
  // the old speed.
  const previous = new Map();
  // Overrides the parameters in the check's context alone; the store stays at 10 throughout.
  const judge = async (value: number) => {
    const parameters = [{ id: "p", name: "speed", unit: "", value }] as const;
    const [result] = await runChecks([record], { ...context, parameters }, { previous });
    previous.set("c", result);
    return result?.outcome?.message;
  };
  // At speed 10 the arm gets to 40° in 4 s and stays clear. At 40 it meets the post after 80.406 /
  // 40 = 2.01 s.
  expect(await judge(10)).toMatch(/^Clear over 0 s…4 s of Swing: ≥ [\d.]+ mm \(proven\)$/u);
  expect(await judge(40)).toMatch(/^a ↔ base collide at 2.01\d* s of Swing \(clear up to 2.0\d* s\)$/u);
});
