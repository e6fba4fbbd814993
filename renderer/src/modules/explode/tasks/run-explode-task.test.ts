/*
 * Tests the rules of the background task runner: one task at a time, silence after a cancel, a
 * notice after a failure, and an end when another document is loaded. Each test holds its task at
 * a promise that it settles itself, and then looks at the store, the notices and whether the work
 * got as far as its change.
 */
import { beforeAll, beforeEach, expect, it, vi } from "vitest";

import { documentStore } from "#store/document/document-store.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { setNotifier } from "#store/notices.ts";

import { explodeModule } from "../explode-module.ts";
import { explodeUiStore } from "../explode-ui-store.ts";

import { runExplodeTask } from "./run-explode-task.ts";

const notices: string[] = [];
const task = () => explodeUiStore.getState().task;

/** A task that waits for the kernel until the test answers for it. */
function start(label: string) {
  // Placeholders for the types. The promise calls its executor at once, so the real functions are
  // in place before `start` returns.
  let [resolve, reject] = [() => {}, (_error: Error) => {}];
  const answer = new Promise<void>((...settle) => ([resolve, reject] = settle));
  const changed = vi.fn<() => void>();
  const done = runExplodeTask({ kind: "check", label }, async ({ signal, onProgress }) => {
    onProgress(0.5);
    await answer;
    onProgress(0.9);
    signal.throwIfAborted();
    changed();
  });
  return { resolve, reject, changed, done };
}

beforeAll(() => {
  installModules([explodeModule]);
  setNotifier((text) => void notices.push(text));
});
// Empties the array in place, since the notifier keeps pushing to this very one.
beforeEach(() => void notices.splice(0));

it("runs one task at a time, and lets a cancelled one end without a word", async () => {
  const first = start("First");
  const second = start("Second");
  // The work runs up to its first `await` within `start`, so the progress is already 0.5. The
  // second task was turned away without running its work.
  expect(task()).toMatchObject({ label: "First", progress: 0.5 });
  task()?.cancel();
  const third = start("Third");
  // The first task goes on only now, while the third is shown. Its late progress and its cleanup
  // must leave the third one in the store.
  first.resolve();
  await Promise.all([first.done, second.done]);
  expect(task()?.label).toBe("Third");
  expect([first.changed.mock.calls, second.changed.mock.calls, notices]).toEqual([[], [], []]);
  third.resolve();
  await third.done;
  expect([task(), third.changed.mock.calls.length]).toEqual([null, 1]);
});

it("tells why a task failed, and makes room for the next", async () => {
  const failing = start("Failing");
  failing.reject(new Error("The CAD kernel stopped"));
  await failing.done;
  expect([task(), notices]).toEqual([null, ["The CAD kernel stopped"]]);
});

it("ends the task of a project that is closed", async () => {
  const running = start("Running");
  documentStore.getState().loadDocument([]);
  // The task is gone as soon as the document is loaded, before its work has settled.
  expect(task()).toBeNull();
  running.resolve();
  await running.done;
  expect([running.changed.mock.calls, notices]).toEqual([[], []]);
});
