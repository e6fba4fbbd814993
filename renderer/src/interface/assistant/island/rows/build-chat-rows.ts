/*
 * Folds the events of a conversation into rows, one per row id, in the order in which the ids
 * first came. Later events of an id merge into its row: streamed pieces are appended, a whole text
 * replaces them. Passing a result back as `former` lets the next call work through the added
 * events alone and keep the identity of unchanged rows.
 */
import type { AgentEvent } from "../../events/agent-event.ts";

import { eventRow, type ChatRow } from "./chat-row.ts";

export interface ChatRows {
  readonly events: readonly AgentEvent[];
  /** In the order in which they are shown. */
  readonly byId: ReadonlyMap<string, ChatRow>;
  readonly list: readonly ChatRow[];
}

export const NO_ROWS: ChatRows = { events: [], byId: new Map(), list: [] };

const MESSAGE_CAP = 256 * 1024;
const REASONING_CAP = 128 * 1024;
const CUT_MARK = "\n… earlier streamed content truncated …\n";

/** The beginning and the newest two thirds of a text that grows too long. */
function joinCapped(former: string, piece: string, cap: number): string {
  const joined = former + piece;
  if (joined.length <= cap) return joined;
  const kept = cap - CUT_MARK.length;
  const head = Math.floor(kept / 3);
  // With a cap of 262,144 and a mark of 40 characters, 87,368 stay in front and 174,736 at the
  // end. An older mark falls out at the next cut.
  return joined.slice(0, head) + CUT_MARK + joined.slice(head - kept);
}

function mergeRows(former: ChatRow, next: ChatRow): ChatRow {
  const row = { ...next, createdAt: former.createdAt };
  if (row.kind === "message" && row.streaming && former.kind === "message") {
    return { ...row, text: joinCapped(former.text, row.text, MESSAGE_CAP) };
  }
  if (row.kind === "reasoning" && row.streaming && former.kind === "reasoning") {
    return { ...row, summary: joinCapped(former.summary, row.summary, REASONING_CAP) };
  }
  return row;
}

/** Whoever draws a row can tell by its identity whether it changed. */
function sameRow(one: ChatRow, other: ChatRow): boolean {
  const fields = new Map<string, unknown>(Object.entries(other));
  const own = Object.entries(one);
  return own.length === fields.size && own.every(([name, value]) => fields.get(name) === value);
}

/** Takes up where the former result ended, when events were only added. */
export function buildChatRows(events: readonly AgentEvent[], former: ChatRows = NO_ROWS): ChatRows {
  if (events === former.events) return former;
  const isLonger = former.events.every((event, index) => event === events[index]);
  const byId = new Map(isLonger ? former.byId : []);
  for (const event of isLonger ? events.slice(former.events.length) : events) {
    const row = eventRow(event);
    const earlier = byId.get(row.id);
    // Setting an id that is there already keeps its place in the map, so an updated row doesn't
    // move.
    byId.set(row.id, earlier ? mergeRows(earlier, row) : row);
  }
  for (const [id, row] of byId) {
    const shown = former.byId.get(id);
    // Rows built anew from copied events are equal but not identical, so the former objects are
    // put back.
    if (shown && shown !== row && sameRow(row, shown)) byId.set(id, shown);
  }
  const list = [...byId.values()];
  const isSame = list.length === former.list.length && list.every((row, index) => row === former.list[index]);
  return { events, byId, list: isSame ? former.list : list };
}
