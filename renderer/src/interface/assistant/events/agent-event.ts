/*
 * Defines the one form in which the interface handles what agents report. Every event joins a
 * common base with content that depends on `kind`, so a switch on `kind` gives access to the right
 * fields. Several events may tell of the same thing: they share a message, operation, request or
 * turn id, by which `compactTranscript` merges them.
 */
import type { AgentProvider } from "#foundation/model/assistant/agent-providers.ts";
import type { ApprovalState, CommandState } from "#foundation/model/assistant/assistant-session.ts";

/**
 * A list and not just a type, because stored states are checked against it at run time.
 */
export const LIFECYCLE_STATES = [
  "starting",
  "ready",
  "running",
  "awaitingApproval",
  "interrupted",
  "failed",
  "completed",
  "stopped",
] as const;
export type LifecycleState = (typeof LIFECYCLE_STATES)[number];

export interface AgentEventBase {
  readonly schemaVersion: 1;
  /**
   * Tells errors apart when a transcript is compacted, and also turn states that have no `turnId`.
   */
  readonly id: string;
  readonly sequence: number;
  readonly provider: AgentProvider;
  readonly threadId: string;
  readonly turnId?: string;
  /** An ISO 8601 time. */
  readonly createdAt: string;
}

type AgentEventContent =
  | {
      readonly kind: "message";
      /**
       * The same for all pieces of a streamed message.
       */
      readonly messageId: string;
      readonly role: "user" | "assistant" | "system";
      readonly text: string;
      /** Whether the text is only the next piece of the message. */
      readonly streaming: boolean;
    }
  | { readonly kind: "reasoning"; readonly reasoningId: string; readonly summary: string; readonly streaming: boolean }
  | {
      readonly kind: "command";
      /**
       * Repeated as the command goes from one state to the next; the latest event replaces the
       * earlier record.
       */
      readonly operationId: string;
      readonly command: string;
      readonly state: CommandState;
      readonly exitCode?: number;
      readonly outputPreview?: string;
    }
  | {
      readonly kind: "fileChange";
      readonly operationId: string;
      readonly pathLabel: string;
      readonly change: "create" | "modify" | "delete" | "rename";
      readonly additions?: number;
      readonly deletions?: number;
    }
  | {
      readonly kind: "approval";
      readonly requestId: string;
      readonly state: ApprovalState;
      readonly title: string;
      readonly detail?: string;
      readonly destructive: boolean;
    }
  | { readonly kind: "error"; readonly code: string; readonly message: string; readonly recoverable: boolean }
  | { readonly kind: "threadState" | "turnState"; readonly state: LifecycleState; readonly detail?: string }
  | {
      readonly kind: "usage";
      readonly inputTokens?: number;
      readonly outputTokens?: number;
      readonly cachedInputTokens?: number;
    };

/** Whatever an agent reports while it works, in one form for all agents. */
export type AgentEvent = AgentEventBase & AgentEventContent;
export type AgentEventKind = AgentEvent["kind"];
/**
 * Picks the member of the union with this kind, for code that handles a single one.
 */
export type AgentEventOf<Kind extends AgentEventKind> = Extract<AgentEvent, { readonly kind: Kind }>;
