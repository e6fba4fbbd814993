/*
 * Checks that both ways through makeComponent, from loose bodies and from an existing folder, cut
 * a derived name to the 200 characters that a component may have.
 */
import { expect, it } from "vitest";

import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { commitAssembly, currentAssembly } from "#store/assembly/commit-assembly.ts";
import { documentStore } from "#store/document/document-store.ts";
import { itemsStore } from "#store/items-store.ts";
import { ScriptedKernel } from "#test/support/kernel/scripted-kernel.ts";
import { extrudeStep } from "#test/support/kernel/solid-steps.ts";

import { makeComponent } from "./make-component.ts";

it("makes components of a body and a folder whose names are too long for one", async () => {
  registerDocumentModel();
  const kernel = new ScriptedKernel();
  documentStore.getState().attachKernel(kernel);
  documentStore.getState().loadDocument([extrudeStep("a", "sketch", { distance: 1 })]);
  // Bodies are looked up in the evaluation, so the kernel has to finish before "body:a" can be
  // found.
  await kernel.finishAll();
  // One character over the limit, the smallest length that has to be cut.
  const name = "n".repeat(201);
  itemsStore.getState().renameBody("body:a", name);
  const folder = itemsStore.getState().createFolder({ name });
  for (const source of [{ bodyIds: ["body:a"] }, { folder }]) {
    commitAssembly(makeComponent(currentAssembly(), source).assembly);
  }
  expect(currentAssembly().components.map((component) => component.name.length)).toEqual([200, 200]);
});
