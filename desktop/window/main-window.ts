import { createMainBridge } from "../bridge/main-bridge.ts";
import type { BridgeHandlers, NotifyPage } from "../contract/bridge-kinds.ts";
import type { SourceLogger } from "../log/protocol-log.ts";
import type { DesktopShell, PageAnswer, ShellWindow } from "../shell/desktop-shell.ts";

const SIZE = { width: 1440, height: 900, minWidth: 960, minHeight: 600 };
/** The darkest background of the page, so that nothing flashes before it paints. */
const BACKGROUND = "#101114";

/** A page that is only busy has taken notice of a request after this time. */
const LONGEST_SILENCE_MS = 2000;
/** What all processes get at once may come again through the one that has started this one. */
const ONE_SIGNAL_MS = 1000;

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
  /** The system wants the program to end. When it insists, the page isn't waited for; its recovery copy stays. */
  heedSignal(signal: NodeJS.Signals): Promise<void>;
  /** The page begins to load, which it may do again; what it had asked for is of no use to the new one. */
  onPageLoading(listener: () => void): void;
  /** The user would rather go on working. */
  onCloseRefused(listener: () => void): void;
}

export function createMainWindow(shell: DesktopShell, log: Pick<SourceLogger, "warn" | "error">): MainWindow {
  let window: ShellWindow | null = null;
  const refusalListeners: (() => void)[] = [];
  const loadingListeners: (() => void)[] = [];
  const notify: NotifyPage = async (kind, ...args) => (await window?.notify(kind, args)) ?? false;
  let unheardSince: number | null = null;
  let signalled: { readonly signal: NodeJS.Signals; readonly at: number } | null = null;
  const quitUnasked = (reason: string): Promise<void> => {
    log.warn(`${reason}: ending without the page's consent`);
    return shell.quit();
  };
  const requestClose = async (): Promise<void> => {
    if (unheardSince !== null) {
      const since = unheardSince;
      if (Date.now() - since < LONGEST_SILENCE_MS) return;
      // A page that comes round passes on the first request before it answers it.
      await new Promise((resolve) => void setTimeout(resolve, LONGEST_SILENCE_MS));
      if (unheardSince === since) await quitUnasked("The page does not answer");
      return;
    }
    unheardSince = Date.now();
    const listens = await notify("project.onCloseRequested");
    unheardSince = null;
    // A page that has not started, or can't, has nothing to lose.
    if (!listens) await shell.quit();
  };

  return {
    notify,
    requestClose,
    heedSignal(signal) {
      const [former, at] = [signalled, Date.now()];
      if (former?.signal === signal && at - former.at < ONE_SIGNAL_MS) return Promise.resolve();
      signalled = { signal, at };
      return former ? quitUnasked("A second signal") : requestClose();
    },
    onPageLoading: (listener) => void loadingListeners.push(listener),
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
        onPageLoading() {
          for (const listener of loadingListeners) listener();
        },
        onPageCrashed(howItEnded) {
          // Nobody is left to answer.
          unheardSince = null;
          signalled = null;
          log.error(`The page has crashed (${howItEnded})`);
        },
        onClosed(failure) {
          if (failure !== null) {
            log.error(`The browser has ended unexpectedly (${failure})`);
            process.exitCode = 1;
          }
          void shell.quit();
        },
      });
    },
    handlers: {
      "window.minimize": async () => window?.minimize(),
      "window.maximizeToggle": async () => window?.toggleMaximized(),
      "window.isMaximized": async () => (await window?.isMaximized()) ?? false,
      "window.close": requestClose,
      async "project.respondClose"(allow) {
        signalled = null;
        if (allow === true) await shell.quit();
        else for (const listener of refusalListeners) listener();
      },
    },
  };
}
