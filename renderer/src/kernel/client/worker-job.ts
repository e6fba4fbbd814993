import type { KernelProgress } from "#kernel/library/kernel-status.ts";
import type { KernelRequest } from "#kernel/protocol/messages.ts";

import type { ReceivedResponse, WorkerConnection } from "./worker-connection.ts";

export interface JobOptions {
  readonly onProgress?: (progress: KernelProgress) => void;
  /** Whoever asked waits until it aborts. */
  readonly signal?: AbortSignal | undefined;
}

/** Something asked of the worker, kept until it is answered so that another worker can take over. */
export interface Job extends JobOptions {
  readonly request: KernelRequest;
  /** Names the job in messages. */
  readonly what: string;
  readonly answer: (response: ReceivedResponse) => void;
  readonly reject: (error: Error) => void;
  strikes: number;
  isUnwanted: boolean;
  sentTo?: WorkerConnection;
  timer?: ReturnType<typeof setTimeout>;
}

export const isEvaluation = ({ request }: Job): boolean => request.type === "evaluate";

/** The user gets the file that they asked for, whatever they open meanwhile. */
export const isForFile = ({ request }: Job): boolean =>
  ["exportStep", "exportIges", "exportMesh"].includes(request.type) ||
  (request.type === "measureClearance" && request.request.forFile === true);
