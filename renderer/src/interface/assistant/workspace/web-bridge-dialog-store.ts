/*
 * Holds whether the web bridge dialog is open; it starts closed.
 */
import { createStore } from "#store/observable.ts";

export const webBridgeDialogStore = createStore(() => ({ open: false }));
