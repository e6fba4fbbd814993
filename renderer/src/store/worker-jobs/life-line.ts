import type { JobMessage } from "./job-messages.ts";

/** The first message of a worker names a lock that the browser takes from it when it ends, however it ends. */
export interface LifeLineMessage extends JobMessage {
  readonly type: "lifeLine";
  readonly lock: string;
}

export const isLifeLine = (message: JobMessage): message is LifeLineMessage => message.type === "lifeLine";

/** For the worker's side. */
export function holdLifeLine(): void {
  const lock = `life line ${crypto.randomUUID()}`;
  void navigator.locks.request(lock, () => new Promise(() => {}));
  const message: LifeLineMessage = { type: "lifeLine", jobId: 0, lock };
  self.postMessage(message, {});
}

/** Resolves when the worker has ended, of which the browser tells nothing when it was killed. */
export async function endOfLifeLine(lock: string): Promise<void> {
  const isStillWanted = await navigator.locks.request(lock, async () => {
    const { pending = [] } = await navigator.locks.query();
    return pending.some(({ name }) => name === lock);
  });
  // This side was quicker than the worker.
  if (isStillWanted) await endOfLifeLine(lock);
}
