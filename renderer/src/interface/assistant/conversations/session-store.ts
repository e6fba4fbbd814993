/*
 * Holds the open project's conversations and which of them is active, in one observable store.
 * Changes go through the actions, which put new arrays and objects in place of the old and never
 * alter them. The saver relies on this: it compares arrays by identity to find out whether there
 * is anything to save.
 */
import type { AgentProvider } from "#foundation/model/assistant/agent-providers.ts";
import { MAX_ASSISTANT_SESSIONS, type AssistantSession } from "#foundation/model/assistant/assistant-session.ts";
import { createStore } from "#store/observable.ts";

export interface AssistantSessionState {
  /** The oldest first. */
  readonly sessions: readonly AssistantSession[];
  readonly activeId: string | null;
}

/** The conversations about the open project. */
export const assistantSessionStore = createStore<AssistantSessionState>(() => ({ sessions: [], activeId: null }));

export const activeSession = (): AssistantSession | null => {
  const { sessions, activeId } = assistantSessionStore.getState();
  // An id that no session has gives null too, as `setActive` doesn't check what it is given.
  return sessions.find(({ id }) => id === activeId) ?? null;
};

export const assistantSessionActions = {
  /** The new one is active; the oldest goes when there are too many. */
  create(provider: AgentProvider | null, name?: string): AssistantSession {
    const { sessions } = assistantSessionStore.getState();
    const now = new Date().toISOString();
    const session: AssistantSession = {
      id: crypto.randomUUID(),
      name: name ?? `Session ${sessions.length + 1}`,
      provider,
      createdAt: now,
      updatedAt: now,
      state: "idle",
      events: [],
    };
    // The new session is last, so cutting from the front can't remove it.
    assistantSessionStore.setState({
      sessions: [...sessions, session].slice(-MAX_ASSISTANT_SESSIONS),
      activeId: session.id,
    });
    return session;
  },

  update(id: string, change: (session: AssistantSession) => AssistantSession): void {
    const { sessions } = assistantSessionStore.getState();
    // An unknown id leaves the store untouched, so an update that comes after its session was
    // removed does nothing.
    if (!sessions.some((session) => session.id === id)) return;
    assistantSessionStore.setState({
      sessions: sessions.map((session) => (session.id === id ? change(session) : session)),
    });
  },

  // Removing the active session leaves none active; no neighbour takes its place.
  remove(id: string): void {
    const { sessions, activeId } = assistantSessionStore.getState();
    if (!sessions.some((session) => session.id === id)) return;
    assistantSessionStore.setState({
      sessions: sessions.filter((session) => session.id !== id),
      activeId: activeId === id ? null : activeId,
    });
  },

  setActive(activeId: string | null): void {
    assistantSessionStore.setState({ activeId });
  },

  replaceAll(sessions: readonly AssistantSession[]): void {
    // The last session is the newest, so it becomes active; an empty list gives null.
    assistantSessionStore.setState({ sessions: [...sessions], activeId: sessions.at(-1)?.id ?? null });
  },
};
