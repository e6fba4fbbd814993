/*
 * Makes twelve edits, each computed, then undoes them while counting the requests that reach the
 * kernel. The number of bodies tells which list of steps the shown result belongs to.
 */
import { expect, it } from "vitest";

import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { ScriptedKernel } from "#test/support/kernel/scripted-kernel.ts";

import { createDocumentStore } from "../document-store.ts";

registerDocumentModel();

it("undoes the latest edits at once, and has older ones computed again instead of keeping all their meshes", async () => {
  const kernel = new ScriptedKernel();
  const store = createDocumentStore();
  const state = () => store.getState();
  state().attachKernel(kernel);
  state().loadDocument([]);
  for (let k = 1; k <= 12; k++) {
    state().addFeature({ id: `s${k}`, name: `Step ${k}`, kind: "testStep", suppressed: false });
    // oxlint-disable-next-line no-await-in-loop -- as many edits, each of them computed
    await kernel.finishAll();
  }
  const bodiesAfterUndo = async (): Promise<readonly [bodies: number, requests: number]> => {
    // Emptied before the undo, so that the edits' own requests don't count.
    kernel.requests.length = 0;
    state().undo();
    await kernel.finishAll();
    return [state().evaluation.bodies.length, kernel.requests.length];
  };
  expect([await bodiesAfterUndo(), await bodiesAfterUndo()]).toEqual([
    [11, 0],
    [10, 0],
  ]);
  // Five results are kept, those of 8 to 12 steps. These seven undos lead from ten steps to three
  // and the next to two, whose result was dropped long ago, hence one request.
  for (let k = 0; k < 7; k++) state().undo();
  expect(await bodiesAfterUndo()).toEqual([2, 1]);
});
