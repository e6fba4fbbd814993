import type { AgentApiSession } from "#interface/agent-api/session/agent-api-session.ts";
import type { AssistantHostBridge, HarnessIdentity, HostTransport } from "#interface/host/assistant-bridge.ts";
import type { DocumentStore } from "#store/document/document-store.ts";

import type { AgentSessionAdapter } from "../providers/agent-session-adapter.ts";

import type { HarnessDiscovery } from "./assistant-state.ts";
import type { PickResult } from "./picks/pick-request.ts";
import type { AssistantTurn } from "./turns/assistant-turn.ts";

/** The hold on one agent program, as far as turns need it. */
export type AgentAdapter = Pick<
  AgentSessionAdapter,
  "identity" | "startThread" | "sendTurn" | "interrupt" | "stop" | "subscribe"
>;

/** How the runtime comes by agents. */
export interface AssistantKit {
  discover(transport: HostTransport): Promise<readonly HarnessDiscovery[]>;
  create(identity: HarnessIdentity, transport: HostTransport): AgentAdapter;
  /** Hides what looks like a secret, and cuts what is too long. */
  redact(text: string): string;
}

/** An agent's conversation that the host keeps open for one of the project's. */
export interface BoundThread {
  readonly adapter: AgentAdapter;
  readonly conversationId: string;
  readonly threadId: string;
  readonly unsubscribe: () => void;
}

interface AssistantRuntime {
  kit: AssistantKit | null;
  bridge: AssistantHostBridge | null;
  session: Pick<AgentApiSession, "handle"> | null;
  store: DocumentStore | null;
  unsubscribeTools: (() => void) | null;
  thread: BoundThread | null;
  turn: AssistantTurn | null;
  readonly approvals: Map<string, (isApproved: boolean) => void>;
  pick: { readonly id: string; finish(result: PickResult): void } | null;
  /** Counts the events that the window makes itself. */
  sequence: number;
  stopRequested: boolean;
}

/** What the assistant works with in this window; the user interface sees only `assistantStore`. */
export const assistantRuntime: AssistantRuntime = {
  kit: null,
  bridge: null,
  session: null,
  store: null,
  unsubscribeTools: null,
  thread: null,
  turn: null,
  approvals: new Map(),
  pick: null,
  sequence: 0,
  stopRequested: false,
};

/** What the turn's writes run under. */
export const currentTurnLeaseId = (): string | null => assistantRuntime.turn?.lease.id ?? null;
