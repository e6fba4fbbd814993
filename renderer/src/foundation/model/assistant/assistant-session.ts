import type { AgentProvider } from "./agent-providers.ts";

export const COMMAND_STATES = ["queued", "running", "completed", "failed", "interrupted"] as const;
export type CommandState = (typeof COMMAND_STATES)[number];

export const APPROVAL_STATES = ["pending", "approved", "denied", "expired"] as const;
export type ApprovalState = (typeof APPROVAL_STATES)[number];

export const MAX_ASSISTANT_SESSIONS = 30;
export const MAX_SESSION_RECORDS = 400;
/** The longest text of a stored record, before a mark says that it was shortened. */
export const TRANSCRIPT_TEXT_LIMIT = 16 * 1024;

interface RecordBase {
  readonly id: string;
  /** When it came about: an ISO 8601 time. */
  readonly at: string;
}

export const TRANSCRIPT_RECORD_KINDS = ["message", "command", "approval", "error", "state"] as const;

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

/** A record as a file holds it: any text may be missing, and a newer program may have written a state that this one doesn't know. */
export interface StoredRecord {
  readonly kind: TranscriptRecord["kind"];
  readonly id: string;
  readonly at: string;
  readonly role?: string;
  readonly text?: string;
  readonly command?: string;
  readonly title?: string;
  readonly detail?: string;
  readonly code?: string;
  readonly message?: string;
  readonly state?: string;
}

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
  readonly events: readonly StoredRecord[];
}
