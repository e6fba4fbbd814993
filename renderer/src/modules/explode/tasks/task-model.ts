import { explodeSceneFor } from "#foundation/model/explode/scene/explode-scene.ts";
import type { KernelClient } from "#kernel/client/kernel-client.ts";
import { currentTransformContext } from "#store/assembly/current-scene.ts";
import { documentStore } from "#store/document/document-store.ts";
import { activeFeatures } from "#store/document/evaluation/active-features.ts";
import { settledDocument } from "#store/document/settled-document.ts";
import { itemsStore } from "#store/items-store.ts";

import { clearanceOf } from "../clearance/pair-overlap.ts";
import { ExplodeEditError } from "../explode-errors.ts";

let kernel: KernelClient | null = null;

export function setExplodeKernel(client: KernelClient): void {
  kernel = client;
}

/** The model at rest as it is once it has been rebuilt, and the kernel to ask about it. */
export async function taskModel() {
  // The bodies must be those of the steps that the kernel is asked about.
  const state = await settledDocument();
  if (!kernel) throw new ExplodeEditError("The CAD kernel is still loading", "conflict");
  const context = currentTransformContext(state);
  const measure = clearanceOf(kernel, activeFeatures(state.features, state.rollbackBefore));
  /** Refuses to go on with answers about a model that the user has changed meanwhile. */
  const requireUnchanged = (): void => {
    const { features, rollbackBefore, parameters, assemblyDocument } = documentStore.getState();
    const isSame =
      features === state.features &&
      rollbackBefore === state.rollbackBefore &&
      parameters === state.parameters &&
      assemblyDocument.assembly === context.assemblyDocument.assembly &&
      itemsStore.getState().parent === context.items.parent;
    if (!isSame) throw new ExplodeEditError("The model changed meanwhile: start again", "conflict");
  };
  return { context, scene: explodeSceneFor(context), measure, requireUnchanged };
}
