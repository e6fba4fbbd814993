import { documentStore } from "./document-store.ts";

/** Calls back whenever another project takes the place of this one. Answers how to stop. */
export const onOtherProject = (run: () => void): (() => void) =>
  documentStore.subscribe(({ documentGeneration }, former) => {
    if (documentGeneration !== former.documentGeneration) run();
  });
