/*
 * Tests the slider and the sweep of the parameters slice on a test document whose kernel requests
 * are finished by hand. Each test starts from one plate whose distance follows the parameter
 * `wall`, 4 mm in a range of 1 to 9. A distance of 1 makes the kernel report an error and a value
 * above 8 fails the check, so the chosen values decide which of the two goes wrong. Most tests
 * start the work, finish the kernel's requests and only then look at the state.
 */
import { beforeAll, beforeEach, describe, expect, it, onTestFinished } from "vitest";

import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { agentApiModule } from "#interface/agent-api/agent-api-module.ts";
import { registerDocumentCheckRunner, type DocumentCheckRunner } from "#store/checks/document-check-runner.ts";
import { setSketchSessionProbe } from "#store/document/sketch-session-probe.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { extrudeStep } from "#test/support/kernel/solid-steps.ts";
import { ApiClient, openDocument, type TestDocument } from "#test/support/program/api-client.ts";

import { parametersModule } from "./parameters-module.ts";
import { parametersSlice } from "./parameters-slice.ts";
import { isSweepStale } from "./sweep/sweep-actions.ts";

const plate = { ...extrudeStep("plate", "sketch", { distance: 4 }), name: "Plate", distanceExpression: "wall" };
const wall = { id: "p", name: "wall", unit: "mm", value: 4, min: 1, max: 9 } as const;

let document: TestDocument;
let runChecks: DocumentCheckRunner["run"];
const state = () => parametersSlice.of(document.store.getState());
/**
 * The plate's distance in each request since the list was last emptied, which tells the values
 * that reached the kernel.
 */
const built = () => document.kernel.requests.map(({ features }) => features[0]?.distance);
/**
 * The work has already begun when it is passed in. The kernel is finished before the result is
 * awaited, since the work may be waiting for it.
 */
async function served<Result>(work: Promise<Result>): Promise<Result> {
  await document.kernel.finishAll();
  return work;
}

beforeAll(() => {
  registerDocumentModel();
  installModules([agentApiModule, parametersModule]);
  // Registered once for all tests, but it looks up `runChecks` at each call, so a test can put in
  // its own checks.
  registerDocumentCheckRunner({ module: "test", run: (input) => runChecks(input) });
});
beforeEach(async () => {
  document = await openDocument([]);
  const { store, kernel } = document;
  store.installStoreSlice("parameters", parametersSlice);
  // Taken out before the method is replaced, so that the wrapper calls the former one and not
  // itself.
  const { evaluateSteps } = kernel;
  kernel.evaluateSteps = (features) => ({
    ...evaluateSteps(features),
    errors: features[0]?.distance === 1 ? { plate: "Too thin" } : {},
  });
  state().loadDocument([plate], { parameters: [wall] });
  await kernel.finishAll();
  // Forgets the requests that came from loading, so that `built` tells only what the test itself
  // caused.
  kernel.requests.length = 0;
  runChecks = async ({ parameters }) => [
    { checkId: "c", name: "Fits", status: (parameters[0]?.value ?? 0) > 8 ? "fail" : "pass" },
  ];
});

describe("the slider", () => {
  it("skips the values that come during a rebuild, and commits the last as one step of undo", async () => {
    for (const value of [5, 6, 7]) state().previewParameterValue("p", value);
    await document.kernel.finishAll();
    // 5 is being built when 6 and 7 arrive, and 7 takes the place of 6. The parameter still has
    // its old value, since a preview commits nothing.
    expect([built(), state().parameters]).toEqual([[5, 7], [wall]]);
    expect(state().documentPreview).not.toBeNull();
    state().previewParameterValue("p", 8);
    expect(await served(state().endParameterPreview(true))).toMatchObject({ ok: true });
    expect(state()).toMatchObject({ documentPreview: null, parameterSlider: null, features: [{ distance: 8 }] });
    // A single undo leads back to 4 and leaves nothing more to undo, so the previews made no steps
    // of their own.
    state().undo();
    expect(state()).toMatchObject({ parameters: [wall], history: { canUndo: false } });
  });

  it("takes back a value that the kernel still tries by undo, before any earlier change", async () => {
    state().renameFeature("plate", "Base");
    state().previewParameterValue("p", 5);
    const ended = state().endParameterPreview(true);
    // Gives the commit a turn to get under way while the kernel's request is still unfinished.
    await Promise.resolve();
    state().undo();
    expect(await ended).toBeNull();
    expect(state()).toMatchObject({ documentPreview: null, parameterSlider: null });
    await document.kernel.finishAll();
    // The undo took only the slider's value: the new name is still there and can itself be undone.
    expect(state()).toMatchObject({ parameters: [wall], features: [{ name: "Base" }], history: { canUndo: true } });
  });

  it("brings quick values back one by one that undo took back before they were tried", async () => {
    const ends = [5, 6, 1].map((value) => state().editParameter({ id: "p", value }));
    // All three edits are undone before the kernel has finished, so each of them ends with null.
    for (let count = 0; count < 3; count += 1) state().undo();
    expect(state().history).toMatchObject({ canUndo: false, canRedo: true });
    expect(await served(Promise.all(ends))).toEqual([null, null, null]);
    const values = [];
    for (let count = 0; count < 3; count += 1) {
      state().redo();
      // oxlint-disable-next-line no-await-in-loop -- each begins once the one before is made
      await document.kernel.finishAll();
      values.push(state().parameters[0]?.value);
    }
    // The redo of 1 makes the plate too thin, so the value stays at 6 and a notice tells why. That
    // redo is used up all the same.
    expect(values).toEqual([5, 6, 6]);
    expect(state()).toMatchObject({ history: { canRedo: false }, kernelNotice: expect.stringContaining("Too thin") });
  });

  it("commits the values of quick key presses in their order", async () => {
    // The last value is the one the parameter started with, so the state equals `wall` again only
    // if 4 is committed last.
    const ends = [5, 6, 4].map((value) => {
      state().previewParameterValue("p", value);
      return state().endParameterPreview(true);
    });
    await served(Promise.all(ends));
    expect(state()).toMatchObject({ parameters: [wall], documentPreview: null, parameterSlider: null });
  });

  it.each([
    [1, "Plate: Too thin"],
    [10, "wall = 10 mm is outside its range 1–9 mm."],
  ])(
    "tells what is wrong with %d, and leaves nothing behind when it is let go without commit",
    async (value, error) => {
      // 1 lies within the range but fails in the kernel, while 10 lies beyond the maximum of 9, so
      // the two errors come from different causes.
      state().previewParameterValue("p", value);
      await document.kernel.finishAll();
      expect(state().parameterSlider).toEqual({ parameterId: "p", value, pending: false, error });
      await state().endParameterPreview(false);
      expect(state()).toMatchObject({ parameters: [wall], documentPreview: null, parameterSlider: null });
    },
  );

  it("does nothing while a sketch is open", async () => {
    setSketchSessionProbe(() => true);
    // The probe outlives the test, so it is put back even when an expectation fails.
    onTestFinished(() => setSketchSessionProbe(() => false));
    state().previewParameterValue("p", 6);
    // The entries are evaluated in order: `built` is asked after the end of the preview, so it
    // would also show a request made by that.
    expect([state().parameterSlider, await served(state().endParameterPreview(true)), built()]).toEqual([
      null,
      null,
      [],
    ]);
    expect(state()).toMatchObject({ parameters: [wall], documentPreview: null });
  });

  it("neither shows nor commits its value in a project that was opened meanwhile", async () => {
    state().previewParameterValue("p", 6);
    // The opened project has the same steps and parameters, so its content can't tell it from the
    // former one.
    state().loadDocument([plate], { parameters: [wall] });
    await document.kernel.finishAll();
    expect(state().documentPreview).toBeNull();
    expect([await served(state().endParameterPreview(true)), state().parameters]).toEqual([null, [wall]]);
  });
});

describe("a sweep", () => {
  const request = { parameters: [{ parameter: "wall" }] };

  it("names the values at which a step or a check fails, and changes nothing", async () => {
    const before = state();
    // The present value comes first, then the two ends of the range: 4 passes, 1 fails in the
    // kernel and 9 fails its check.
    expect(
      await new ApiClient(document).call("parameters.sweep", { parameters: [{ parameterId: "wall" }] }),
    ).toMatchObject({
      samples: [
        { values: { wall: 4 }, nominal: true, ok: true },
        { values: { wall: 1 }, outcome: "rebuilt", ok: false, errors: [{ featureName: "Plate", message: "Too thin" }] },
        { values: { wall: 9 }, ok: false, checks: [{ status: "fail" }] },
      ],
      passed: 1,
      failed: 2,
      cancelled: false,
    });
    expect([state().features, state().history]).toEqual([before.features, before.history]);
  });

  it("goes on after the kernel failed", async () => {
    const running = state().runParameterSweep(request);
    // Fails only the request for the first sample; the other two are then finished normally.
    await document.kernel.finish(new Error("out of memory"));
    const report = await served(running);
    expect(report?.samples.map(({ outcome }) => outcome)).toEqual(["failed", "rebuilt", "rebuilt"]);
  });

  it("drops the sample whose checks were cancelled", async () => {
    runChecks = async ({ parameters }) => {
      // Cancels while the checks of the second sample run. That sample is not counted, which
      // leaves 1 done of 3.
      if (parameters[0]?.value === 1) state().cancelParameterSweep();
      return [];
    };
    await served(state().runParameterSweep(request));
    expect(state().parameterSweep).toMatchObject({
      running: false,
      done: 1,
      report: { passed: 1, total: 3, cancelled: true },
    });
  });

  it("is out of date once the model has changed, until that is undone", async () => {
    await served(state().runParameterSweep(request));
    const { parameterSweep } = state();
    // The sweep is held fixed while the state is read afresh at each call, so undoing the edit
    // makes the two match again.
    const isStale = () => parameterSweep && isSweepStale(parameterSweep, state());
    expect(isStale()).toBe(false);
    await served(state().editParameter({ id: "p", value: 5 }));
    expect(isStale()).toBe(true);
    state().undo();
    expect(isStale()).toBe(false);
  });

  it("stays cleared", async () => {
    const running = state().runParameterSweep(request);
    await document.kernel.finish();
    // Clears while samples are still to come; what the running sweep does afterwards must not
    // bring it back.
    state().clearParameterSweep();
    await served(running);
    expect(state().parameterSweep).toBeNull();
  });
});
