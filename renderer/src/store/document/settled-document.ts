import { whenSavedStateLoaded } from "#store/project-file/saver-registry.ts";

import { changesMade } from "./changes-made.ts";
import type { DocumentState } from "./document-state.ts";
import { documentStore } from "./document-store.ts";
import { OTHER_PROJECT, rememberProject } from "./remember-project.ts";

/**
 * The model as it is after the latest edit, with all that its project holds. Fails if another project is opened, and if
 * the bodies are those of earlier steps, because the user or a fault stopped the kernel.
 */
export async function settledDocument(): Promise<DocumentState> {
  const isStillOpen = rememberProject();
  await whenSavedStateLoaded();
  await changesMade(documentStore);
  await documentStore.getState().whenSettled();
  if (!isStillOpen()) throw new Error(OTHER_PROJECT);
  const state = documentStore.getState();
  const { evaluationError, features } = state;
  if (evaluationError && features.length > 0)
    throw new Error(`The model is not up to date. ${evaluationError.message}`);
  return state;
}
