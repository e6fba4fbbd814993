import type { CheckRunContext } from "./check-kinds.ts";

/** For runs that set no limit. */
const DEFAULT_BUDGET_MS = 60_000;
const POLL_MS = 100;

/** The signal ends the work when the run is cancelled or the check's time is up. */
export async function withinBudget<Result>(
  { cancelled, budgetMs }: CheckRunContext,
  work: (signal: AbortSignal) => Promise<Result>,
): Promise<Result> {
  const controller = new AbortController();
  const timer = setTimeout(() => controller.abort(), budgetMs > 0 ? budgetMs : DEFAULT_BUDGET_MS);
  const poll = setInterval(() => cancelled() && controller.abort(), POLL_MS);
  try {
    return await work(controller.signal);
  } finally {
    clearTimeout(timer);
    clearInterval(poll);
  }
}
