import { expect, it } from "vitest";

import { registerDocumentModel } from "#foundation/document-model.ts";
import { documentStore } from "#store/document/document-store.ts";
import { installModules, startModules } from "#store/modules/install-modules.ts";
import { registerProjectTemplates } from "#store/modules/project-templates.ts";
import { ScriptedKernel } from "#test/scripted-kernel.ts";

import { projectFileStore } from "../shell-ui/project-file/project-file-store.ts";

import { agentApiModule } from "./agent-api-module.ts";

it("builds the projects of templates", async () => {
  registerDocumentModel();
  installModules([agentApiModule]);
  const kernel = new ScriptedKernel();
  documentStore.getState().attachKernel(kernel);
  startModules([agentApiModule], { kernel, workers: false });
  const params = { fileName: "gear.step", data: "AA==" };
  registerProjectTemplates("test", [
    {
      id: "gear",
      name: "Gear",
      description: "",
      async build(call) {
        await call("feature.create", { kind: "importStep", params });
      },
    },
  ]);

  const isBuilt = projectFileStore.getState().newFromTemplate("gear");
  await kernel.finishAll();
  expect(await isBuilt).toBe(true);
  expect(documentStore.getState()).toMatchObject({ projectName: "Gear", features: [{ name: "Import 1" }] });
});
