import type { RecoveryCopy } from "../../host/desktop-bridge.ts";
import type { Host } from "../../host/host.ts";

import { oneAtATime } from "./one-at-a-time.ts";

/** A pause in the work as long as this is used to write the copy. */
const PAUSE_MS = 2000;
/** Work without such a pause is still written this often. */
const LONGEST_DELAY_MS = 10_000;
const INTERVAL_MS = 60_000;

interface UnsavedWork {
  exists(): boolean;
  text(): Promise<string>;
}

export interface RecoveryCopies {
  /** Takes up the copy that an earlier run of the program left. */
  findEarlier(): Promise<RecoveryCopy | null>;
  /** Deletes it. */
  discardEarlier(): Promise<void>;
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
 * Keeps the unsaved work where a crash can't reach it. The host has room for one copy: while there is unsaved work, it
 * is that of this run; otherwise it is that of an earlier run, until the user decides about it.
 */
export function createRecoveryCopies(host: () => Host, work: UnsavedWork): RecoveryCopies {
  const inTurn = oneAtATime();
  let earlier: RecoveryCopy | null = null;
  let isOurs = false;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let waitingSince: number | null = null;

  /** Nobody is told of a failure: the next copy makes up for it. */
  const change = (job: () => Promise<void>): Promise<void> => inTurn(job).catch(() => {});

  const cancelTimer = (): void => {
    clearTimeout(timer);
    waitingSince = null;
  };
  /** Before this run's own copy takes its place. */
  const takeUpEarlier = async (): Promise<void> => {
    if (!isOurs) earlier = await host().recovery.read();
  };
  const write = (): void => {
    cancelTimer();
    void change(async () => {
      if (!work.exists()) return;
      const text = await work.text();
      await takeUpEarlier();
      isOurs = true;
      await host().recovery.write(text);
    });
  };

  return {
    findEarlier: () =>
      inTurn(async () => {
        await takeUpEarlier();
        return earlier;
      }),
    discardEarlier: () =>
      change(async () => {
        earlier = null;
        if (!isOurs) await host().recovery.clear();
      }),
    adoptEarlier() {
      earlier = null;
      isOurs = true;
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
        if (!isOurs) return;
        isOurs = false;
        await (earlier ? host().recovery.write(earlier.text) : host().recovery.clear());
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
