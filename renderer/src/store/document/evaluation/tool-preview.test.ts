/*
 * Follows a tool's draft from a change, through the request to a scripted kernel, to the preview
 * in the store. Each draft carries a size that comes back in the mesh id, so the tests can compare
 * what was asked for with what is shown. Control over when a job finishes lets them place changes,
 * cancellations and foreign requests in between.
 */
import { beforeAll, beforeEach, expect, it } from "vitest";

import { isFeatureTool, type FeatureTool } from "#store/tools/active-tool.ts";
import { everybodyReacted, ScriptedKernel } from "#test/support/kernel/scripted-kernel.ts";
import { boxDraft, registerBoxTool } from "#test/support/program/box-tool.ts";

import type { DocumentState } from "../document-state.ts";
import { createDocumentStore, type DocumentStore } from "../document-store.ts";

beforeAll(registerBoxTool);

let kernel: ScriptedKernel;
let store: DocumentStore;
const state = (): DocumentState => store.getState();

function tool(): FeatureTool {
  const { activeTool } = state();
  if (!isFeatureTool(activeTool)) throw new Error("No draft is open");
  return activeTool;
}

/** The size of the box that the preview shows. */
const shownSize = (): unknown => /"size":(\d+)/u.exec(tool().previewEvaluation?.bodies[0]?.meshId ?? "")?.[1];
/**
 * The tool's own step is the last one in its request. A request without steps gives undefined.
 */
const askedSizes = (): unknown[] => kernel.requests.map(({ features }) => features.at(-1)?.size);
/**
 * Without a size the draft can't make its step and waits for references; `fails` makes the step
 * end with that error.
 */
const setSize = (size: number | undefined, fails?: string): void =>
  state().updateFeatureDraft(() => boxDraft({ ...(size !== undefined && { size }), ...(fails && { fails }) }));

beforeEach(async () => {
  kernel = new ScriptedKernel();
  store = createDocumentStore();
  state().attachKernel(kernel);
  state().loadDocument([]);
  // The evaluation of the empty document is finished and forgotten here, so the lists below begin
  // with the tool's requests.
  await kernel.finishAll();
  kernel.requests.length = 0;
});

it("asks for nothing while references are missing, then only for the newest of quick changes", async () => {
  state().beginFeatureTool(boxDraft());
  await everybodyReacted();
  expect([tool().phase, tool().previewPending, askedSizes()]).toEqual(["collectingReferences", false, []]);

  setSize(1);
  await everybodyReacted();
  // The job for size 1 is still under way, so none of these starts another. When it ends, the
  // request is built from the state of that moment, which is size 4.
  for (const size of [2, 3, 4]) setSize(size);
  await kernel.finish();
  expect([tool().phase, tool().previewPending, shownSize()]).toEqual(["preview", true, "1"]);
  await kernel.finishAll();
  expect([askedSizes(), shownSize(), tool().previewPending]).toEqual([[1, 4], "4", false]);
  expect(kernel.requests[0]).toMatchObject({ channel: "preview", quality: "preview" });
});

it("has the kernel go on with the newest change before the window shows what came", async () => {
  state().beginFeatureTool(boxDraft({ size: 1 }));
  await everybodyReacted();
  setSize(2);
  let askedWhenShown: unknown;
  // Keeps the requests as they stood at the first change of the store that shows size 1. Size 2
  // must be among them already.
  store.subscribe(() => (askedWhenShown ??= shownSize() === "1" ? askedSizes() : undefined));
  await kernel.finishAll();
  expect([askedWhenShown, shownSize()]).toEqual([[1, 2], "2"]);
});

it("keeps the last good preview beside the newest error, and commits only another draft", async () => {
  state().beginFeatureTool(boxDraft({ size: 1 }));
  await kernel.finishAll();
  // This job ends as done, with an error for the step in its result; the one for size 3 fails as a
  // whole. Either way the evaluation of size 1 stays.
  setSize(2, "Too thin");
  await kernel.finishAll();
  expect([tool().previewError, shownSize()]).toEqual(["Too thin", "1"]);
  state().commit();
  expect(state().features).toEqual([]);

  setSize(3);
  await kernel.finish(new Error("Out of memory"));
  expect([tool().previewError, tool().previewPending, shownSize()]).toEqual(["Out of memory", false, "1"]);
  setSize(4);
  // Runs before the microtask that would ask for a preview of size 4, so a draft without a known
  // error needn't wait for one.
  state().commit();
  expect(state().features).toMatchObject([{ id: "feature-testBox-1", name: "Box 1", size: 4 }]);
  expect(state().activeTool).toBeNull();
});

it("lets no late result reach the next tool, nor one that waits for references again", async () => {
  state().beginFeatureTool(boxDraft({ size: 1 }));
  await everybodyReacted();
  state().cancel();
  state().beginFeatureTool(boxDraft());
  // Ends the job of the cancelled tool. It is no longer the store's preview job, so its outcome is
  // ignored.
  await kernel.finish();
  expect(tool().previewEvaluation).toBeNull();

  setSize(2);
  await everybodyReacted();
  setSize(undefined);
  await kernel.finish();
  expect([tool().previewEvaluation, tool().previewPending]).toEqual([null, false]);
});

it("gives way to an agent on the same channel, and follows once the agent's turn has come", async () => {
  // Keeps the kernel busy, so that the tool's request has to wait and the agent's can take its
  // place.
  const background = kernel.evaluate({ channel: "background", revision: 1, features: [] });
  state().beginFeatureTool(boxDraft({ size: 1 }));
  await everybodyReacted();
  const agent = kernel.evaluate({ channel: "preview", revision: 1, features: [] });
  const settled = state().whenSettled();
  setSize(2);
  await kernel.finishAll();
  await settled;
  expect([await background.outcome, await agent.outcome]).toMatchObject([{ kind: "done" }, { kind: "done" }]);
  // Size 1 lost its place before it started and is never computed. The tool asks again only once
  // the agent's job runs, and then with size 2.
  expect([askedSizes(), shownSize(), tool().previewPending]).toEqual([[undefined, undefined, 2], "2", false]);
});

it("is computed anew by another kernel", async () => {
  state().beginFeatureTool(boxDraft({ size: 1 }));
  await everybodyReacted();
  // The helpers read this variable, so from here on they see the new kernel's requests: first the
  // document without steps, then the tool's. The old kernel's job is never finished.
  kernel = new ScriptedKernel();
  state().attachKernel(kernel);
  await kernel.finishAll();
  expect([askedSizes(), shownSize(), tool().previewPending]).toEqual([[undefined, 1], "1", false]);
});
