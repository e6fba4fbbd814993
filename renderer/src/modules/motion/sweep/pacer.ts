import { nextTask } from "#foundation/basics/bytes/next-task.ts";

const SLICE_MS = 8;

/**
 * Long work awaits the answered function often, so that timers, input and painting have their turn. That costs nothing
 * when they had one anyway, while the kernel was asked.
 */
export function pacer(): () => Promise<void> {
  let since = performance.now();
  let turn = nextTask();
  return async () => {
    if (performance.now() - since < SLICE_MS) return;
    await turn;
    since = performance.now();
    turn = nextTask();
  };
}
