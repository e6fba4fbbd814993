/*
 * Drives the main window through a fake shell and checks when it quits, asks the page or reports a
 * refusal. Notices, refusals and quits go into one list, so the cases can check their order as
 * well. The cases differ in how the page answers a notice: at once, late or never. Those that
 * depend on elapsed time use fake timers, which also move the clock that the window reads.
 */
import { expect, it, onTestFinished, vi } from "vitest";

import type { DesktopShell, ShellWindow, WindowOptions } from "../shell/desktop-shell.ts";

import { createMainWindow } from "./main-window.ts";

/**
 * Stands in for window actions that these cases don't look at.
 */
const none = async (): Promise<void> => {};

/** A shell whose page answers every notice with `listens`. */
async function openWindow(listens: boolean | Promise<boolean>) {
  const events: string[] = [];
  let options: WindowOptions | undefined;
  const shellWindow: ShellWindow = {
    async notify(kind) {
      events.push(kind);
      return listens;
    },
    minimize: none,
    toggleMaximized: none,
    isMaximized: async () => false,
    show: none,
  };
  const shell: DesktopShell = {
    dataFolder: "",
    takeInstanceLock: async () => true,
    async openWindow(given) {
      // Kept so that a case can act as the system, by asking for a close, and as the page, by
      // calling the bridge.
      options = given;
      return shellWindow;
    },
    chooseFile: async () => null,
    onQuit() {},
    async quit() {
      events.push("quit");
    },
  };
  const window = createMainWindow(shell, { warn() {}, error() {} });
  window.onCloseRefused(() => events.push("refused"));
  await window.open(async () => ({ status: 404, headers: {}, body: new Uint8Array() }), window.handlers);
  return { window, events, closeBySystem: () => options?.onCloseRequested(), answer: options?.answer };
}

it("closes only when the page allows it in so many words", async () => {
  const { events, closeBySystem, answer } = await openWindow(true);
  closeBySystem();
  // Lets the first request get its answer. While that is outstanding, a second request within two
  // seconds would be dropped.
  await new Promise(setImmediate);
  await answer?.("window.close", []);
  // The text "true" isn't the boolean, so it counts as a refusal, as does a missing argument.
  await answer?.("project.respondClose", ["true"]);
  await answer?.("project.respondClose", []);
  expect(events).toEqual(["project.onCloseRequested", "project.onCloseRequested", "refused", "refused"]);
  await answer?.("project.respondClose", [true]);
  expect(events.at(-1)).toBe("quit");
});

it("closes at once while no page is there to ask", async () => {
  const { events, closeBySystem } = await openWindow(false);
  closeBySystem();
  await expect.poll(() => events).toEqual(["project.onCloseRequested", "quit"]);
});

it("ends at a second close that a hung page takes no notice of, but not at a double click", async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { events, closeBySystem } = await openWindow(new Promise(() => {}));
  closeBySystem();
  // The double click: no time has passed since the first request, so this one is ignored.
  closeBySystem();
  await vi.advanceTimersByTimeAsync(5000);
  expect(events).toEqual(["project.onCloseRequested"]);
  // The first request is now 5000 ms old, over the limit of 2000. The window waits 2000 ms more,
  // finds the same request unheard and quits at 7000.
  closeBySystem();
  await vi.advanceTimersByTimeAsync(5000);
  expect(events.at(-1)).toBe("quit");
});

it("leaves the decision to a busy page that comes round", async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  // The answer comes at 5100 ms, within the extra wait that the second close begins at 5000. At
  // 7000 the first request is no longer outstanding, so nothing quits.
  const { events, closeBySystem } = await openWindow(new Promise((resolve) => void setTimeout(resolve, 5100, true)));
  closeBySystem();
  await vi.advanceTimersByTimeAsync(5000);
  closeBySystem();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(events).not.toContain("quit");
});

it.each([
  ["SIGINT", 0],
  ["SIGTERM", 1000],
] as const)("ends at a second signal (%s after %d ms), unless the user has refused the first", async (second, wait) => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { window, events, answer } = await openWindow(true);
  await window.heedSignal("SIGTERM");
  // The refusal clears the remembered signal, so the next SIGTERM counts as a first one again.
  await answer?.("project.respondClose", [false]);
  await window.heedSignal("SIGTERM");
  // The same one, passed on by npm.
  await window.heedSignal("SIGTERM");
  expect(events).not.toContain("quit");
  // SIGINT needs no wait, because only a repeat of the same signal is ignored. SIGTERM counts
  // again at exactly 1000 ms, since the limit itself is excluded.
  await vi.advanceTimersByTimeAsync(wait);
  await window.heedSignal(second);
  expect(events.at(-1)).toBe("quit");
});
