import { oneAtATime } from "#foundation/basics/values/one-at-a-time.ts";
import type { RecoveryCopy } from "#interface/host/desktop-bridge.ts";
import type { Host } from "#interface/host/host.ts";

/** A pause in the work as long as this is used to write the copy. */
const PAUSE_MS = 2000;
/** Work without such a pause is still written this often. */
const LONGEST_DELAY_MS = 10_000;
const INTERVAL_MS = 60_000;

interface UnsavedWork {
  exists(): boolean;
  /** In parts. */
  text(): Promise<readonly string[]>;
}

export interface RecoveryCopies {
  /** The newest copy that an earlier run of the program left, after so many others. */
  findEarlier(skipped?: number): Promise<RecoveryCopy | null>;
  /** Deletes the newest of them. Answers whether it could. */
  discardEarlier(): Promise<boolean>;
  /** It has become the unsaved work of this run. */
  adoptEarlier(): void;
  /** Writes a copy of the unsaved work soon. */
  schedule(): void;
  /** Drops this run's copy: its work is saved, or no longer wanted. */
  drop(): Promise<void>;
  /** Also writes a copy once a minute, until the function that it answers is called. */
  start(): () => void;
}

/**
 * Keeps the unsaved work where a crash can't reach it. This run's copy lies on top of those of earlier runs, which stay
 * until the user decides about them.
 */
export function createRecoveryCopies(host: () => Host, work: UnsavedWork): RecoveryCopies {
  const inTurn = oneAtATime();
  let hasOwn = false;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let waitingSince: number | null = null;

  /** Nobody is told of a failure: the next copy makes up for it. */
  const change = (job: () => Promise<void>): Promise<void> => inTurn(job).catch(() => {});

  const cancelTimer = (): void => {
    clearTimeout(timer);
    waitingSince = null;
  };
  const earlierDepth = (): number => (hasOwn ? 1 : 0);
  const write = (): void => {
    cancelTimer();
    void change(async () => {
      if (!work.exists()) return;
      await host().recovery.write(await work.text(), !hasOwn);
      hasOwn = true;
    });
  };

  return {
    findEarlier: (skipped = 0) => inTurn(() => host().recovery.read(earlierDepth() + skipped)),
    discardEarlier: () =>
      inTurn(() => host().recovery.clear(earlierDepth())).then(
        () => true,
        () => false,
      ),
    adoptEarlier() {
      void change(async () => {
        if (hasOwn) await host().recovery.clear();
        hasOwn = true;
      });
    },
    schedule() {
      const now = Date.now();
      const since = waitingSince ?? now;
      cancelTimer();
      waitingSince = since;
      timer = setTimeout(write, Math.min(PAUSE_MS, since + LONGEST_DELAY_MS - now));
    },
    drop() {
      cancelTimer();
      return change(async () => {
        if (!hasOwn) return;
        await host().recovery.clear();
        hasOwn = false;
      });
    },
    start() {
      const interval = setInterval(() => {
        if (work.exists()) write();
      }, INTERVAL_MS);
      return () => {
        clearInterval(interval);
        cancelTimer();
      };
    },
  };
}
