import { createStore } from "#store/observable.ts";

/** Whether the name of the conversation is being edited. */
export const renamingStore = createStore(() => ({ renaming: false }));
