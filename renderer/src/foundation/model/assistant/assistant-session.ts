import type { AgentProvider } from "./agent-providers.ts";

export type CommandState = "queued" | "running" | "completed" | "failed" | "interrupted";
export type ApprovalState = "pending" | "approved" | "denied" | "expired";

interface RecordBase {
  readonly id: string;
  /** When it came about: an ISO 8601 time. */
  readonly at: string;
}

/** One entry of a stored conversation. Its texts are shortened, and free of what looks like a secret. */
export type TranscriptRecord = RecordBase &
  (
    | { readonly kind: "message"; readonly role: "user" | "assistant"; readonly text: string }
    | { readonly kind: "command"; readonly command: string; readonly state: CommandState; readonly detail?: string }
    | { readonly kind: "approval"; readonly title: string; readonly detail?: string; readonly state: ApprovalState }
    | { readonly kind: "error"; readonly code: string; readonly message: string }
    /** A state of a turn, or "note" for a note of the program's own, or "trimmed" where older records were left out. */
    | { readonly kind: "state"; readonly state: string; readonly detail?: string }
  );

/** A conversation about the project, stored in its file. */
export interface AssistantSession {
  readonly id: string;
  readonly name: string;
  /** The agent that ran the last turn. */
  readonly provider: AgentProvider | null;
  /** What the agent's host knows the conversation by. */
  readonly threadId?: string;
  /** Chosen for the last turn, as is `effort`. */
  readonly model?: string;
  readonly effort?: string;
  /** ISO 8601 times. */
  readonly createdAt: string;
  readonly updatedAt: string;
  /** "interrupted" from the start of a turn until it completes. */
  readonly state: "idle" | "interrupted";
  /** The oldest first. */
  readonly events: readonly TranscriptRecord[];
}
