import { ASSISTANT_SESSIONS_FIELD } from "#foundation/model/assistant/sessions-field.ts";
import { fieldSaver } from "#store/project-file/field-saver.ts";

import { assistantSessionActions, assistantSessionStore } from "./session-store.ts";

const loadListeners = new Set<() => void>();

/** Calls back after each project's conversations have been loaded, also when there are none. */
export function onSessionsLoaded(listener: () => void): () => void {
  loadListeners.add(listener);
  return () => loadListeners.delete(listener);
}

/** A conversation without a transcript isn't worth keeping. */
export const assistantSessionsSaver = fieldSaver({
  id: "assistant.sessions",
  order: 410,
  field: ASSISTANT_SESSIONS_FIELD,
  save: () => assistantSessionStore.getState().sessions.filter(({ events }) => events.length > 0),
  load(sessions = []) {
    assistantSessionActions.replaceAll(sessions);
    for (const listener of loadListeners) listener();
  },
  subscribe: (onChange) =>
    assistantSessionStore.subscribe(({ sessions }, former) => {
      if (sessions !== former.sessions) onChange();
    }),
});
