/*
 * Chooses, for a record of each agent, the maker that turns it into an event, or gives null when
 * none fits. All three mappers come from createMapper and differ only in their plans: where the
 * type stands, which member may hold the content, and which patterns lead to which maker. The type
 * is read from the outer record, while the maker gets the inner one if there is one. Turn states
 * take a path of their own, since they need a turn id.
 */
import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";
import type { AgentProvider } from "#foundation/model/assistant/agent-providers.ts";

import type { AgentEvent } from "../events/agent-event.ts";
import type { MappingContext } from "../events/event-envelope.ts";

import {
  makeApprovalEvent,
  makeCommandEvent,
  makeErrorEvent,
  makeFileChangeEvent,
  makeMessageEvent,
  makeReasoningEvent,
  makeTurnStateEvent,
  makeUsageEvent,
  type EventMaker,
} from "./event-makers.ts";
import { firstText } from "./provider-record.ts";

export type EventMapper = (record: unknown, context: MappingContext) => AgentEvent | null;

interface MapperPlan {
  /** Where a record names its type. */
  readonly tags: readonly string[];
  /** The members that may hold what the event is made of; without one it's the record itself. */
  readonly inner: readonly string[];
  /** The first that matches the type makes the event. */
  readonly makers: readonly (readonly [tag: RegExp, maker: EventMaker])[];
}

const TURN_TAG = /^turn\.(?:started|completed|failed|interrupted)$/;

function createMapper(provider: AgentProvider, { tags, inner, makers }: MapperPlan): EventMapper {
  return (record, context) => {
    if (!isRecord(record)) return null;
    const tag = firstText(...tags.map((name) => record[name]));
    // The first match wins, so the order of the makers matters. Claude's "tool_result" also fits
    // the later pattern for "result" and would become a usage event if that stood first.
    const maker = makers.find(([pattern]) => pattern.test(tag))?.[1];
    if (!maker) return null;
    // Only a record counts as inner. A Claude error whose message is plain text therefore passes
    // as a whole and keeps its code.
    const source = inner.map((name) => record[name]).find(isRecord) ?? record;
    if (maker !== makeTurnStateEvent) return maker({ provider, context, record: source }, tag);
    // Some programs announce the end of a turn long before they exit: only the host knows, and it names the turn.
    const turnId = record.turn_id;
    // The id comes from the outer record and replaces the context's turn for this event alone, by
    // way of a copy. A turn record without a text id gives no event.
    return isString(turnId) ? maker({ provider, context: { ...context, turnId }, record: source }, tag) : null;
  };
}

/**
 * "params" goes before "item" when a record has both. The patterns aren't anchored, so
 * "item/agent_message" would match as well as "agent_message".
 */
export const mapCodexRecord = createMapper("codex", {
  tags: ["method", "type", "kind"],
  inner: ["params", "item"],
  makers: [
    [/agent_message|assistant_message|message\.delta/i, makeMessageEvent("assistant")],
    [/user_message/i, makeMessageEvent("user")],
    [/reasoning/i, makeReasoningEvent],
    [/command|exec/i, makeCommandEvent],
    [/file_change|patch/i, makeFileChangeEvent],
    [/approval|request\/permissions/i, makeApprovalEvent],
    [/turn.*(?:start|complete|interrupt|fail)/i, makeTurnStateEvent],
    [/error/i, makeErrorEvent],
    [/usage|token/i, makeUsageEvent],
  ],
});

export const mapClaudeRecord = createMapper("claude", {
  tags: ["type", "kind"],
  inner: ["message", "content_block"],
  makers: [
    [TURN_TAG, makeTurnStateEvent],
    [/assistant|content_block_delta|text_delta/i, makeMessageEvent("assistant")],
    [/tool_use|tool_result/i, makeCommandEvent],
    [/permission|approval/i, makeApprovalEvent],
    [/error/i, makeErrorEvent],
    [/result|usage/i, makeUsageEvent],
  ],
});

/**
 * There is no maker for reasoning or usage here, so a record tagged "reasoning" gives null.
 */
export const mapOpenCodeRecord = createMapper("opencode", {
  tags: ["type", "kind"],
  inner: ["properties", "part"],
  makers: [
    [TURN_TAG, makeTurnStateEvent],
    [/message|text/i, makeMessageEvent("assistant")],
    [/tool|command/i, makeCommandEvent],
    [/file/i, makeFileChangeEvent],
    [/permission|approval/i, makeApprovalEvent],
    [/error/i, makeErrorEvent],
  ],
});

/**
 * The type demands an entry for each provider, so a new one without a mapper fails the type check.
 */
export const PROVIDER_MAPPERS: Readonly<Record<AgentProvider, EventMapper>> = {
  codex: mapCodexRecord,
  claude: mapClaudeRecord,
  opencode: mapOpenCodeRecord,
};
