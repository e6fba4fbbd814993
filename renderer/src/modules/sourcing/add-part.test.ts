/*
 * Tests adding a catalogue part through the sourcing slice of the real document store, with a
 * scripted kernel in place of the CAD kernel. Each test starts an add without awaiting it, lets
 * the kernel finish, and then looks at the names in the History. The document is loaded anew
 * before each test.
 */
import { beforeEach, expect, it } from "vitest";

import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { documentStore } from "#store/document/document-store.ts";
import { acquireLease, releaseLease } from "#store/edit-lease.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { ScriptedKernel } from "#test/support/kernel/scripted-kernel.ts";
import { extrudeStep, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";

import type { PartDownload } from "./catalogue/download.ts";
import { parseCataloguePart } from "./catalogue/parse-part.ts";
import { sourcingModule } from "./sourcing-module.ts";
import { sourcingStoreSlice } from "./sourcing-slice.ts";

let kernel: ScriptedKernel;
const state = () => sourcingStoreSlice.of(documentStore.getState());
const names = (): readonly string[] => state().features.map(({ name }) => name);

function bearing(): PartDownload {
  const part = parseCataloguePart({
    id: "b",
    name: "Bearing",
    stepUrl: "https://media.parts-catalogue.example/b.step",
  });
  if (!part) throw new Error("It is no part");
  return { part, data: "", fileName: "b.step", sha256: "", verified: false };
}

const add = (): Promise<boolean> => state().addCataloguePart(bearing(), null);

beforeEach(async () => {
  registerDocumentModel();
  installModules([sourcingModule]);
  const plate = extrudeStep("plate", "outline");
  kernel = new ScriptedKernel();
  state().attachKernel(kernel);
  // Two extrusions of the same outline, so there is a step after the one where the rollback
  // stands.
  state().loadDocument([sketchStep("outline", rectangle([0, 0], 20, 10)), plate, { ...plate, id: "later" }]);
  await kernel.finishAll();
});

it("puts a part where the History is rolled back to", async () => {
  const [outline, plate, later] = names();
  state().setRollback("later");
  await kernel.finishAll();
  const adding = add();
  await kernel.finishAll();
  await adding;
  // The part goes before "later", and the rollback stays on that step instead of moving to the new
  // one.
  expect([names(), state().rollbackBefore]).toEqual([[outline, plate, "Bearing", later], "later"]);
});

it("names the agent that keeps a part out", async () => {
  const before = names();
  const adding = add();
  // Taken after the add has begun but before the kernel answers, so it is the commit at the end
  // that is refused.
  const lease = acquireLease({ holder: "external", label: "Script" });
  // The rejection is awaited together with the kernel, so it has a handler by the time the add
  // fails.
  await Promise.all([
    expect(adding).rejects.toThrow("Script is working on the model. Stop it to edit."),
    kernel.finishAll(),
  ]);
  releaseLease(lease?.id ?? "");
  expect(names()).toEqual(before);
});
