/*
 * Turns a question about a destructive step into a promise that the chat settles.
 * `requestApproval` posts a pending event and leaves a callback in `assistantRuntime.approvals`;
 * `respondApproval` or `cancelQuestions` calls it, or the timer runs out. Only an approval
 * resolves to true: denial, expiry and cancelling all give false.
 */
import type { ApprovalState } from "#foundation/model/assistant/assistant-session.ts";

import { assistantRuntime } from "./assistant-runtime.ts";
import { assistantStore } from "./assistant-store.ts";
import type { ApprovalRequest } from "./destructive-steps.ts";
import { localEventBase, postEvent } from "./local-events.ts";
import { USER_ANSWER_TIMEOUT_MS } from "./user-answer-timeout.ts";

/** Asks the user in the chat, and answers whether the step may go on. */
export async function requestApproval({ title, detail }: ApprovalRequest, threadId: string): Promise<boolean> {
  const requestId = `approval-${crypto.randomUUID()}`;
  const post = (state: ApprovalState): void =>
    postEvent({ ...localEventBase(threadId), kind: "approval", requestId, state, title, detail, destructive: true });
  post("pending");
  assistantStore.setState({ open: true });

  return new Promise((resolve) => {
    const settle = (state: ApprovalState): void => {
      // The first answer removes the entry and wins. A later one finds nothing to delete, so no
      // second event is posted.
      if (!assistantRuntime.approvals.delete(requestId)) return;
      clearTimeout(timer);
      post(state);
      resolve(state === "approved");
    };
    const timer = setTimeout(() => settle("expired"), USER_ANSWER_TIMEOUT_MS);
    assistantRuntime.approvals.set(requestId, (isApproved) => settle(isApproved ? "approved" : "denied"));
  });
}

/** Answers false when nobody waits for that answer. */
export function respondApproval(requestId: string, decision: "approved" | "denied"): boolean {
  const answer = assistantRuntime.approvals.get(requestId);
  answer?.(decision === "approved");
  return answer !== undefined;
}

/** Nobody is there any more to use an answer. */
export function cancelQuestions(): void {
  // Each call deletes its own entry during the loop, which a `Map` allows without skipping others.
  for (const answer of assistantRuntime.approvals.values()) answer(false);
  assistantRuntime.pick?.finish({ picked: false, reason: "interrupted" });
}
