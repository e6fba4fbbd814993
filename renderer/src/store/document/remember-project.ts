import { documentStore, type DocumentStore } from "./document-store.ts";

/** What the user is told when work could not end for that reason. */
export const OTHER_PROJECT = "Another project was opened meanwhile.";

/** For work that takes a while: the answered function tells whether the project that is open now still is. */
export function rememberProject({ getState }: Pick<DocumentStore, "getState"> = documentStore): () => boolean {
  const { documentGeneration } = getState();
  return () => getState().documentGeneration === documentGeneration;
}
