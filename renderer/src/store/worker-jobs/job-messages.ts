import { errorText } from "#foundation/basics/text/error-text.ts";

/** Every request to a worker, and every reply, has these. */
export interface JobMessage {
  readonly type: string;
  readonly jobId: number;
}

export interface JobProgressMessage extends JobMessage {
  readonly type: "progress";
  readonly fraction: number;
  readonly label?: string;
}

export interface JobFailedMessage extends JobMessage {
  readonly type: "failed";
  readonly message: string;
  readonly name?: string;
}

const PROGRESS_EVERY_MS = 50;

/** For the worker's side: sends no more progress than can be shown, but always the end. */
export function progressSender(
  jobId: number,
  post: (message: JobProgressMessage) => void,
): (fraction: number, label?: string) => void {
  let sentAt = -Infinity;
  return (fraction, label) => {
    const now = performance.now();
    if (fraction < 1 && now - sentAt < PROGRESS_EVERY_MS) return;
    sentAt = now;
    post({ type: "progress", jobId, fraction, ...(label !== undefined && { label }) });
  };
}

export const jobFailedMessage = (jobId: number, error: unknown): JobFailedMessage => ({
  type: "failed",
  jobId,
  message: errorText(error),
  name: error instanceof Error ? error.name : "Error",
});
