import type { AgentProvider } from "#foundation/model/assistant/agent-providers.ts";

import { BoundedQueue, type QueueLimits } from "./bounded-queue.ts";
import { sanitizeDiagnostics } from "./sanitize-diagnostics.ts";

export interface DiagnosticsEntry {
  readonly provider: AgentProvider;
  /** An ISO 8601 time. */
  readonly receivedAt: string;
  /** As it came from the host, or what went wrong with it. */
  readonly payload: unknown;
}

const LIMITS: QueueLimits = { maxItems: 512, maxBytes: 2 * 1024 * 1024, maxItemBytes: 64 * 1024 };

/** What an agent's host sent last, without secrets. */
export class DiagnosticsQueue extends BoundedQueue<DiagnosticsEntry> {
  constructor(limits: Partial<QueueLimits> = {}) {
    super({ ...LIMITS, ...limits });
  }

  override push(entry: DiagnosticsEntry): boolean {
    return super.push({ ...entry, payload: sanitizeDiagnostics(entry.payload) });
  }
}
