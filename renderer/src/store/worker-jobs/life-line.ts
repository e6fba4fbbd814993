import type { JobMessage } from "./job-messages.ts";

/** The first message of a worker names a lock that the browser takes from it when it ends, however it ends. */
export interface LifeLineMessage extends JobMessage {
  readonly type: "lifeLine";
  readonly lock: string;
}

export const isLifeLine = (message: JobMessage): message is LifeLineMessage => message.type === "lifeLine";

/** For the worker's side: takes jobs once it holds its lock, as a job may keep it from hearing anything else. */
export function takeJobs(take: (event: MessageEvent) => void): void {
  const lock = `life line ${crypto.randomUUID()}`;
  const waiting: MessageEvent[] = [];
  let isHeld = false;
  self.addEventListener("message", (event) => {
    if (isHeld) take(event);
    else waiting.push(event);
  });
  void navigator.locks.request(lock, () => {
    const message: LifeLineMessage = { type: "lifeLine", jobId: 0, lock };
    self.postMessage(message, {});
    // From a timer what is thrown reaches the page.
    setTimeout(() => {
      isHeld = true;
      waiting.splice(0).forEach(take);
    });
    return new Promise(() => {});
  });
}

/** Resolves when the worker has ended, of which the browser tells nothing when it was killed. */
export const endOfLifeLine = (lock: string): Promise<void> => navigator.locks.request(lock, () => {});
