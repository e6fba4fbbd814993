/*
 * Drives the watch with a fake clock, so that minutes pass at once, and asks after each stretch
 * whether the step is late. No listener is set on the watch, so it starts no heartbeat: only the
 * calls made here move the deadline.
 */
import { afterEach, expect, it, vi } from "vitest";

import { StepWatch } from "./step-watch.ts";
import { workSigns } from "./work-signs.ts";

afterEach(() => vi.useRealTimers());

it("fails a step that is late, but not for a time in which it could only wait", async () => {
  vi.useFakeTimers();
  const watch = new StepWatch();
  const lookAtClock = () => watch.requireTime();
  watch.begin("edit");
  watch.limit(10_000);
  vi.advanceTimersByTime(9000);
  // The wait moves the deadline from 10 s to 70 s. At 69 s one second is left, and the next 1000
  // ms use it up exactly, which already counts as late.
  const waited = watch.waitUncounted(new Promise((resolve) => setTimeout(resolve, 60_000)));
  await vi.advanceTimersByTimeAsync(60_000);
  await waited;
  expect(lookAtClock).not.toThrow();
  vi.advanceTimersByTime(1000);
  expect(lookAtClock).toThrow("This step was stopped after 10 s; try other values or references");

  watch.end();
  watch.begin("a step without a limit");
  expect(lookAtClock).not.toThrow();
});

/**
 * Lets the pause pass before each sign of work, as the sign begins the limit anew.
 */
function workFor(pauses: number, pauseMs: number): void {
  for (let pause = 0; pause < pauses; pause++) {
    vi.advanceTimersByTime(pauseMs);
    workSigns.listener?.();
  }
}

it("limits the pauses in the reading of a file, and how much work it makes, but not how long it takes", () => {
  vi.useFakeTimers();
  const watch = new StepWatch();
  const lookAtClock = () => watch.requireTime();
  const read = () => {
    watch.begin("import");
    watch.limitPauses(10_000, 100, "the file may be damaged");
  };
  read();
  workFor(99, 9000);
  expect(lookAtClock).not.toThrow();
  // The hundredth sign uses up the allowance and ends the time at once, however short its pause.
  workFor(1, 1);
  expect(lookAtClock).toThrow("This step was stopped after 10 s; the file may be damaged");

  read();
  expect(lookAtClock).not.toThrow();
  watch.end();
  expect(workSigns.listener).toBeUndefined();
});
