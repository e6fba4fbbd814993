/** An agent that draws in a document with the real kernel and the real solver. */
import { registerDocumentModel } from "#foundation/model/document-model.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { agentApiModule } from "#interface/agent-api/agent-api-module.ts";
import { sketchingModule } from "#modules/sketching/sketching-module.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { setSketchSolverFactory } from "#store/sketch-solver.ts";

import { openModelKernel } from "../kernel/model-kernel.ts";
import { ApiClient, openDocument } from "../program/api-client.ts";

import { sketchSolver } from "./sketch-solver.ts";

const kernel = await openModelKernel();
registerDocumentModel();
installModules([agentApiModule, sketchingModule]);
setSketchSolverFactory(() => sketchSolver);

export async function sketchingAgent(features: readonly FeatureRecord[]) {
  const document = await openDocument(features, kernel);
  const client = new ApiClient(document);
  return {
    client,
    state: document.store.getState,
    /** About the sketch "s", unless the parameters name another step. */
    call: (method: string, params: object): Promise<unknown> => client.call(method, { featureId: "s", ...params }),
  };
}
