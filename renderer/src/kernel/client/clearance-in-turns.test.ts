/*
 * Checks that clearanceInTurns measures a pair without its overlap volume first, and asks for the
 * volume later only if the caller has not cancelled by then.
 */
import { afterEach, expect, it, vi } from "vitest";

import type { ClearanceRequest, ClearanceResult } from "../protocol/measuring.ts";

import { clearanceInTurns } from "./clearance-in-turns.ts";

afterEach(() => void vi.useRealTimers());

it("asks for a volume that takes seconds only when nobody has gone on editing", async () => {
  vi.useFakeTimers();
  let isEdited = false;
  const volumesAsked: (boolean | undefined)[] = [];
  const measureClearance = (_features: unknown, { pairs, overlap }: ClearanceRequest): Promise<ClearanceResult> => {
    volumesAsked.push(overlap);
    const answer = {
      distance: 0,
      pointA: [0, 0, 0],
      pointB: [0, 0, 0],
      relation: "contact",
      overlapVolume: 0,
    } as const;
    return Promise.resolve({ pairs: pairs.map((pair) => ({ ...pair, ...answer, ms: 300 })), skipped: [], ms: 300 });
  };
  const measure = () =>
    clearanceInTurns({ measureClearance }, [], [{ a: "screw", b: "nut" }], {
      budgetMs: 10_000,
      cancelled: () => isEdited,
    });
  const first = measure();
  await vi.advanceTimersByTimeAsync(500);
  // By now the pair has been measured once, without a volume. The edit cancels what was still to
  // come, so the pair counts as skipped.
  isEdited = true;
  await vi.runAllTimersAsync();
  expect([volumesAsked, (await first).skipped.length]).toEqual([[false], 1]);

  // The list still holds the first run's false, so this run adds false and then true.
  isEdited = false;
  const second = measure();
  await vi.runAllTimersAsync();
  expect([volumesAsked, (await second).skipped.length]).toEqual([[false, false, true], 0]);
});
