import { errorText } from "#foundation/basics/text/error-text.ts";
import type { UpdateStatus } from "#interface/host/desktop-bridge.ts";
import { getHost } from "#interface/host/get-host.ts";
import { createStore } from "#store/observable.ts";

interface UpdateState {
  /** Null until the program has told. */
  readonly status: UpdateStatus | null;
  /** The version whose notice the user has closed, once it was ready. */
  readonly dismissedReady: string | null;
  /** Any other notice that the user has closed. */
  readonly dismissedNote: string | null;
  /** Updates now: closes the program when a new version is ready, and looks for one otherwise. */
  readonly installNow: () => Promise<void>;
  readonly dismissReady: () => void;
  readonly dismissNote: () => void;
}

/** Tells one notice from the next. */
export const updateNoteKey = ({ phase, version = "", message = "" }: UpdateStatus): string =>
  `${phase}:${version}:${message}`;

export const updateStore = createStore<UpdateState>((set, get) => ({
  status: null,
  dismissedReady: null,
  dismissedNote: null,
  async installNow() {
    const { updates } = getHost();
    if (!updates) return;
    set({ dismissedNote: null });
    try {
      set({ status: await updates.installNow() });
    } catch (error) {
      const message = errorText(error);
      const currentVersion = get().status?.currentVersion ?? "";
      set({ status: { phase: "failed", currentVersion, message, requested: true } });
    }
  },
  dismissReady: () => set({ dismissedReady: get().status?.version ?? "" }),
  dismissNote() {
    const { status } = get();
    if (status) set({ dismissedNote: updateNoteKey(status) });
  },
}));

let isSubscribed = false;

/** Follows the program's updates; does so once, and where there are any. */
export function subscribeUpdates(): void {
  const { updates } = getHost();
  if (isSubscribed || !updates) return;
  isSubscribed = true;
  updates.onStatus((status) => updateStore.setState({ status }));
  // What the program tells meanwhile is newer than its answer.
  updates.status().then(
    (status) => updateStore.getState().status ?? updateStore.setState({ status }),
    () => {},
  );
}
