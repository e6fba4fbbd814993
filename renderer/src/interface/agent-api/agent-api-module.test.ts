/*
 * Runs the agent API module against the real document and project stores, with a scripted kernel
 * in place of a working one. The first test builds a project from a template through the session
 * factory that `install` hands to the project file store. The second drives the same stores as an
 * external client. The stores are shared by both tests and only the kernel is replaced between
 * them, so state that a test changes has to be put back.
 */
import { beforeAll, beforeEach, expect, it } from "vitest";

import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { projectFileStore } from "#interface/project-file/project-file-store.ts";
import { shellUiCoreModule } from "#interface/shell-ui/core-module.ts";
import { documentStore } from "#store/document/document-store.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { registerProjectTemplates, type ProjectTemplate } from "#store/modules/project-templates.ts";
import { ScriptedKernel } from "#test/support/kernel/scripted-kernel.ts";
import { ApiClient } from "#test/support/program/api-client.ts";

import { agentApiModule } from "./agent-api-module.ts";
import { appSessionHost } from "./session/app-session-host.ts";

/**
 * The `build` function gets a `call` that takes a method name and parameters, as an API client
 * does, so a template goes through the same methods as agents.
 */
const GEAR_TEMPLATE: ProjectTemplate = {
  id: "gear",
  name: "Gear",
  description: "",
  async build(call) {
    await call("feature.create", { kind: "importStep", params: { fileName: "gear.step", data: "AA==" } });
  },
};

let kernel: ScriptedKernel;

beforeAll(() => {
  registerDocumentModel();
  installModules([shellUiCoreModule, agentApiModule]);
});
beforeEach(() => {
  kernel = new ScriptedKernel();
  documentStore.getState().attachKernel(kernel);
});

it("builds the projects of templates", async () => {
  // The module is installed again with the kernel of this test, because the session factory keeps
  // the kernel it was given, and that one has to be the kernel finished below.
  agentApiModule.install?.({ kernel, workers: false });
  registerProjectTemplates("test", [GEAR_TEMPLATE]);

  // Not awaited yet, so that the kernel's work can be finished while the build is under way.
  const isBuilt = projectFileStore.getState().newFromTemplate("gear");
  await kernel.finishAll();
  expect(await isBuilt).toBe(true);
  // `toMatchObject` compares the length of arrays too, so the project must hold exactly one step.
  expect(documentStore.getState()).toMatchObject({ projectName: "Gear", features: [{ name: "Import 1" }] });
});

it("lets clients work on the project of the window, but not discard the user's changes", async () => {
  const client = new ApiClient({ store: documentStore, kernel }, appSessionHost({ kind: "external", label: "Script" }));
  expect(await client.call("project.new", { name: "Lamp" })).toMatchObject({ projectName: "Lamp" });
  const { createdAt } = projectFileStore.getState();
  expect(await client.call("project.save")).toMatchObject({ text: expect.stringContaining(createdAt) });
  projectFileStore.setState({ dirty: true });
  // The refusal comes back as a value with a code; `call` does not throw it.
  expect(await client.call("project.new")).toMatchObject({ code: "confirmationRequired" });
  // The store outlives the test, so the unsaved mark is cleared again.
  projectFileStore.setState({ dirty: false });
  client.session.dispose();
});
