import type { DocumentStore } from "#store/document/document-store.ts";
import { isOtherDocument } from "#store/document/is-other-document.ts";
import { acquireLease, leaseBusyMessage } from "#store/edit-lease.ts";

import { assistantRuntime } from "../assistant-runtime.ts";
import type { ModelChoice } from "../assistant-state.ts";

import { turnSteps, type AssistantTurn } from "./assistant-turn.ts";

interface TurnPlan extends Pick<AssistantTurn, "conversationId" | "threadId" | "whenCompleted"> {
  readonly store: DocumentStore;
  readonly choice: ModelChoice;
  /** Called when the user takes the model back. */
  readonly onStop: () => void;
}

/** From now on the model is the agent's, and what becomes of it is the turn's. */
export function beginTurn({ store, onStop, ...plan }: TurnPlan): AssistantTurn {
  const lease = acquireLease({ holder: "assistant", label: "Assistant", onStop });
  if (!lease) throw new Error(leaseBusyMessage());
  const document = store.getState();
  const { features, parameters, checks, assemblyDocument, referenceMeshes, evaluation } = document;
  const turn: AssistantTurn = {
    ...plan,
    id: crypto.randomUUID(),
    lease,
    mark: document.markHistory(),
    start: { features, parameters, checks, assemblyDocument },
    startEvaluation: evaluation,
    startMeshes: referenceMeshes,
    changeableReliefs: new Set(),
    unsubscribeStore: store.subscribe((state, former) => {
      if (!isOtherDocument(state, former)) return;
      if (turn.running === 0) turn.foreignChanges += 1;
      if (turnSteps(turn, state) < 0) turn.undidEarlier = true;
    }),
    calls: new Set(),
    undoing: Promise.resolve(),
    running: 0,
    toolsInFlight: 0,
    foreignChanges: 0,
    undidEarlier: false,
    endedAs: null,
  };
  assistantRuntime.turn = turn;
  if (document.evaluationPending) void followEvaluation(turn, store);
  return turn;
}

/** The user may have sent the message right after an edit of their own, whose bodies were still on their way. */
async function followEvaluation(turn: AssistantTurn, store: DocumentStore): Promise<void> {
  await store.getState().whenSettled();
  const { features, evaluation } = store.getState();
  if (features === turn.start.features) turn.startEvaluation = evaluation;
}
