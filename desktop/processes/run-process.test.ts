/*
 * Runs real programs through `runProcess`, one that won't end and one that doesn't exist.
 */
import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, it, onTestFinished, vi } from "vitest";

import { isRunning, testFolder } from "../../test/support/slicers/installed-orca.ts";

import { runProcess } from "./run-process.ts";

const PATIENT = { timeout: 30_000 };

it("kills a program that ignores the request to end", async () => {
  const folder = testFolder();
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  // The `sleep` inherits the ignored signal. Its id is written first and renamed then, so `pid` is
  // complete once it exists.
  const script = "trap '' TERM; sleep 600 & echo $! > new; mv new pid; wait";
  const run = runProcess("sh", ["-c", script], folder, 300_000);
  await vi.waitUntil(() => existsSync(join(folder, "pid")), PATIENT);
  // The limit of 300 seconds plus the 5 seconds of grace, after which the whole group is killed.
  vi.advanceTimersByTime(305_000);
  expect(await run).toMatchObject({ code: null, timedOut: true });
  await vi.waitUntil(() => !isRunning(Number(readFileSync(join(folder, "pid"), "utf8"))), PATIENT);
});

it("tells why a program can't be started", async () => {
  const folder = testFolder();
  expect(await runProcess(join(folder, "none"), [], folder, 300_000)).toEqual({
    code: null,
    output: expect.stringContaining("ENOENT"),
    timedOut: false,
  });
});
