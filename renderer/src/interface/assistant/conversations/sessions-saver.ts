import type { AssistantSession, StoredRecord } from "#foundation/model/assistant/assistant-session.ts";
import { ASSISTANT_SESSIONS_FIELD } from "#foundation/model/assistant/sessions-field.ts";
import { fieldSaver } from "#store/project-file/field-saver.ts";

import { assistantSessionActions, assistantSessionStore } from "./session-store.ts";
import { trimTranscript } from "./transcript-limits.ts";

const loadListeners = new Set<() => void>();

/** Calls back after each project's conversations have been loaded, also when there are none. */
export function onSessionsLoaded(listener: () => void): () => void {
  loadListeners.add(listener);
  return () => loadListeners.delete(listener);
}

type UnfinishedRecords = (sessionId: string) => readonly StoredRecord[];

let unfinishedRecords: UnfinishedRecords = () => [];

/** What the running turn was asked: only its end puts that into the transcript, and it may never come to its end. */
export function setUnfinishedRecords(recordsOf: UnfinishedRecords): void {
  unfinishedRecords = recordsOf;
}

function withUnfinished(session: AssistantSession): AssistantSession {
  const records = unfinishedRecords(session.id);
  return records.length === 0 ? session : { ...session, events: trimTranscript([...session.events, ...records]) };
}

/** A conversation without a transcript isn't worth keeping. */
const keptSessions = (sessions: readonly AssistantSession[]): readonly AssistantSession[] =>
  sessions.filter(({ events }) => events.length > 0);

/**
 * What a running turn notes about itself is saved with what was said in it. It makes nothing unsaved on its own, or no
 * agent could ever open another project.
 */
function hasNews(sessions: readonly AssistantSession[], former: readonly AssistantSession[]): boolean {
  const [now, before] = [keptSessions(sessions), keptSessions(former)];
  return (
    now.length !== before.length ||
    now.some(({ events, name }, index) => events !== before[index]?.events || name !== before[index].name)
  );
}

export const assistantSessionsSaver = fieldSaver({
  id: "assistant.sessions",
  order: 410,
  field: ASSISTANT_SESSIONS_FIELD,
  save: () => keptSessions(assistantSessionStore.getState().sessions.map(withUnfinished)),
  load(sessions = []) {
    assistantSessionActions.replaceAll(sessions);
    for (const listener of loadListeners) listener();
  },
  subscribe: (onChange) =>
    assistantSessionStore.subscribe(({ sessions }, former) => {
      if (sessions !== former.sessions && hasNews(sessions, former.sessions)) onChange();
    }),
});
