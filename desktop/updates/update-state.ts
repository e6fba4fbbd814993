/*
 * Turns the events of an update search into the next state and, for some, a line for the log.
 * Nothing here has side effects: the time comes in as `now`, and the caller has to keep the
 * returned state. Since `progress` and `downloaded` carry no version, they take it from the status
 * that `found` has set, so the events must arrive in that order.
 */
import type { UpdateStatus } from "../contract/desktop-bridge.ts";

export interface UpdateState {
  readonly status: UpdateStatus;
  /** The user wants the new version at once, and still waits for it. */
  readonly isRequested: boolean;
  /**
   * In milliseconds, taken from `now` when a version is found; the duration and speed in the log
   * are reckoned from it.
   */
  readonly downloadStart: number;
  /** How many quarters of the download the log has told of. */
  readonly loggedQuarters: number;
}

/** What becomes of a search for a newer version. */
export type UpdateEvent =
  | { readonly type: "checking" }
  | { readonly type: "current"; readonly version: string }
  | { readonly type: "found"; readonly version: string; readonly date: string; readonly size: number }
  | { readonly type: "progress"; readonly transferred: number; readonly size: number }
  | { readonly type: "downloaded"; readonly file: string }
  | { readonly type: "failed"; readonly error: unknown };

interface Step {
  readonly state: UpdateState;
  /** For the log. */
  readonly message?: string;
}

export function initialUpdateState(currentVersion: string, unsupported: string | null): UpdateState {
  const status: UpdateStatus =
    unsupported === null
      ? { phase: "idle", currentVersion }
      : { phase: "unsupported", currentVersion, message: unsupported };
  return { status, isRequested: false, downloadStart: 0, loggedQuarters: 0 };
}

/** Enters a phase; nothing of the former one is left but whether the user waits. */
export function enterPhase(
  state: UpdateState,
  status: Omit<UpdateStatus, "currentVersion" | "requested">,
): UpdateState {
  // The status is built anew, so a percentage or message doesn't leak into the next phase.
  // `requested` is left out rather than set to false.
  const { currentVersion } = state.status;
  return { ...state, status: { ...status, currentVersion, ...(state.isRequested && { requested: true }) } };
}

/** `now` is in milliseconds. */
export function followUpdate(state: UpdateState, event: UpdateEvent, now: number): Step {
  // The "checking" status has no version, so a search that fails before anything is found has ""
  // here and names none.
  const { version = "", currentVersion } = state.status;
  // At least one millisecond, so that the speed isn't divided by zero or negative when the clock
  // is set back.
  const seconds = Math.max(now - state.downloadStart, 1) / 1000;
  switch (event.type) {
    case "checking":
      return { state: enterPhase(state, { phase: "checking" }) };
    case "current":
      // `enterPhase` runs before `isRequested` is cleared: this status still tells the user's
      // request, the following ones don't.
      return {
        state: { ...enterPhase(state, { phase: "current", version: event.version }), isRequested: false },
        message: `current: feed offers ${event.version}, installed ${currentVersion}`,
      };
    case "found":
      return {
        state: {
          ...enterPhase(state, { phase: "downloading", version: event.version, percent: 0 }),
          downloadStart: now,
          loggedQuarters: 0,
        },
        message: `found ${event.version} (released ${event.date}, ${megabytes(event.size)}); downloading in the background`,
      };
    case "progress": {
      const { transferred, size } = event;
      const percent = (transferred / size) * 100;
      const next = enterPhase(state, { phase: "downloading", version, percent });
      // Numbers the quarter that has begun: 10 % gives 1, 50 % gives 3. A jump from 10 % to 60 %
      // logs one line, and 100 % gives 5, which is skipped because the "ready" line follows.
      const quarters = Math.floor(percent / 25) + 1;
      if (quarters <= state.loggedQuarters || quarters > 4) return { state: next };
      const speed = megabytes(transferred / seconds);
      return {
        state: { ...next, loggedQuarters: quarters },
        message: `download ${Math.round(percent)} % (${megabytes(transferred)} of ${megabytes(size)}, ${speed}/s)`,
      };
    }
    case "downloaded":
      return {
        state: enterPhase(state, { phase: "ready", version }),
        message: `ready: ${version} downloaded in ${seconds.toFixed(1)} s to ${event.file}; installs when the Korvath closes`,
      };
    case "failed": {
      const { message, cause } = event.error instanceof Error ? event.error : new Error(String(event.error));
      // The cause goes to the log alone, cut to its first line; the status keeps just the message.
      const reason = cause instanceof Error && cause.message !== "" ? ` (${cause.message.split("\n", 1)[0]})` : "";
      return {
        state: {
          ...enterPhase(state, { phase: "failed", ...(version !== "" && { version }), message }),
          isRequested: false,
        },
        message: `failed: ${message}${reason}`,
      };
    }
  }
}

/**
 * Counts 1024² bytes as one MB, so 500,000 bytes read "0.5 MB".
 */
const megabytes = (bytes: number): string => `${(bytes / 1024 ** 2).toFixed(1)} MB`;
