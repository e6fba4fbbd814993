/*
 * Drives the session's API through a test client against a document with one sketch and one
 * extrusion, while a scripted kernel decides which steps fail. The tests follow changes from
 * staging to commit, cancel or undo, and check what reaches the store, the undo history and the
 * revision. They also cover interference from outside: edits by the user, open tools, changed
 * parameters, a rolled-back view and leases held by others. Timers are faked so that the idle
 * limit of a lease can pass at once.
 */
import { beforeAll, beforeEach, expect, it, vi } from "vitest";

import { registerDocumentModel } from "#foundation/model/document-model.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { setSketchSessionProbe } from "#store/document/sketch-session-probe.ts";
import { acquireLease, currentLease, releaseLease } from "#store/edit-lease.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { everybodyReacted, scriptedResult } from "#test/support/kernel/scripted-kernel.ts";
import { extrudeStep, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { ApiClient, openDocument, OUTSIDE_AGENT, type TestDocument } from "#test/support/program/api-client.ts";
import { boxDraft, registerBoxTool } from "#test/support/program/box-tool.ts";
import { NO_ENTRIES } from "#test/support/values/no-entries.ts";

import { agentApiModule } from "../agent-api-module.ts";

const outline = sketchStep("feature-sketch-1", rectangle([0, 0], 20, 10));
const plate = extrudeStep("feature-extrude-2", outline.id, { distance: 3 });
const pad = (distance: number) => ({
  kind: "extrude",
  params: { profile: { kind: "sketch", featureId: outline.id }, distance },
});

const wall = (value: number) => ({ parameters: [{ id: "p1", name: "wall", unit: "mm", value } as const] });

/** The kernel makes nothing higher than a metre, and nothing from a sketch that is gone. */
function evaluateSteps(features: readonly FeatureRecord[]): EvaluationResult {
  // Compares by identity, so a copy of the sketch with the same id would count as gone too.
  const hasSketch = features.includes(outline);
  // A height of exactly 1000 still passes; 2000 fails. Without the sketch, extrusions of whatever
  // height fail.
  const failing = features.filter(
    ({ kind, distance }) => kind === "extrude" && (!hasSketch || Number(distance) > 1000),
  );
  const made = scriptedResult(features.filter((feature) => !failing.includes(feature)));
  // Failed steps make no body but report an error under their id, and the missing sketch takes
  // precedence over the height.
  return { ...made, errors: Object.fromEntries(failing.map(({ id }) => [id, hasSketch ? "Too high" : "No sketch"])) };
}

let document: TestDocument;
let client: ApiClient;
const state = () => document.store.getState();
/** The client's transaction stays open when it falls silent. */
const handBackToUser = (): unknown => vi.advanceTimersByTime(120_000);
/**
 * Steps without a distance, such as the sketch, flatten to nothing, so the opening document gives
 * [3].
 */
const distances = (): readonly unknown[] => state().features.flatMap(({ distance }) => distance ?? []);

beforeAll(() => {
  registerDocumentModel();
  installModules([agentApiModule]);
  registerBoxTool();
});
beforeEach(async () => {
  // Only these two are faked, which is enough to control the idle timer of the lease.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  document = await openDocument([outline, plate]);
  document.kernel.evaluateSteps = evaluateSteps;
  client = new ApiClient(document);
  // Vitest runs the returned function after each test, so a session doesn't outlive its document.
  return () => {
    client.session.dispose();
    vi.useRealTimers();
  };
});

it("commits what was staged as one step of undo", async () => {
  // An empty label is still a string, so it is kept instead of the numbered default.
  expect(await client.call("transaction.begin", { label: "" })).toEqual({ transactionId: "tx-1", baseRevision: 0 });
  const first = await client.call("feature.create", pad(1));
  await client.call("feature.create", pad(2));
  await client.call("feature.edit", { featureId: plate.id, params: { distance: 4 } });
  expect(first).toMatchObject({ name: "Extrude 2", committed: false, transactionId: "tx-1", bodies: [{}, {}] });
  // The store still holds just the plate's 3, although three changes are staged.
  expect(distances()).toEqual([3]);
  // Two steps in the document plus two staged pads make 4. The edit changes a step but adds none,
  // and the automatic scope shows the staged list while a transaction is open.
  const lengths = ["auto", "staged", "committed"].map((scope) => client.call("features.list", { scope }));
  expect((await Promise.all(lengths)).map((list) => Array.isArray(list) && list.length)).toEqual([4, 4, 2]);
  expect(await client.call("document.get")).toMatchObject({
    transaction: { id: "tx-1", label: "", commands: ["feature.create", "feature.create", "feature.edit"] },
  });
  expect(await client.call("history.undo")).toMatchObject({ code: "transactionState" });

  const committed = await client.call("transaction.commit");
  expect(committed).toMatchObject({
    revision: 1,
    featureIds: [{}, {}].map(() => expect.any(String)),
    errors: NO_ENTRIES,
  });
  // The edited plate keeps its place with 4, and the pads follow in the order they were created.
  expect(distances()).toEqual([4, 1, 2]);
  // Both pads got their ids before either was in the document, so this fails if the second didn't
  // avoid the first.
  expect(new Set(state().features.map(({ id }) => id)).size).toBe(4);
  // One undo takes back two creates and an edit. It counts as a change itself, so the revision
  // goes from 1 to 2 instead of back to 0.
  expect(await client.call("history.undo")).toEqual({ revision: 2, canUndo: false, canRedo: true, featureCount: 2 });
  expect(state().features).toEqual([outline, plate]);
});

it("leaves everything as it was when the kernel refuses a step", async () => {
  const refusal = {
    code: "featureFailed",
    message: "The kernel rejected the feature: Too high",
    details: {
      failures: [{ featureId: expect.stringMatching(/^feature-extrude-/u), error: "Too high" }],
      committed: false,
    },
  };
  const { features } = state();
  expect(await client.call("feature.create", pad(2000))).toMatchObject(refusal);
  // The same array, not just equal contents, shows that the store was never written.
  expect([state().features === features, state().history.canUndo]).toEqual([true, false]);

  await client.call("transaction.begin");
  await client.call("feature.create", pad(5));
  const staged = await client.call("transaction.preview");
  expect(await client.call("feature.create", pad(2000))).toMatchObject(refusal);
  // A refused step leaves the earlier staged pad, the list of commands and the evaluation as they
  // were.
  expect(await client.call("transaction.preview")).toEqual(staged);
  expect(await client.call("transaction.cancel")).toEqual({ transactionId: "tx-1", cancelled: true });
  expect([state().features === features, state().history.canUndo]).toEqual([true, false]);
});

it("commits steps that a later change broke only when it is allowed to", async () => {
  await client.call("transaction.begin");
  await client.call("feature.create", pad(5));
  // The delete itself goes through: the plate breaks, but the method didn't touch it, so its error
  // is only reported.
  expect(await client.call("feature.delete", { featureId: outline.id })).toMatchObject({
    errors: { [plate.id]: "No sketch" },
  });
  // The pad was created in this transaction and now lacks its sketch, so its error refuses the
  // commit.
  expect(await client.call("transaction.commit")).toMatchObject({ code: "featureFailed", hint: expect.any(String) });
  expect(await client.call("transaction.commit", { allowErrors: true })).toMatchObject({ revision: 1, bodies: [] });
  // Both extrusions are in the document although neither makes a body any more.
  expect(distances()).toEqual([3, 5]);
});

it("makes no step of undo of an empty transaction", async () => {
  await client.call("transaction.begin");
  expect(await client.call("transaction.begin")).toMatchObject({ message: "Transaction tx-1 is already open" });
  // Nothing was staged, so the revision stays at 0 and the history gets no entry.
  expect(await client.call("transaction.commit")).toMatchObject({ revision: 0, featureIds: [], commands: [] });
  expect(await client.call("history.undo")).toMatchObject({ code: "invalidParams", message: "Nothing to undo" });
  // The commit closed the transaction, so there is no staged scope left to read.
  expect(await client.call("features.list", { scope: "staged" })).toMatchObject({ code: "transactionState" });
});

it("never overwrites what somebody else changed meanwhile", async () => {
  const refused = client.ask("feature.create", pad(5));
  await everybodyReacted();
  // The rename lands while the create is still waiting for the kernel, after the request took its
  // snapshot of the document.
  state().renameFeature(plate.id, "Board");
  await document.kernel.finishAll();
  expect(await refused).toMatchObject({ code: "conflict" });

  // The rename above was revision 1, on which the transaction begins; the next rename makes it 2.
  const conflict = { code: "conflict", details: { baseRevision: 1, revision: 2 } };
  await client.call("transaction.begin");
  await client.call("feature.create", pad(5));
  handBackToUser();
  state().renameFeature(plate.id, "Shelf");
  expect(await client.call("transaction.commit")).toMatchObject(conflict);
  // Allowing errors covers failed steps only, never a document that has moved on.
  expect(await client.call("transaction.commit", { allowErrors: true })).toMatchObject(conflict);
  await client.call("transaction.cancel");
  expect(distances()).toEqual([3]);
});

it("refuses numbers that a formula no longer gives", async () => {
  document.store.setState(wall(2));
  await client.call("transaction.begin");
  // The formula wins over the plain distance of 1: with wall at 2 it gives 4, which is what gets
  // staged.
  await client.call("feature.create", { ...pad(1), params: { ...pad(1).params, distanceExpression: "2 * wall" } });
  document.store.setState(wall(3));
  // With wall at 3 the formula would give 6, so the staged 4 no longer fits.
  expect(await client.call("transaction.commit")).toMatchObject({ code: "conflict" });
  document.store.setState(wall(2));
  // The refusal left the transaction open, and with wall back at 2 the staged 4 is right again.
  expect(await client.call("transaction.commit")).toMatchObject({ errors: NO_ENTRIES });
  expect(distances()).toEqual([3, 4]);
});

it("lets the user finish a tool or a sketch first", async () => {
  setSketchSessionProbe(() => true);
  const busy = { code: "busy", message: "A UI tool (sketch) is active" };
  expect(await client.call("feature.create", pad(5))).toMatchObject(busy);
  expect(await client.call("history.undo")).toMatchObject(busy);
  expect(await client.call("lease.acquire")).toMatchObject(busy);
  // The refused request must not leave a lease behind, or the user couldn't finish the sketch.
  expect(await client.call("lease.get")).toMatchObject({ held: false });
  expect(await client.call("document.get")).toMatchObject({ uiToolActive: true });
  setSketchSessionProbe(() => false);

  await client.call("transaction.begin");
  handBackToUser();
  state().beginFeatureTool(boxDraft());
  // Staging doesn't write to the document, so it works beside an open tool; the commit does write
  // and has to wait.
  expect(await client.call("feature.create", pad(5))).toMatchObject({ committed: false });
  expect(await client.call("transaction.commit")).toMatchObject({ code: "busy" });
  expect(currentLease()).toBeNull();
  state().cancel();
  // Closing the tool is enough: the same transaction commits without being staged again.
  expect(await client.call("transaction.commit")).toMatchObject({ revision: 1 });
});

it("puts new steps at the end for everybody to see, and selects them for the user only", async () => {
  state().setRollback(plate.id);
  // The callback reads a constant declared below it, so it must not run before that lease has been
  // taken.
  const assistant = new ApiClient(document, {
    ...OUTSIDE_AGENT,
    lease: { kind: "assistant", leaseId: () => lease?.id ?? null },
  });
  const lease = acquireLease({ holder: "assistant", label: "Assistant" });
  state().setSelection([{ kind: "feature", featureId: outline.id }]);
  await assistant.call("feature.create", pad(5));
  // The rollback is lifted so that the new step shows, while the user's selection of the sketch
  // survives the assistant's write.
  expect(state()).toMatchObject({ rollbackBefore: null, selection: [{ featureId: outline.id }] });
  if (lease) releaseLease(lease.id);
  expect(await client.call("feature.create", pad(6))).toMatchObject({ committed: true, bodies: [{}, {}, {}] });
  // The outside client's write, unlike the assistant's, replaces the user's selection, here with
  // an empty one.
  expect([distances(), state().selection]).toEqual([[3, 5, 6], []]);
});

it("builds on the whole History while the user looks at an earlier step", async () => {
  state().setRollback(plate.id);
  const { kind, params } = pad(5);
  // The join needs the plate's body, which lies behind the rollback mark, so it succeeds only if
  // the whole list is evaluated.
  const onPlate = { ...params, operation: "join", targetBodyId: `body:${plate.id}` };
  expect(await client.call("feature.create", { kind, params: onPlate })).toMatchObject({ committed: true });
});
