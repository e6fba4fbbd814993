/*
 * Finds the session whose id equals the store's active id, or gives undefined when no session
 * matches.
 */
import type { AssistantSession } from "#foundation/model/assistant/assistant-session.ts";
import { useSelected } from "#store/use-selected.ts";

import { assistantSessionStore } from "../conversations/session-store.ts";

export const useActiveSession = (): AssistantSession | undefined =>
  useSelected(assistantSessionStore, ({ sessions, activeId }) => sessions.find(({ id }) => id === activeId));
