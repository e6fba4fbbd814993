import type { DocumentStore } from "./document-store.ts";

/** Resolves once a value that was just typed is in the document, which may first be rebuilt with it. */
export const changesMade = ({ getState, subscribe }: DocumentStore): Promise<void> =>
  new Promise((resolve) => {
    if (!getState().history.isChanging) return resolve();
    const stop = subscribe(({ history }) => {
      if (history.isChanging) return;
      stop();
      resolve();
    });
  });
