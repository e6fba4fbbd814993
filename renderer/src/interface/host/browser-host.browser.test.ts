/*
 * Exercises the browser's host in a real page: choosing files, downloads, recovery copies and the
 * question before leaving. Choosers and downloads are driven through the DOM, while recovery uses
 * the actual `localStorage`, which is emptied before each test because the tests share one key.
 */
import { beforeEach, expect, test, vi } from "vitest";

import { browserHost } from "./browser-host.ts";
import { createBrowserRecovery } from "./browser-recovery.ts";

const RECOVERY_KEY = "vovarovad-korvath:recovery";

beforeEach(() => localStorage.clear());

/** Answers the file chooser that is open now, as the user would. */
function answerChooser(file: File | null): void {
  // Takes the first file input in the document, so each chooser has to be answered before the next
  // one opens.
  const input = document.querySelector<HTMLInputElement>('input[type="file"]');
  if (!input) throw new Error("No file chooser is open");
  if (file) {
    const files = new DataTransfer();
    files.items.add(file);
    input.files = files.files;
  }
  // An input's files can be set from a script, but that fires no event, so the test sends it.
  input.dispatchEvent(new Event(file ? "change" : "cancel"));
}

test("files come from a file chooser, which leaves nothing behind", async () => {
  const project = browserHost.files.openProject();
  expect(document.querySelector<HTMLInputElement>('input[type="file"]')?.accept).toBe(".orvk");
  answerChooser(new File(["{}"], "a.orvk"));
  const binary = browserHost.files.openBinary(".stl");
  answerChooser(new File([Uint8Array.of(1, 2)], "a.stl"));
  const cancelled = browserHost.files.openBinary(".stl");
  answerChooser(null);
  expect(await Promise.all([project, binary, cancelled])).toEqual([
    { path: null, text: "{}" },
    { fileName: "a.stl", bytes: Uint8Array.of(1, 2) },
    null,
  ]);
  expect(document.querySelector("input")).toBeNull();
});

test("files go out as downloads", async () => {
  const downloads: Promise<readonly string[]>[] = [];
  // A plain function, as an arrow function would not get the clicked link as `this`.
  vi.spyOn(HTMLAnchorElement.prototype, "click").mockImplementation(function click(this: HTMLAnchorElement) {
    const { download, href } = this;
    // The fetch starts within the click, so it doesn't depend on how long the link's address stays
    // valid afterwards.
    downloads.push(fetch(href).then(async (file) => [download, (await file.blob()).type]));
  });
  const saved = await browserHost.files.saveProject(() => "{}", { path: null, suggestedName: "a.orvk" });
  await browserHost.files.exportBinary(Uint8Array.of(1), "a.stl", [], "model/stl");
  expect([saved, await Promise.all(downloads)]).toEqual([
    { path: null },
    [
      ["a.orvk", "application/json"],
      ["a.stl", "model/stl"],
    ],
  ]);
});

test("the recovery copy outlives the page until it is cleared", async () => {
  const { recovery } = browserHost;
  await recovery.write("{}");
  expect(await recovery.read()).toEqual({ text: "{}", when: expect.stringMatching(/^\d{4}-.*Z$/u) });
  await recovery.clear();
  expect([await recovery.read(), localStorage.getItem(RECOVERY_KEY)]).toEqual([null, null]);
});

test("tabs keep their unsaved work apart, and each finds what pages before them left", async () => {
  // This copy names no page, so it counts as left behind and every tab sees it.
  localStorage.setItem(RECOVERY_KEY, '{"text":"left","when":"2026"}');
  const [one, other] = [createBrowserRecovery(), createBrowserRecovery()];
  await one.write("one", true);
  expect(await other.read()).toMatchObject({ text: "left" });
  await other.write("other", true);
  await one.write("one, later");
  await other.clear();
  // The pile grows to "other", "one", "left". The later write replaces only the first tab's own
  // copy, and the clearing removes only "other", which leaves "one, later" and "left". The second
  // tab sees just "left", since the first is still present.
  const seen = await Promise.all([one.read(0), one.read(1), one.read(2), other.read(0), other.read(1)]);
  expect(seen.map((copy) => copy?.text)).toEqual(["one, later", "left", undefined, "left", undefined]);
});

// In turn: a time that isn't a string, text that isn't JSON, and JSON that isn't a record.
test.each(['{"text":"{}","when":5}', "[", "null"])("%s is no recovery copy", async (stored) => {
  localStorage.setItem(RECOVERY_KEY, stored);
  expect(await browserHost.recovery.read()).toBeNull();
});

/**
 * `dispatchEvent` answers false once a listener has prevented the default, which works only on a
 * cancelable event. So false means that the browser would ask.
 */
const leave = (): boolean => window.dispatchEvent(new Event("beforeunload", { cancelable: true }));

test("the browser asks before unsaved work is left", () => {
  let isUnsaved = true;
  const stop = browserHost.window.askBeforeLeaving(() => isUnsaved);
  const first = leave();
  isUnsaved = false;
  const second = leave();
  isUnsaved = true;
  stop();
  expect([first, second, leave()]).toEqual([false, true, true]);
});
