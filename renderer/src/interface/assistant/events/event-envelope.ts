import type { AgentProvider } from "#foundation/model/assistant/agent-providers.ts";

import type { AgentEventBase } from "./agent-event.ts";

/** Where an event comes from, and the counter and clock that mark it. */
export interface MappingContext {
  readonly threadId: string;
  readonly turnId?: string;
  nextSequence(): number;
  now(): Date;
}

/** What all events have in common. */
export function eventEnvelope(provider: AgentProvider, context: MappingContext, suffix: string): AgentEventBase {
  const { threadId, turnId } = context;
  const sequence = context.nextSequence();
  return {
    schemaVersion: 1,
    id: `${provider}:${threadId}:${sequence}:${suffix}`,
    sequence,
    provider,
    threadId,
    ...(turnId !== undefined && { turnId }),
    createdAt: context.now().toISOString(),
  };
}
