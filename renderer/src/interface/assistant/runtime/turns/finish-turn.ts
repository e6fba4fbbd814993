/*
 * Closes a turn: it settles what the turn did to the model, gives the model back and resets the
 * chat. finishTurn drives this and leaves early while calls are still under way. concludeChanges
 * compares the document with the turn's start, tries to merge the turn's undo steps into one,
 * posts a note and returns the review that finishTurn puts into the store. The merge has to come
 * before the lease is released.
 */
import { isOtherDocument } from "#store/document/is-other-document.ts";
import { releaseLease } from "#store/edit-lease.ts";

import { assistantSessionActions } from "../../conversations/session-store.ts";
import { providerProductName } from "../../providers/provider-names.ts";
import { cancelQuestions } from "../approvals.ts";
import { assistantRuntime } from "../assistant-runtime.ts";
import type { ModelChoice, TurnReview } from "../assistant-state.ts";
import { assistantStore } from "../assistant-store.ts";
import { postNote } from "../local-events.ts";
import { hasMeshChanges } from "../mesh-changes.ts";

import { turnSteps, type AssistantTurn, type TerminalTurnState } from "./assistant-turn.ts";
import { flushTranscript } from "./flush-transcript.ts";
import { computeTurnReview, reviewHasChanges } from "./turn-review.ts";
import { turnSummary } from "./turn-summary.ts";

interface Outcome {
  readonly review: TurnReview | null;
  readonly reviewUndoable: boolean;
}

const NO_REVIEW: Outcome = { review: null, reviewUndoable: false };

/** Ends the running turn, or has its last call end it. */
export function finishTurn(state: TerminalTurnState): void {
  const { turn, session } = assistantRuntime;
  cancelQuestions();
  // The turn, its lease and its subscription stay in place here, and busy stays true, until
  // finishTurn runs again with no calls left.
  if (turn && turn.calls.size > 0) {
    // What they still change belongs to the turn.
    turn.endedAs = state;
    return;
  }
  assistantRuntime.turn = null;
  // Read before the reset, because both the note and the decision to go on with the queue depend
  // on it.
  const wasStopped = assistantRuntime.stopRequested;
  assistantRuntime.stopRequested = false;
  let outcome = NO_REVIEW;
  // There is no turn when sending failed or was stopped before one began; the chat still has to
  // leave its busy state.
  if (turn) {
    // It would swallow the writes of later turns.
    session?.handle("transaction.cancel", {}).catch(() => {});
    // Comes before concludeChanges, so that a document change made by the merge is not counted as
    // somebody else's edit.
    turn.unsubscribeStore();
    outcome = concludeChanges(turn, state, wasStopped);
    releaseLease(turn.lease.id);
    assistantSessionActions.update(turn.conversationId, (conversation) => ({
      ...conversation,
      state: state === "completed" ? "idle" : "interrupted",
      updatedAt: new Date().toISOString(),
    }));
  }
  flushTranscript();
  assistantStore.setState({ busy: false, stopping: false, turnStartedAt: null, reviewScrub: null, ...outcome });
  // The callback sends the next queued message, which needs busy to be false and the turn cleared.
  // A failed or stopped turn leaves the queue waiting.
  if (turn && state === "completed" && !wasStopped) queueMicrotask(turn.whenCompleted);
}

/** Makes one step of undo of all that the turn did, and tells the user about it. */
function concludeChanges(turn: AssistantTurn, state: TerminalTurnState, wasStopped: boolean): Outcome {
  const { store } = assistantRuntime;
  if (!store) return NO_REVIEW;
  const document = store.getState();
  const label = turnLabel(turn.choice);
  const isSameProject = document.documentGeneration === turn.mark.generation;
  const changesMeshes = isSameProject && hasMeshChanges(turn.startMeshes, document.referenceMeshes);
  if (!isSameProject || !isOtherDocument(document, turn.start)) {
    const unchanged = state === "completed" && isSameProject ? "No changes to the model" : "The turn ended";
    const plain = wasStopped ? "Stopped" : unchanged;
    postNote(`${changesMeshes ? "Changed meshes, which Undo leaves as they are" : plain} · ${label}`, turn.threadId);
    return NO_REVIEW;
  }
  const steps = turnSteps(turn, document);
  const isOwn = turn.foreignChanges === 0 && !turn.undidEarlier;
  // With a mark at depth 5, depth 6 is one step already and needs no merge, while depth 8 means 3
  // steps to squash. After a foreign change or an undo past the start, squashHistory is not
  // called, so the user's own steps are not merged in.
  const isOneStep = isOwn && (steps === 1 || document.squashHistory(turn.mark));
  const summary = turnSummary(turn.start, document, steps) + undoNote(turn, isOneStep);
  const meshNote = changesMeshes ? "; Undo leaves the changed meshes as they are" : "";
  postNote(`${summary}${meshNote} · ${label}`, turn.threadId);
  const review = computeTurnReview({ features: turn.start.features, evaluation: turn.startEvaluation }, document);
  if (!reviewHasChanges(review)) return NO_REVIEW;
  return { review, reviewUndoable: isOneStep && document.history.canUndo };
}

function undoNote({ foreignChanges }: AssistantTurn, isOneStep: boolean): string {
  // Checked first, because foreign changes also make isOneStep false and would otherwise get the
  // general message.
  if (foreignChanges > 0) return "; you edited the model during the turn, so the changes stay separate undo steps";
  return isOneStep ? " · one undo step (Ctrl+Z)" : "; the changes could not be merged into one undo step";
}

function turnLabel({ model, effort }: ModelChoice): string {
  // The thread may have been dropped by now; the provider chosen in the store then stands in.
  const provider = assistantRuntime.thread?.adapter.identity.provider ?? assistantStore.getState().provider;
  const agent = provider ? providerProductName(provider) : "Agent";
  return [agent, model ?? "default model", ...(effort === null ? [] : [`effort ${effort}`])].join(" · ");
}
