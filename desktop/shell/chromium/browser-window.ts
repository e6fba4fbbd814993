import type { ShellWindow, WindowOptions } from "../desktop-shell.ts";

import type { BrowserProcess } from "./browser-process.ts";
import type { DebuggingPipe, PageSession } from "./debugging-pipe.ts";
import { linkPage } from "./page-link.ts";
import type { InPageSettings } from "./page-message.ts";
import { PAGE_ORIGIN, type PageOrigin } from "./page-origin.ts";
import type { StorageCopy } from "./storage-copy.ts";
import { windowSize } from "./window-size.ts";

const PAGE_ADDRESS = `${PAGE_ORIGIN}/index.html`;

/** A page that crashes again and again will not get better. */
const MOST_CRASHES = 3;
const CRASH_WINDOW_MS = 60_000;

interface BrowserWindowParts {
  readonly browser: BrowserProcess;
  readonly origin: PageOrigin;
  readonly options: WindowOptions;
  /** Runs before the page's own scripts. */
  readonly inPageScript: string;
  readonly storage: StorageCopy;
  readonly drawsFrame: boolean;
  readonly versions: Omit<InPageSettings["versions"], "engine">;
}

/** Makes the empty window that the browser has opened the program's own, and begins to load the page. */
export async function openBrowserWindow(parts: BrowserWindowParts): Promise<ShellWindow> {
  const { browser, origin, options, inPageScript, storage, drawsFrame, versions } = parts;
  const { pipe } = browser;
  const targetId = await firstPage(pipe);
  const session = await pipe.attach(targetId);
  const [{ windowId }, { product }] = await Promise.all([
    pipe.send("Browser.getWindowForTarget", { targetId }),
    pipe.send("Browser.getVersion", {}),
  ]);

  const size = windowSize(pipe, windowId, options.onMaximizedChange);
  const link = linkPage({
    session,
    frameId: targetId,
    answer: options.answer,
    onLoading: options.onPageLoading,
    onResized: () => void size.follow(),
    onLoaded: () => settleIn(session),
    onStored: storage.keep,
  });
  session.on("Runtime.exceptionThrown", ({ exceptionDetails: { text, exception } }) => {
    console.error(`[page] ${exception?.description ?? text}`);
  });
  refuseDialogs(session, options.onCloseRequested);
  instructCloseWitness(pipe);
  refuseOtherWindows(pipe, targetId);
  pipe.on("Target.targetDestroyed", (target) => {
    if (target.targetId === targetId) void browser.close();
  });
  reloadAfterCrash(browser, session, targetId, options.onPageCrashed);

  const settings: InPageSettings = {
    ...link.names,
    address: PAGE_ADDRESS,
    stored: await storage.read(),
    drawsFrame,
    minWidth: options.minWidth,
    minHeight: options.minHeight,
    platform: process.platform,
    versions: { ...versions, engine: product },
  };
  await Promise.all([
    pipe.send("Storage.setCookies", {
      cookies: [{ ...origin.cookie, url: PAGE_ORIGIN, httpOnly: true, sameSite: "Strict" }],
    }),
    // For sketch texts. A browser that doesn't know this asks the user instead, or has no such fonts.
    pipe
      .send("Browser.setPermission", { origin: PAGE_ORIGIN, permission: { name: "local-fonts" }, setting: "granted" })
      .catch(() => {}),
    session.send("Page.enable", {}),
    session.send("Runtime.enable", {}),
    session.send("Runtime.addBinding", { name: link.names.send }),
    session.send("Page.addScriptToEvaluateOnNewDocument", {
      source: `{ const inPageSettings = ${JSON.stringify(settings)};\n${inPageScript}\n}`,
    }),
  ]);
  await session.send("Page.navigate", { url: PAGE_ADDRESS });

  return {
    notify: link.notify,
    minimize: size.minimize,
    toggleMaximized: size.toggleMaximized,
    isMaximized: size.isMaximized,
    async show() {
      await size.restore();
      await session.send("Page.bringToFront", {});
    },
  };
}

/** The browser opens its window a moment after it has started. */
function firstPage(pipe: DebuggingPipe): Promise<string> {
  return new Promise((resolve, reject) => {
    pipe.on("Target.targetCreated", ({ targetInfo: { type, targetId } }) => {
      if (type === "page") resolve(targetId);
    });
    pipe.send("Target.setDiscoverTargets", { discover: true }).catch(reject);
  });
}

function settleIn(session: PageSession): void {
  // The browser asks before it closes a page, but only one that was used.
  session.tell("Runtime.evaluate", { expression: "0", userGesture: true });
  // There is no way back to the empty document.
  session.tell("Page.resetNavigationHistory", {});
}

/** Whoever asks the browser to close the page asks the program instead. The page itself has better dialogs. */
function refuseDialogs(session: PageSession, onCloseRequested: () => void): void {
  session.on("Page.javascriptDialogOpening", ({ type }) => {
    session.tell("Page.handleJavaScriptDialog", { accept: false });
    if (type === "beforeunload") onCloseRequested();
  });
}

/** Has the frame of `in-page/close-witness.ts` object to being closed, which reaches the program while the page hangs. */
function instructCloseWitness(pipe: DebuggingPipe): void {
  let witness: string | null = null;
  pipe.on("Target.targetInfoChanged", ({ targetInfo: { type, targetId, url } }) => {
    if (type !== "iframe" || url !== "about:srcdoc" || targetId === witness) return;
    witness = targetId;
    const expression = "addEventListener('beforeunload', (event) => event.preventDefault())";
    pipe.attach(targetId).then(
      (frame) => frame.tell("Runtime.evaluate", { expression, userGesture: true }),
      () => {},
    );
  });
}

/** The page opens none, but the browser has keys and menus for it. */
function refuseOtherWindows(pipe: DebuggingPipe, ownTargetId: string): void {
  pipe.on("Target.targetCreated", ({ targetInfo: { type, targetId, url } }) => {
    if (type !== "page" || targetId === ownTargetId || url.startsWith("devtools:")) return;
    pipe.send("Target.closeTarget", { targetId }).catch(() => {});
  });
}

/** The page then offers what it last kept of the user's work. */
function reloadAfterCrash(
  browser: BrowserProcess,
  session: PageSession,
  ownTargetId: string,
  onCrashed: WindowOptions["onPageCrashed"],
): void {
  let crashes: readonly number[] = [];
  browser.pipe.on("Target.targetCrashed", ({ targetId, status, errorCode }) => {
    if (targetId !== ownTargetId) return;
    const now = Date.now();
    crashes = [...crashes.filter((time) => now - time < CRASH_WINDOW_MS), now];
    const isHopeless = crashes.length > MOST_CRASHES;
    onCrashed(`${status}, code ${errorCode}${isHopeless ? ", again and again" : ""}`);
    if (isHopeless) void browser.close();
    else session.tell("Page.navigate", { url: PAGE_ADDRESS });
  });
}
