/*
 * Checks how a tool's step that changes an existing body is committed: the kernel tries it first,
 * and only a step that passes, or could not be tried, is appended. Each test starts with one
 * evaluated body and a tool open on it whose preview is finished, so a commit leads straight to
 * the check. The scripted kernel finishes jobs on demand, which lets changes be slipped in while
 * the check runs. What is asserted is mostly the list of steps, the open tool and the requests
 * that were sent.
 */
import { beforeAll, beforeEach, describe, expect, it, test } from "vitest";

import { registerDocumentModel } from "#foundation/model/document-model.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationOutcome } from "#kernel/client/kernel-client.ts";
import { registerTool } from "#store/tools/tool-registry.ts";
import { everybodyReacted, ScriptedKernel, scriptedResult } from "#test/support/kernel/scripted-kernel.ts";
import { boxDraft, registerBoxTool } from "#test/support/program/box-tool.ts";

import type { DocumentState } from "../document-state.ts";
import { createDocumentStore, type DocumentStore } from "../document-store.ts";

// Registrations are not tied to a store, so once is enough for all tests, while kernel and store
// are made anew for each.
beforeAll(() => {
  registerDocumentModel();
  registerBoxTool();
});

const base: FeatureRecord = { id: "base", name: "Base", kind: "testStep", suppressed: false };
/**
 * Naming an existing body as target is what sends this step through the check instead of appending
 * it directly.
 */
const joined = boxDraft({ size: 1, targetBodyId: "body:base" });

let kernel: ScriptedKernel;
let store: DocumentStore;
const state = (): DocumentState => store.getState();

/** Opens the tool with a finished preview, and forgets what the kernel has done so far. */
beforeEach(async () => {
  kernel = new ScriptedKernel();
  store = createDocumentStore();
  state().attachKernel(kernel);
  state().loadDocument([]);
  state().addFeature(base);
  state().beginFeatureTool(joined);
  await kernel.finishAll();
  // From here on the list holds only what a test itself causes, so its length can be compared.
  kernel.requests.length = 0;
});

it("commits a step that changes a body after a check, whose result serves the document too", async () => {
  state().commit();
  // A second commit during the check must neither send another request nor append the step twice.
  state().commit();
  const settled = state().whenSettled();
  // The check is still under way, so only the base step is there.
  expect(state().features).toHaveLength(1);
  await kernel.finishAll();
  await settled;
  const [step] = state().features.slice(1);
  // The list has exactly one entry: no "document" request follows, because the check's result is
  // handed over with the commit.
  expect(kernel.requests).toMatchObject([{ channel: "preview", commitCheck: [step?.id] }]);
  // The result becomes the document's evaluation, so it is requested without a quality, just as
  // the document itself is.
  expect(kernel.requests[0]).not.toHaveProperty("quality");
  expect(state()).toMatchObject({
    activeTool: null,
    evaluationPending: false,
    selection: [{ kind: "feature", featureId: step?.id }],
  });
  expect(state().evaluation.bodies[0]?.meshId).toContain(step?.id);
});

it("keeps the tool open with the kernel's reason when the step fails the check", async () => {
  const { evaluateSteps } = kernel;
  // Puts the error under the id of the last step, which is the one being tried; an error under
  // another id would not count as its failure.
  kernel.evaluateSteps = (features) => ({
    ...evaluateSteps(features),
    errors: { [features.at(-1)?.id ?? ""]: "Not a solid" },
    errorRefs: { [features.at(-1)?.id ?? ""]: { bodyId: "body:base" } },
  });
  state().commit();
  await kernel.finishAll();
  // The draft is unchanged since it failed, so this commit must not ask the kernel again; the
  // single request below proves it.
  state().commit();
  await kernel.finishAll();
  expect(state()).toMatchObject({
    features: [base],
    activeTool: { previewError: "Not a solid", previewErrorRefs: { bodyId: "body:base" }, previewPending: false },
  });
  expect(kernel.requests).toHaveLength(1);

  kernel.evaluateSteps = evaluateSteps;
  // A changed draft may be tried again, now with the kernel's normal answers.
  state().updateFeatureDraft(() => ({ ...joined, size: 2 }));
  state().commit();
  await kernel.finishAll();
  expect(state().features).toMatchObject([base, { size: 2 }]);
});

test.each<[change: string, change: () => void, isOpen: boolean]>([
  ["the user stops the computation", () => state().cancelKernelWork(), true],
  ["the draft has changed", () => state().updateFeatureDraft(() => ({ ...joined, size: 2 })), true],
  ["the tool was cancelled", () => state().cancel(), false],
  ["the last step was undone", () => state().undo(), true],
])("commits nothing when %s during the check", async (_, change, isOpen) => {
  // The check remembers the steps and the rollback bar from this moment; its result is used only
  // while they, and the check itself, are still current.
  state().commit();
  await everybodyReacted();
  change();
  kernel.becomeReady();
  await kernel.finishAll();
  await state().whenSettled();
  // The base step is filtered out because the undo removes it while the other changes keep it.
  expect(state().features.filter((feature) => feature !== base)).toEqual([]);
  expect(state().activeTool !== null).toBe(isOpen);
  // Counts only checks made for a commit, leaving out requests that carry a quality: the check is
  // not repeated after the change.
  expect(kernel.requests.filter(({ commitCheck, quality }) => commitCheck && !quality)).toHaveLength(1);
});

// The step is complete and merely waits for its trial, so beginning something else appends it
// rather than dropping it. The last column is the tool that is open afterwards.
test.each<[next: string, begin: () => void, tool: object | null]>([
  ["another tool", () => state().beginFeatureTool(boxDraft({ size: 5 })), { draft: { size: 5 } }],
  ["a sketch", () => state().leaveTool(), null],
])("keeps the step when %s begins during the check", async (_, begin, tool) => {
  state().commit();
  await everybodyReacted();
  begin();
  await kernel.finishAll();
  expect(state()).toMatchObject({ features: [base, { size: 1 }], activeTool: tool });
});

test.each<[change: string, change: () => void, features: readonly object[]]>([
  ["suppressed", () => state().setSuppressed("base", true), [{ id: "base", suppressed: true }, { size: 1 }]],
  ["deleted", () => state().deleteFeature("base"), [{ size: 1 }]],
])("keeps the finished step when another is %s during the check", async (_, change, features) => {
  state().commit();
  await everybodyReacted();
  change();
  await kernel.finishAll();
  expect(state().features).toMatchObject(features);
  // One undo takes back only the other change, which shows that the step was put into the history
  // before it and as a step of its own.
  state().undo();
  expect(state().features).toMatchObject([base, { size: 1 }]);
});

it("commits although the check could not be made, and leaves it to the document to tell what is wrong", async () => {
  state().commit();
  // A failed request is not a failed step: there is no result to hold against it, so it is
  // appended without one and the document is evaluated in the usual way.
  await kernel.finish(new Error("Out of memory"));
  expect(state().features).toHaveLength(2);
  await kernel.finishAll();
  expect(kernel.requests.at(-1)).toMatchObject({ channel: "document" });
});

it("makes the preview needless that waited for the kernel", async () => {
  // Keeps the kernel busy, so that the preview of size 2 has to wait.
  kernel.evaluate({ channel: "background", revision: 1, features: [] });
  state().updateFeatureDraft(() => ({ ...joined, size: 2 }));
  await everybodyReacted();
  state().commit();
  await kernel.finishAll();
  // The preview of size 2 is missing from the list: the check took its place before it could
  // start.
  expect(kernel.requests).toMatchObject([{ channel: "background" }, { commitCheck: [state().features[1]?.id] }]);
  expect(kernel.requests).toHaveLength(2);
});

// Here the preview has already started, unlike the one above that was still waiting. The commit is
// kept until the preview is done, and then the check follows.
describe("while the preview is still being computed", () => {
  beforeEach(async () => {
    state().updateFeatureDraft(() => ({ ...joined, size: 2 }));
    await everybodyReacted();
    state().commit();
  });

  it("shows that the tool is about to finish, and finishes it after preview and check", async () => {
    // Ends only the preview. The check is running now, so the step is not in the document yet.
    await kernel.finish();
    expect(state()).toMatchObject({ features: [base], isToolFinishing: true });
    await kernel.finish();
    expect(state()).toMatchObject({ features: [base, { size: 2 }], activeTool: null, isToolFinishing: false });
  });

  it("stays open at once when the preview fails", async () => {
    kernel.evaluateSteps = (features) => ({
      ...scriptedResult(features),
      errors: { [features.at(-1)?.id ?? ""]: "Not a solid" },
    });
    await kernel.finish();
    expect(state()).toMatchObject({ activeTool: { previewError: "Not a solid" }, isToolFinishing: false });
    // Whatever is still left to compute must not commit the step after all.
    await kernel.finishAll();
    expect(state().features).toEqual([base]);
  });

  it("takes what was changed since once it is committed as well", async () => {
    state().updateFeatureDraft(() => ({ ...joined, size: 3 }));
    // Commits again with the newer draft, so size 3 is appended and size 2 is not.
    state().commit();
    await kernel.finishAll();
    expect(state()).toMatchObject({ features: [base, { size: 3 }], activeTool: null });
  });
});

it("drops the check's result when the step's expression gives another number", async () => {
  // The expression "Sketch1.d1" names this dimension, whose value is 3, while the step itself
  // arrives with distance 1. The kernel therefore checks distance 1, but the committed step has
  // distance 3, and the result no longer fits it.
  const dimensions = [{ id: "m1", name: "d1", kind: "distance", refs: [], value: 3 }];
  const sketch = { ...base, id: "s", name: "Sketch 1", kind: "sketch", dimensions };
  const pad = { ...base, id: "pad", kind: "extrude", operation: "join", targetBodyId: "body:base", distance: 1 };
  registerTool({
    kind: "testTool",
    module: "test",
    commit: (_, { commitFeature }) => commitFeature({ ...pad, distanceExpression: "Sketch1.d1" }, []),
  });
  state().loadDocument([sketch, base]);
  // The tool is put straight into the record, as this test needs only its commit.
  store.setState({ activeTool: { kind: "testTool", phase: "preview" } });
  state().commit();
  await kernel.finishAll();
  expect(state().features[2]).toMatchObject({ id: "pad", distance: 3 });
  // The mesh id shows which numbers the body was built from: 3 means that the document was
  // evaluated anew.
  expect(state().evaluation.bodies[0]?.meshId).toContain('"distance":3');
});

it("comes to its turn beside an agent that asks again at once", async () => {
  // Asks again as soon as a newer request displaces its own, and returns the number of tries it
  // took.
  const agent = async (tries = 1): Promise<number> => {
    const outcome: EvaluationOutcome = await kernel.evaluate({ channel: "preview", revision: tries, features: [] })
      .outcome;
    return outcome.kind === "superseded" ? agent(tries + 1) : tries;
  };
  // While this runs, the agent and the check both wait on the preview channel, where two that each
  // ask again at once could displace one another without end.
  kernel.evaluate({ channel: "background", revision: 1, features: [] });
  const agentTries = agent();
  state().commit();
  await kernel.finishAll();
  // At most three tries are allowed, so neither side keeps the other from its turn.
  expect(await agentTries).toBeLessThan(4);
  expect(state().features).toHaveLength(2);
});
