/*
 * Runs a question in which the agent waits for the user to point at something. requestPick shows
 * it through the assistant store and keeps its `finish` in assistantRuntime; the promise stays
 * open until respondPick, the timeout or another holder of `finish` calls it. The two states
 * belong together: the store has what the view shows, the runtime has the way to end it, and
 * `finish` clears both.
 */
import { ApiError } from "#interface/agent-api/errors/api-error.ts";

import { assistantRuntime } from "../assistant-runtime.ts";
import type { PickAnswer } from "../assistant-state.ts";
import { assistantStore } from "../assistant-store.ts";
import { postNote } from "../local-events.ts";
import { USER_ANSWER_TIMEOUT_MS } from "../user-answer-timeout.ts";

import { pickAnswerItem, resolvePickCandidates, selectionOfKinds } from "./pick-items.ts";
import { pickLetter, type PickRequest, type PickResult } from "./pick-request.ts";

/** Asks the user to point at something. Only one question waits at a time. */
export async function requestPick(request: PickRequest, threadId: string): Promise<PickResult> {
  const { store, pick } = assistantRuntime;
  if (pick) {
    throw new ApiError("busy", "Another pick is still waiting for the user", {
      hint: "Ask for one pick at a time (max > 1 picks several items at once).",
    });
  }
  const { candidateRefs, ...question } = request;
  // Before the note and the state, so that a candidate that can't be resolved rejects the call and
  // leaves no question on the screen.
  const candidates = candidateRefs && store ? resolvePickCandidates(candidateRefs, store.getState()) : undefined;
  const id = `pick-${crypto.randomUUID()}`;
  const { prompt } = question;
  const letters = candidates?.map((_, index) => pickLetter(index)).join(", ");
  postNote(
    candidates
      ? `Which one? ${prompt} (${candidates.length} candidates, labelled ${letters} in the view)`
      : `Waiting for you to pick: ${prompt}`,
    threadId,
  );
  assistantStore.setState({ pick: { id, ...question, ...(candidates && { candidates }) }, open: true, settings: null });

  return new Promise((resolve) => {
    const finish = (result: PickResult): void => {
      // Makes `finish` work once. After the first result the runtime no longer holds this id, so a
      // late second call neither posts a note nor clears a newer question.
      if (assistantRuntime.pick?.id !== id) return;
      clearTimeout(timer);
      assistantRuntime.pick = null;
      assistantStore.setState({ pick: null });
      postNote(resultNote(result), threadId);
      resolve(result);
    };
    const timer = setTimeout(() => finish({ picked: false, reason: "expired" }), USER_ANSWER_TIMEOUT_MS);
    // No await stands between the test for a waiting pick and this line, so two calls can't both
    // get past that test by taking turns.
    assistantRuntime.pick = { id, finish };
  });
}

/**
 * The 5 minutes are written out here and don't follow USER_ANSWER_TIMEOUT_MS by themselves.
 */
const REASON_NOTES = {
  skipped: "You skipped the pick.",
  expired: "No pick within 5 minutes; the assistant continues without it.",
  interrupted: "The pick was cancelled.",
} as const;

function resultNote(result: PickResult): string {
  if (!result.picked) return REASON_NOTES[result.reason];
  const choice = result.choice === undefined ? "" : `${result.choice}: `;
  return `You picked ${choice}${result.items.map(({ name }) => name).join(", ")}.`;
}

/** Answers whether the waiting question took it. */
export function respondPick(pickId: string, answer: PickAnswer): boolean {
  const { pick, store } = assistantRuntime;
  const waiting = assistantStore.getState().pick;
  // The id guards against an answer to a question that has ended while another took its place.
  if (!pick || !waiting || !store || pick.id !== pickId) return false;
  if (answer === "skip") {
    pick.finish({ picked: false, reason: "skipped" });
    return true;
  }
  if (answer !== "use") {
    const candidate = waiting.candidates?.[answer.candidate];
    // False leaves the question open, so the user can still answer it. Index 1 of the candidates
    // is reported as "B", the same letter as in the note.
    if (!candidate) return false;
    pick.finish({ picked: true, choice: pickLetter(answer.candidate), items: [candidate.item] });
    return true;
  }
  const document = store.getState();
  const items = selectionOfKinds(document.selection, waiting.kinds).flatMap((selected) => {
    const item = pickAnswerItem(selected, document);
    return item ? [item] : [];
  });
  // Selected things of other kinds are left out, not refused. With 2 to 3 faces wanted, one face
  // and one body count as 1, and the question goes on waiting.
  if (items.length < waiting.min || items.length > waiting.max) return false;
  pick.finish({ picked: true, items });
  return true;
}
