import { createStore, type Store } from "#store/observable.ts";

/** What the user has written and not sent yet. It belongs to the island, as the chat gives way when the bridge stops. */
export type UnsentPrompt = Store<{ readonly text: string }>;

export const createUnsentPrompt = (): UnsentPrompt => createStore(() => ({ text: "" }));
