import { LONGEST_TIMER_MS } from "#foundation/basics/values/longest-timer.ts";

import type { CheckRunContext } from "./check-kinds.ts";

const POLL_MS = 100;

/** The signal ends the work when the run is cancelled or the check's time is up. */
export async function withinBudget<Result>(
  { cancelled, budgetMs }: Pick<CheckRunContext, "cancelled" | "budgetMs">,
  work: (signal: AbortSignal) => Promise<Result>,
): Promise<Result> {
  const controller = new AbortController();
  const timer = setTimeout(() => controller.abort(), Math.min(budgetMs, LONGEST_TIMER_MS));
  const poll = setInterval(() => cancelled() && controller.abort(), POLL_MS);
  try {
    return await work(controller.signal);
  } finally {
    clearTimeout(timer);
    clearInterval(poll);
  }
}
