/*
 * Answers the tool requests of an agent for as long as its turn is running. A request is matched
 * to the turn by thread, run with a context bound to that turn, and the answer goes back over the
 * bridge. The turn object carries the shared state: tools in flight, open API calls and a pending
 * undo, which together decide when a stop is carried out and when an ended turn may be finished.
 */
import type { AssistantHostBridge, ToolRequest } from "#interface/host/assistant-bridge.ts";

import { requestApproval } from "../runtime/approvals.ts";
import { assistantRuntime } from "../runtime/assistant-runtime.ts";
import { assistantStore } from "../runtime/assistant-store.ts";
import { classifyDestructiveStep } from "../runtime/destructive-steps.ts";
import { requestPick } from "../runtime/picks/picks.ts";
import type { AssistantTurn } from "../runtime/turns/assistant-turn.ts";
import { finishTurn } from "../runtime/turns/finish-turn.ts";
import { interrupt } from "../runtime/turns/stop-turn.ts";
import { attachTurnImage } from "../runtime/turns/turn-images.ts";
import { progressOf } from "../runtime/turns/turn-progress.ts";

import { assistantTools } from "./assistant-tools.ts";
import { runAssistantTool, type ToolContext } from "./run-tool.ts";

/**
 * Refusals are ordinary tool results marked as errors, so the agent can read the reason and act on
 * it.
 */
const refusal = (code: string, message: string): object => ({
  content: [{ type: "text", text: JSON.stringify({ code, message }) }],
  isError: true,
});

const NO_TURN = refusal("busy", "No assistant turn of this session is running in the app.");
const STOPPED = refusal(
  "stopped",
  "The user stopped this turn. Do not call more tools; end with a one-line summary of what was done.",
);

/** Serves the tools of the running turn's agent. */
export async function answerToolRequest(
  bridge: Pick<AssistantHostBridge, "respondTool">,
  requestId: string,
  request: ToolRequest,
): Promise<void> {
  const answer = await answerTo(request);
  try {
    await bridge.respondTool(requestId, answer);
  } catch {
    // The agent is gone, or has given up on the call.
  }
  // Read again after the wait, since the user may have pressed stop meanwhile. The interrupt comes
  // after the answer was sent and once no tool is in flight; with two parallel tools, the one that
  // finishes last triggers it.
  const { turn, stopRequested } = assistantRuntime;
  if (stopRequested && turn?.toolsInFlight === 0 && turn.threadId === request.threadId) void interrupt();
}

async function answerTo({ threadId, name, arguments: given }: ToolRequest): Promise<object> {
  // The list is served before the turn is looked at, so it needs no running turn.
  if (name === "tools/list") return { tools: assistantTools };
  const { turn, stopRequested } = assistantRuntime;
  if (!turn || turn.threadId !== threadId || turn.endedAs) return NO_TURN;
  if (stopRequested) return STOPPED;
  turn.toolsInFlight += 1;
  try {
    // The await matters: without it the finally block would lower the count while the tool is
    // still running.
    return await runAssistantTool(turnContext(turn), name, given);
  } finally {
    turn.toolsInFlight -= 1;
  }
}

function turnContext(turn: AssistantTurn): ToolContext {
  const { threadId } = turn;
  return {
    session: { handle: (method, params) => callDuring(turn, method, params) },
    inOrder(method, call) {
      if (method !== "history.undo") return call();
      // Whose step it would take back is only known once those before it have come to an end.
      turn.undoing = afterCalls(turn, call);
      return turn.undoing;
    },
    classify(method, params) {
      const document = assistantRuntime.store?.getState();
      return document ? classifyDestructiveStep(turn, method, params, document) : null;
    },
    async approve(request) {
      const isApproved = await requestApproval(request, threadId);
      // An approval for a relief is remembered on the turn; a refusal leaves the set as it was.
      if (isApproved && request.reliefId !== undefined) turn.changeableReliefs.add(request.reliefId);
      return isApproved;
    },
    pick: (request) => requestPick(request, threadId),
    onMethod(method, params, result) {
      const progress = progressOf(method, params, result, assistantRuntime.store?.getState().features ?? []);
      if (progress) assistantStore.setState({ progress: { ...progress, at: Date.now() } });
    },
    onImage: (image) => attachTurnImage(image, threadId),
  };
}

async function afterCalls(turn: AssistantTurn, call: () => Promise<unknown>): Promise<unknown> {
  // allSettled never rejects, so a failed call before the undo delays it but doesn't cancel it.
  await Promise.allSettled([turn.undoing, ...turn.calls]);
  return call();
}

/** Whatever changes the document while such a call runs is the turn's own doing. */
async function callDuring(turn: AssistantTurn, method: string, params: object): Promise<unknown> {
  const { session, turn: running } = assistantRuntime;
  // Comparing the turn itself keeps a late call of an old turn from acting under a newer one.
  if (!session || running !== turn || turn.endedAs) throw new Error("The turn has ended.");
  const call = session.handle(method, params);
  turn.calls.add(call);
  turn.running += 1;
  try {
    return await call;
  } finally {
    turn.calls.delete(call);
    // The count falls one microtask after the call has left the set. If the turn has ended
    // meanwhile, the last open call finishes it here, provided it is still the current turn.
    queueMicrotask(() => {
      turn.running -= 1;
      if (turn.endedAs && turn.calls.size === 0 && assistantRuntime.turn === turn) finishTurn(turn.endedAs);
    });
  }
}
