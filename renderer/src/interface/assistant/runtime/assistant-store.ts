import { createStore } from "#store/observable.ts";

import type { AssistantState } from "./assistant-state.ts";
import { readPreferredProvider } from "./preferred-provider.ts";

/** What the user interface shows of the assistant; `assistantActions` changes it. */
export const assistantStore = createStore<AssistantState>(() => ({
  available: false,
  unavailableReason: "The assistant is starting.",
  open: false,
  settings: null,
  discoveries: [],
  discovering: false,
  provider: null,
  live: [],
  busy: false,
  references: [],
  images: new Map(),
  pick: null,
  stopping: false,
  queued: [],
  progress: null,
  lastImage: null,
  turnStartedAt: null,
  review: null,
  reviewUndoable: false,
  reviewScrub: null,
  choice: { model: null, effort: null },
  catalog: null,
  catalogs: new Map(),
  auth: new Map(),
  preferredProvider: readPreferredProvider(),
}));
