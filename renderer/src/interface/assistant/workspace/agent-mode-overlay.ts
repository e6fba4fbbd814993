/*
 * Brings the assistant's highlights into the viewport and asks for new pictures when they change.
 * `subscribe` watches the store for each listener, and new progress starts a timer that all
 * listeners share, which asks for redraws until the highlight has faded. `batches` reads the store
 * anew at each call and leaves the drawing to `agentModeBatches`.
 */
import { rememberLast } from "#foundation/basics/values/remember-last.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import type { OverlayScene, ViewportOverlay } from "#view/extensions/viewport-overlays.ts";

import type { AssistantState } from "../runtime/assistant-state.ts";
import { assistantStore } from "../runtime/assistant-store.ts";

import { agentModeBatches, PROGRESS_FADE_MS } from "./agent-mode-batches.ts";

const REDRAW_MS = 60;
/** One more picture, without the highlight. */
const LAST_REDRAW_MS = PROGRESS_FADE_MS + 100;

const listeners = new Set<() => void>();
/**
 * Undefined while no timer runs.
 */
let ticker: ReturnType<typeof setInterval> | undefined;

/** Redraws while the highlight of the last change fades. */
function animate(): void {
  // `??=` starts a timer only if none is running. Progress that arrives during a fade prolongs the
  // running one, since each tick reads the store again.
  ticker ??= setInterval(() => {
    const { progress } = assistantStore.getState();
    // Called before the check, so the tick that ends the timer still redraws, by then without the
    // highlight if the time has run out.
    for (const listener of listeners) listener();
    if (progress && listeners.size > 0 && Date.now() - progress.at <= LAST_REDRAW_MS) return;
    clearInterval(ticker);
    ticker = undefined;
  }, REDRAW_MS);
}

/** Asked for every frame, also while the camera turns and nothing else changes. */
const batchesOf = rememberLast(
  (
    hiddenBodyIds: OverlayScene["hiddenBodyIds"],
    isolatedBodyIds: OverlayScene["isolatedBodyIds"],
    review: AssistantState["review"],
    busy: boolean,
    progress: AssistantState["progress"],
    pick: AssistantState["pick"],
    now: number,
    ...bodies: readonly ResultBody[]
  ) => agentModeBatches({ bodies, hiddenBodyIds, isolatedBodyIds }, { review, busy, progress, pick }, now),
);

export const agentModeOverlay: ViewportOverlay = {
  id: "assistant.agentMode",
  order: 900,
  userViewOnly: true,
  batches({ bodies, hiddenBodyIds, isolatedBodyIds }) {
    const { review, busy, progress, pick } = assistantStore.getState();
    // Once it has faded, time changes nothing.
    const now = Math.min(Date.now(), (progress?.at ?? 0) + PROGRESS_FADE_MS);
    // With progress at 1000, `now` grows to 2600 and stays there. Without progress it is 1600 at
    // each call, so only the state and the scene can make the arguments differ.
    return batchesOf(hiddenBodyIds, isolatedBodyIds, review, busy, progress, pick, now, ...bodies);
  },
  subscribe(onChange) {
    listeners.add(onChange);
    const stop = assistantStore.subscribe((state, former) => {
      const isNewProgress = state.progress !== former.progress;
      const changes = isNewProgress || state.review !== former.review || state.pick !== former.pick;
      if (changes || state.busy !== former.busy) onChange();
      if (isNewProgress && state.progress) animate();
    });
    // The timer isn't stopped here: once the last listener has gone, its next tick finds the set
    // empty and ends it.
    return () => {
      listeners.delete(onChange);
      stop();
    };
  },
};
