import { LONGEST_TIMER_MS } from "#foundation/basics/values/longest-timer.ts";

import type { ApiParams } from "./handler-context.ts";

/** Aborts when the time is up that a request gives, or else the usual one. */
export const budgetSignal = ({ budgetMs }: ApiParams, usualMs: number): AbortSignal =>
  AbortSignal.timeout(Math.min(Number(budgetMs ?? usualMs), LONGEST_TIMER_MS));
