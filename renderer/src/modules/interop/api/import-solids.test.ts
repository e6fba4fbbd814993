/*
 * Imports a STEP file through the API against a scripted kernel and checks how the folders of the
 * new body are told, first in the answer of the import and then in `bodies.list` once the body was
 * moved out.
 */
import { expect, it } from "vitest";

import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { bodyItemKey } from "#foundation/model/items/item-keys.ts";
import { agentApiModule } from "#interface/agent-api/agent-api-module.ts";
import { documentStore } from "#store/document/document-store.ts";
import { itemsStore } from "#store/items-store.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { ScriptedKernel, scriptedResult } from "#test/support/kernel/scripted-kernel.ts";
import { ApiClient } from "#test/support/program/api-client.ts";

import { interopModule } from "../interop-module.ts";

it("tells the folders that imported parts lie in, and no longer those that the user took them out of", async () => {
  registerDocumentModel();
  installModules([agentApiModule, interopModule]);
  const kernel = new ScriptedKernel();
  // The scripted kernel reads no assembly from the file, so the folder path is put on each body
  // here. The file itself needs only some bytes.
  kernel.evaluateSteps = (steps) => {
    const result = scriptedResult(steps);
    for (const body of result.bodies) Object.assign(body, { itemPath: ["Car", "Axle"] });
    return result;
  };
  documentStore.getState().attachKernel(kernel);
  documentStore.getState().loadDocument([]);
  const client = new ApiClient({ store: documentStore, kernel });

  const wheel = { fileName: "wheel.step", data: btoa("ISO-10303-21;") };
  const imported = Object(await client.call("import.step", wheel));
  expect(imported).toMatchObject({ bodies: [{ itemPath: ["Car", "Axle"] }], parts: [{ itemPath: ["Car", "Axle"] }] });
  // Null takes the body out of its folders, although the kernel's result still states the path.
  itemsStore.getState().moveToFolder([bodyItemKey(imported.createdBodyIds[0])], null);
  expect(Object(await client.call("bodies.list"))[0]).not.toHaveProperty("itemPath");
});
