import { cancelQuestions } from "../approvals.ts";
import { assistantRuntime } from "../assistant-runtime.ts";
import { assistantStore } from "../assistant-store.ts";
import { postError } from "../local-events.ts";

import { finishTurn } from "./finish-turn.ts";

/** Lets the calls that are under way end first, so that the model stays whole. */
export function stop(): void {
  if (!assistantStore.getState().busy) return;
  assistantRuntime.stopRequested = true;
  assistantStore.setState({ stopping: true });
  cancelQuestions();
  if (assistantRuntime.turn?.toolsInFlight === 0) void interrupt();
}

/** Ends the agent's work at once. */
export async function interrupt(): Promise<void> {
  const { turn, thread } = assistantRuntime;
  cancelQuestions();
  if (!turn || !thread || turn.endedAs) {
    // Whoever prepares the turn, or waits for its last calls, sees that it isn't wanted any more.
    assistantRuntime.stopRequested = assistantStore.getState().busy;
    return;
  }
  try {
    await thread.adapter.interrupt({ threadId: turn.threadId, turnId: turn.id });
  } catch (error) {
    postError("interruptFailed", error);
  }
  if (assistantRuntime.turn === turn) finishTurn("interrupted");
}
