/*
 * Turns the window states that the browser reports over the debugging pipe into the few actions a
 * window needs. The browser is asked afresh each time; the only thing remembered is the maximised
 * state at the last follow. The callback fires from follow alone, so that has to be called after a
 * change of size.
 */
import type { WindowState } from "./browser-protocol.ts";
import type { DebuggingPipe } from "./debugging-pipe.ts";

export interface WindowSize {
  readonly minimize: () => Promise<void>;
  readonly toggleMaximized: () => Promise<void>;
  /** Filling the whole screen counts too. */
  readonly isMaximized: () => Promise<boolean>;
  /** Shows a window that was minimised as it was before. */
  readonly restore: () => Promise<void>;
  /** The window has another size than before. */
  readonly follow: () => Promise<void>;
}

export function windowSize(
  pipe: DebuggingPipe,
  windowId: number,
  onMaximizedChange: (maximized: boolean) => void,
): WindowSize {
  const get = async (): Promise<WindowState> =>
    (await pipe.send("Browser.getWindowBounds", { windowId })).bounds.windowState;
  const set = async (windowState: WindowState): Promise<void> => {
    await pipe.send("Browser.setWindowBounds", { windowId, bounds: { windowState } });
  };
  const isMaximized = async (): Promise<boolean> => ["maximized", "fullscreen"].includes(await get());
  // A window that starts out maximised is therefore reported by the first follow.
  let wasMaximized = false;
  return {
    minimize: () => set("minimized"),
    toggleMaximized: async () => set((await isMaximized()) ? "normal" : "maximized"),
    isMaximized,
    async restore() {
      // Any other state is left alone, since "normal" would shrink a maximised window.
      if ((await get()) === "minimized") await set("normal");
    },
    async follow() {
      const maximized = await isMaximized();
      if (maximized !== wasMaximized) onMaximizedChange(maximized);
      wasMaximized = maximized;
    },
  };
}
