/*
 * Checks how the desktop host turns calls from the page into calls on the bridge, and how
 * `getHost` chooses between hosts. A scripted bridge notes save prompts, writes and the end of a
 * subscription in a log that its caller passes in, so a test can compare both the answers and the
 * order of the calls. Bridge parts that are not scripted throw, which makes an unexpected call
 * fail its test.
 */
import { afterEach, expect, it, vi } from "vitest";

import type { DesktopBridge, ProjectBridge } from "./desktop-bridge.ts";
import { desktopHost } from "./desktop-host.ts";
import { getHost } from "./get-host.ts";

/**
 * Returning `never` lets this one function stand in for bridge methods of any signature.
 */
const missing = (): never => {
  throw new Error("The test did not script this call");
};

/** Every call to the bridge, in order; the user chooses "/new" in every dialog. */
function bridgeWith(log: string[], chosen: { readonly path: string } | null = { path: "/new" }): DesktopBridge {
  const project: ProjectBridge = {
    openDialog: async () => chosen && { ...chosen, text: "{}" },
    saveDialog: async (name) => {
      log.push(`ask for ${name}`);
      return chosen;
    },
    save: async (path, text) => void log.push(`save ${text} to ${path}`),
    exportDialog: async () => chosen,
    writeBinary: async (path, bytes) => void log.push(`write ${bytes.length} bytes to ${path}`),
    readRecovery: async () => null,
    writeRecovery: async () => {},
    clearRecovery: async () => {},
    onCloseRequested: () => () => {},
    respondClose: async () => {},
    onOpenRequested(listener) {
      // Calls back before the subscription returns, so the path comes ahead of "unsubscribed" in
      // the log.
      listener("/started-with", "{}");
      return () => void log.push("unsubscribed");
    },
  };
  return {
    platform: "linux",
    versions: { shell: "", engine: "", runtime: "" },
    project,
    recentFiles: {
      list: missing,
      remove: missing,
      openPath: missing,
      locate: missing,
      confirmOpened: missing,
      keep: missing,
      duplicate: missing,
    },
    automation: { status: missing, setEnabled: missing, onRequest: missing, respond: missing },
  };
}

// Takes the stubbed window away even when a test fails halfway.
afterEach(() => void vi.unstubAllGlobals());

it("asks where to save only when there is no place yet, or another one is wanted", async () => {
  const log: string[] = [];
  const { files } = desktopHost(bridgeWith(log));
  const options = { path: "/old", suggestedName: "Part.orvk" };
  // The awaits run one after another, which fixes the order of the log. Only the first save has a
  // path and no forced dialog, so "/old" is written without a question.
  const places = [
    await files.saveProject(() => "A", options),
    await files.saveProject((path) => `B for ${path}`, { ...options, path: null }),
    await files.saveProject(() => "C", { ...options, forceDialog: true }),
    await files.exportBinary(new Uint8Array(3), "Part.stl", [], "model/stl"),
  ];
  expect(places.map((place) => place?.path)).toEqual(["/old", "/new", "/new", "/new"]);
  expect(log).toEqual([
    "save A to /old",
    "ask for Part.orvk",
    "save B for /new to /new",
    "ask for Part.orvk",
    "save C to /new",
    "write 3 bytes to /new",
  ]);

  // Both hosts share the log, so it is emptied first. After a cancelled dialog only the question
  // for the project is left in it, with no save or write.
  log.length = 0;
  const cancelled = desktopHost(bridgeWith(log, null)).files;
  expect(await cancelled.saveProject(() => "D", { ...options, path: null })).toBeNull();
  expect([await cancelled.exportBinary(new Uint8Array(3), "", [], ""), log]).toEqual([null, ["ask for Part.orvk"]]);
});

it("hands over the file that the program was started with", () => {
  const log: string[] = [];
  const stop = desktopHost(bridgeWith(log)).window.onOpenRequested(({ path }) => log.push(String(path)));
  stop();
  expect(log).toEqual(["/started-with", "unsubscribed"]);
});

it("keeps one host for as long as the bridge stays the same", () => {
  const browser = getHost();
  const window = { korvath: bridgeWith([]) };
  vi.stubGlobal("window", window);
  const desktop = getHost();
  expect([browser.kind, desktop.kind, getHost() === desktop]).toEqual(["browser", "desktop", true]);
  // Another bridge on the same stubbed window outdates the remembered host, so `getHost` has to
  // build a new one.
  window.korvath = bridgeWith([]);
  expect([getHost().kind, getHost() === desktop]).toEqual(["desktop", false]);
  vi.unstubAllGlobals();
  expect(getHost()).toBe(browser);
});
