/*
 * Calls the export methods through an API client on small documents with a real model kernel. The
 * first test compares masses before and during an open transaction, and the second looks at the
 * steps reported as failed.
 */
import { expect, it } from "vitest";

import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { agentApiModule } from "#interface/agent-api/agent-api-module.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { openModelKernel } from "#test/support/kernel/model-kernel.ts";
import { extrudeStep, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { ApiClient, openDocument } from "#test/support/program/api-client.ts";

import { assemblyModule } from "../../assembly-module.ts";

it("weighs parts as they are staged, whatever the resolution", async () => {
  registerDocumentModel();
  installModules([agentApiModule, assemblyModule]);
  const plate = extrudeStep("plate", "outline", { distance: 5 });
  const client = new ApiClient(
    await openDocument([sketchStep("outline", rectangle([0, 0], 20, 10)), plate], await openModelKernel()),
  );
  await client.ask("assembly.components.create", { bodyIds: ["body:plate"], name: "Base", grounded: true });
  // Object gives the untyped answer a shape that can be indexed; the single component makes the
  // first link the plate.
  const massOf = async (resolution: string): Promise<unknown> =>
    Object(await client.handle("export.urdf", { resolution })).links[0].mass;
  const before = await massOf("current");
  // The edit stays uncommitted until the cancel below, so the masses in between can only change if
  // the export reads staged shapes.
  await client.ask("transaction.begin");
  await client.handle("feature.edit", { featureId: "plate", params: { distance: 10 } });
  const staged = await massOf("current");
  expect(staged).toEqual(await massOf("fine"));
  // The plate grows from 5 to 10 thick, which doubles its volume.
  expect(staged).not.toEqual(before);
  await client.ask("transaction.cancel");
  await client.ask("lease.release");
});

it("says which steps the meshes lack", async () => {
  registerDocumentModel();
  installModules([agentApiModule, assemblyModule]);
  const steps = [sketchStep("outline", rectangle([0, 0], 20, 10)), extrudeStep("plate", "outline")];
  // The rib refers to a sketch that is not among the steps and fails, while the plate can still be
  // exported.
  const client = new ApiClient(await openDocument([...steps, extrudeStep("rib", "gone")], await openModelKernel()));
  expect(await client.handle("export.urdf")).toMatchObject({ errors: { rib: expect.any(String) } });
});
