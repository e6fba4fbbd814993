import { createMainBridge } from "../bridge/main-bridge.ts";
import type { BridgeHandlers, NotifyPage } from "../contract/bridge-kinds.ts";
import type { DesktopShell, PageAnswer, ShellWindow } from "../shell/desktop-shell.ts";

const SIZE = { width: 1440, height: 900, minWidth: 960, minHeight: 600 };
/** The darkest background of the page, so that nothing flashes before it paints. */
const BACKGROUND = "#101114";

export interface MainWindow {
  readonly handlers: Pick<
    BridgeHandlers,
    "window.minimize" | "window.maximizeToggle" | "window.close" | "window.isMaximized" | "project.respondClose"
  >;
  readonly notify: NotifyPage;
  open(page: (address: string) => Promise<PageAnswer>, handlers: Partial<BridgeHandlers>): Promise<void>;
  /** Brings the window to the front. */
  show(): Promise<void>;
  /** Closes the window and ends the program, once the page has dealt with unsaved changes. */
  requestClose(): Promise<void>;
  /** The user would rather go on working. */
  onCloseRefused(listener: () => void): void;
}

export function createMainWindow(shell: DesktopShell): MainWindow {
  let window: ShellWindow | null = null;
  const refusalListeners: (() => void)[] = [];
  const notify: NotifyPage = async (kind, ...args) => (await window?.notify(kind, args)) ?? false;
  const requestClose = async (): Promise<void> => {
    // A page that has not started, or can't, has nothing to lose.
    if (!(await notify("project.onCloseRequested"))) await shell.quit();
  };

  return {
    notify,
    requestClose,
    onCloseRefused: (listener) => void refusalListeners.push(listener),
    async show() {
      await window?.show();
    },
    async open(page, handlers) {
      window = await shell.openWindow({
        ...SIZE,
        background: BACKGROUND,
        page,
        answer: createMainBridge(handlers),
        onCloseRequested: () => void requestClose(),
        onMaximizedChange: (maximized) => void notify("window.onMaximizedChange", maximized),
        onClosed: () => void shell.quit(),
      });
    },
    handlers: {
      "window.minimize": async () => window?.minimize(),
      "window.maximizeToggle": async () => window?.toggleMaximized(),
      "window.isMaximized": async () => (await window?.isMaximized()) ?? false,
      "window.close": requestClose,
      async "project.respondClose"(allow) {
        if (allow === true) await shell.quit();
        else for (const listener of refusalListeners) listener();
      },
    },
  };
}
