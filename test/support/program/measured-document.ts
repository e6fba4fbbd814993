/** The window's document with the real kernel, the modules that measure and check it, and an agent. */
import { registerDocumentModel } from "#foundation/model/document-model.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { agentApiModule } from "#interface/agent-api/agent-api-module.ts";
import { measureClearance } from "#kernel/queries/clearance.ts";
import { measureDistance } from "#kernel/queries/distance.ts";
import { checksModule } from "#modules/checks/checks-module.ts";
import { measureModule } from "#modules/measure/measure-module.ts";
import { parametersModule } from "#modules/parameters/parameters-module.ts";
import type { LoadOptions } from "#store/document/document-state.ts";
import { documentStore } from "#store/document/document-store.ts";
import { installModules } from "#store/modules/install-modules.ts";

import { openModelKernel } from "../kernel/model-kernel.ts";

import { ApiClient } from "./api-client.ts";

/**
 * Importing this module waits here until the kernel is open. The store, the modules and the
 * agent's client below share this one kernel, and so do the tests of the importing file.
 */
export const kernel = await openModelKernel({ operations: { measureClearance, measureDistance } });
export const state = () => documentStore.getState();

registerDocumentModel();
installModules([agentApiModule, parametersModule, measureModule, checksModule]);
// Attached before a test can load steps, since `openSteps` waits for them to be evaluated.
state().attachKernel(kernel);
for (const module of [measureModule, checksModule]) module.install?.({ kernel, workers: false });

/**
 * Works on the same store as `state()`, so what the agent changes can be read there, and steps
 * opened by `openSteps` are there for the agent.
 */
const client = new ApiClient({ store: documentStore, kernel });

/** Answers the result, or what the agent is told instead. */
export const ask = async (method: string, params?: object) => Object(await client.ask(method, params));

/**
 * Loading alone does not report a step that fails: its message lands in `evaluation.errors`. Once
 * the document has settled, the first message there is thrown; an empty record passes.
 */
export async function openSteps(steps: readonly FeatureRecord[], options?: LoadOptions): Promise<void> {
  state().loadDocument(steps, options);
  await state().whenSettled();
  const [failure] = Object.values(state().evaluation.errors);
  if (failure !== undefined) throw new Error(failure);
}

/**
 * Takes the id of the feature, not of the body: `feature-primitive-1` gives
 * `body:feature-primitive-1`. The constant type keeps `kind` a literal.
 */
export const bodyTarget = (id: string) => ({ kind: "body", bodyId: `body:${id}` }) as const;
export const faceTarget = (id: string, select: string) => ({ kind: "face", face: { bodyId: `body:${id}`, select } });
export const edgeTarget = (id: string, select: string) => ({ kind: "edge", edge: { bodyId: `body:${id}`, select } });
