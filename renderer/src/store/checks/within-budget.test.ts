/*
 * Lets work take 1000 ms of fake time and looks whether its signal was aborted by then.
 */
import { afterEach, expect, it, vi } from "vitest";

import { withinBudget } from "./within-budget.ts";

afterEach(() => vi.useRealTimers());

// `setTimeout` can't hold 2 ** 32 ms and would fire almost at once, were it not capped.
it.each([
  ["ends work whose time is up", 500, true],
  ["leaves work its time, also when that is longer than any timer", 2 ** 32, false],
])("%s", async (_, budgetMs, isEnded) => {
  vi.useFakeTimers();
  const ended = withinBudget({ cancelled: () => false, budgetMs }, async (signal) => {
    await vi.advanceTimersByTimeAsync(1000);
    return signal.aborted;
  });
  expect(await ended).toBe(isEnded);
});
