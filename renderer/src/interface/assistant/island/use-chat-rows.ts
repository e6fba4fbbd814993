/*
 * Turns the active session into rows: its stored transcript becomes events, the live events are
 * put after them, and one builder makes rows from both, given its own previous result each time.
 */
import { useMemo, useState } from "react";

import { useSelected } from "#store/use-selected.ts";

import { transcriptToEvents } from "../conversations/transcript-to-events.ts";
import type { AgentEvent } from "../events/agent-event.ts";
import { assistantStore } from "../runtime/assistant-store.ts";

import { buildChatRows, NO_ROWS } from "./rows/build-chat-rows.ts";
import type { ChatRow } from "./rows/chat-row.ts";
import { useActiveSession } from "./use-active-session.ts";

function rowBuilder(): (events: readonly AgentEvent[]) => readonly ChatRow[] {
  let former = NO_ROWS;
  return (events) => {
    former = buildChatRows(events, former);
    return former.list;
  };
}

/** The active conversation: what is stored of it, then what has come since. */
export function useChatRows(): readonly ChatRow[] {
  const session = useActiveSession();
  const live = useSelected(assistantStore, (state) => state.live);
  // The initializer runs once per mounted component, so the builder and the result it remembers
  // survive later renders.
  const [build] = useState(rowBuilder);
  const stored = useMemo(() => (session ? transcriptToEvents(session) : []), [session]);
  return useMemo(() => build([...stored, ...live]), [build, stored, live]);
}
