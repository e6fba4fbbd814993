/*
 * Runs an installed browser as the program's window and shuts everything down in a fixed order.
 * Opening a window prepares origin, script and profile side by side, starts the browser and hands
 * it to openBrowserWindow. The functions share the variables of one closure, which are filled in
 * as the program proceeds. The instance lock has to be taken before a window is opened, because
 * preparing the profile deletes the browser's lock files. Quitting ends the process itself.
 */
import { readFile } from "node:fs/promises";
import { join } from "node:path";

import type { DesktopShell, ProgramStart, ShellWindow, WindowOptions } from "../desktop-shell.ts";

import { type BrowserProcess, startBrowser } from "./browser-process.ts";
import { prepareProfile } from "./browser-profile.ts";
import { openBrowserWindow } from "./browser-window.ts";
import { createFileChooser } from "./file-dialog.ts";
import { type InstanceLock, takeInstanceLock } from "./instance-lock.ts";
import { BLANK_ADDRESS, openPageOrigin, PAGE_ORIGIN } from "./page-origin.ts";
import { createStorageCopy } from "./storage-copy.ts";
import { removeWindowFrame } from "./window-frame-x11.ts";

export interface ChromiumShellOptions {
  readonly dataFolder: string;
  readonly appVersion: string;
  readonly start: ProgramStart;
  /** The browser's program. */
  readonly browser: string;
  /** The file with what runs before the page's own scripts. */
  readonly inPageScript: string;
  /** Needs no screen. */
  readonly isHeadless: boolean;
  /** Where other programs may drive the page as well; 0 takes any free port. */
  readonly debuggingPort: string | undefined;
  readonly opensDevTools: boolean;
}

/** Has an installed browser show the page in a window without anything of a browser. */
export function createChromiumShell(shell: ChromiumShellOptions): DesktopShell {
  const { dataFolder } = shell;
  const versions = { shell: shell.appVersion, runtime: process.versions.node };
  const storage = createStorageCopy(dataFolder);
  const finishers: (() => void | Promise<void>)[] = [];
  let lock: InstanceLock | null = null;
  let browser: BrowserProcess | null = null;
  // Stays null until the frame has been removed, and for good where that fails or isn't tried;
  // file dialogs then have no parent window.
  let windowNumber: number | null = null;
  // Set once quitting has begun. It makes further calls of quit share one ending and marks the
  // browser's end as expected.
  let ending: Promise<void> | null = null;
  const quitting = new AbortController();

  const openWindow = async (options: WindowOptions): Promise<ShellWindow> => {
    const profile = join(dataFolder, "browser");
    // The third result is dropped, but waiting for it matters: the browser may start only when the
    // former one has let go of the profile.
    const [origin, inPageScript] = await Promise.all([
      openPageOrigin(options.page, options.background),
      readFile(shell.inPageScript, "utf8"),
      prepareProfile(profile),
    ]);
    const display = shell.isHeadless ? undefined : x11DisplayName();
    const started = startBrowser(shell.browser, [
      `--user-data-dir=${profile}`,
      `--app=${PAGE_ORIGIN}${BLANK_ADDRESS}`,
      `--host-resolver-rules=${origin.hostRule}`,
      `--window-size=${options.width},${options.height}`,
      ...(display === undefined ? [] : ["--ozone-platform=x11"]),
      ...(shell.isHeadless ? ["--headless=new"] : []),
      ...(shell.debuggingPort === undefined ? [] : [`--remote-debugging-port=${shell.debuggingPort}`]),
      ...(shell.opensDevTools ? ["--auto-open-devtools-for-tabs"] : []),
    ]);
    // Kept before the window is ready, so that quitting meanwhile still closes the browser.
    browser = started;
    if (display !== undefined) void takeOffFrame(display, started.id);
    const drawsFrame = shell.isHeadless || display !== undefined;
    try {
      const parts = { browser: started, origin, options, inPageScript, storage, drawsFrame, versions };
      const window = await openBrowserWindow(parts);
      // One that doesn't end with the program is killed by it.
      void started.ended.then((failure) => options.onClosed(ending ? null : failure));
      return window;
    } catch (error) {
      await started.close();
      throw new Error(`The browser could not open the window\n${started.lastWords()}`, { cause: error });
    }
  };

  const takeOffFrame = async (display: string, processId: number): Promise<void> => {
    try {
      windowNumber = await removeWindowFrame(display, processId);
    } catch {
      // The program also works with two frames.
    }
  };

  // The order counts: open dialogs are aborted first, the browser is closed before the wait for
  // storage, as the page can hand over data until then, and the lock is released last, after the
  // finishers.
  const end = async (): Promise<void> => {
    lock?.prepareRelease();
    quitting.abort();
    await browser?.close();
    await storage.whenWritten();
    for (const finish of finishers) {
      // A finisher that fails must not keep the later ones, or the release of the lock, from
      // running.
      try {
        await finish();
      } catch (error) {
        console.error(error);
      }
    }
    lock?.release();
    process.exit();
  };

  return {
    dataFolder,
    async takeInstanceLock(onSecondStart) {
      lock = await takeInstanceLock(dataFolder, shell.start, onSecondStart);
      return lock !== null;
    },
    openWindow,
    chooseFile: createFileChooser(() => windowNumber, quitting.signal),
    onQuit: (finish) => void finishers.push(finish),
    quit: () => (ending ??= end()),
  };
}

/** Only there can the window's frame be removed. */
function x11DisplayName(): string | undefined {
  // An empty variable counts as unset. With DISPLAY=":0" and WAYLAND_DISPLAY="wayland-0" the
  // answer is undefined, although X11 programs could run there.
  const { DISPLAY, WAYLAND_DISPLAY } = process.env;
  return process.platform === "linux" && !WAYLAND_DISPLAY && DISPLAY ? DISPLAY : undefined;
}
