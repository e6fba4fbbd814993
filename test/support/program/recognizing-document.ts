/** The window's document with the real kernel and feature recognition, and an agent. */
import { registerDocumentModel } from "#foundation/model/document-model.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { agentApiModule } from "#interface/agent-api/agent-api-module.ts";
import type { recognitionReport } from "#modules/recognition/api/recognition-report.ts";
import { recognitionModule } from "#modules/recognition/recognition-module.ts";
import { recognitionSlice } from "#modules/recognition/recognition-slice.ts";
import { documentStore } from "#store/document/document-store.ts";
import { installModules } from "#store/modules/install-modules.ts";

import { MODEL_OPERATIONS } from "../../../renderer/src/app/model-operations.ts";
import { importOf } from "../kernel/import-steps.ts";
import { openModelKernel } from "../kernel/model-kernel.ts";

import { ApiClient } from "./api-client.ts";

/**
 * Importers wait here until the kernel is open. The store and the agent's client below share this
 * one.
 */
export const kernel = await openModelKernel({ operations: MODEL_OPERATIONS });

registerDocumentModel();
installModules([agentApiModule, recognitionModule]);
/**
 * Reads the store at each call. Take it anew after a load, as a result kept from before may show
 * the former document.
 */
export const state = () => recognitionSlice.of(documentStore.getState());
state().attachKernel(kernel);

const client = new ApiClient({ store: documentStore, kernel });

/** Answers the result, or what the agent is told instead. */
export const ask = async (method: string, params?: object) => Object(await client.ask(method, params));

/**
 * Goes to the session directly and not through ask(). A `bodyId` in the params would replace the
 * first argument.
 */
export const recognize = async (bodyId: string, params?: object): Promise<ReturnType<typeof recognitionReport>> =>
  Object(await client.session.handle("feature.recognize", { bodyId, ...params }));

export async function load(steps: readonly FeatureRecord[]): Promise<void> {
  state().loadDocument(steps);
  // Callers read the evaluation right afterwards, so it has to be complete by then.
  await state().whenSettled();
}

/**
 * NaN for a body that isn't there equals no number, so a comparison with an expected volume fails.
 */
export const volumeOf = (bodyId: string): number =>
  state().evaluation.bodies.find(({ id }) => id === bodyId)?.volume ?? NaN;

/** What the steps make, turned askew if asked, as it comes from a STEP file: one step and one body. */
export async function loadAsImport(steps: readonly FeatureRecord[], askew = false): Promise<string> {
  await load(steps);
  const [{ evaluation }, turn] = [state(), { rx: 20, ry: 35, rz: 50, dx: 7, dy: -3, dz: 11, pivot: [0, 0, 0] }];
  // Stops at the first failed step, before a partial model is exported.
  const [failure] = Object.values(evaluation.errors);
  if (failure !== undefined) throw new Error(failure);
  // Turns and shifts the first body only. It is added to the exported steps and never loaded into
  // the document.
  const move = {
    id: "move",
    name: "Move",
    kind: "transform",
    suppressed: false,
    bodyId: evaluation.bodies[0]?.id,
    ...turn,
    copy: false,
  };
  await load([importOf("part.step", await kernel.exportStep(askew ? [...steps, move] : steps))]);
  // Needs a fresh state(), as `evaluation` still belongs to the original steps.
  return state().evaluation.bodies[0]?.id ?? "";
}
