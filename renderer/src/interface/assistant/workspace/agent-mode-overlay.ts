import type { ViewportOverlay } from "#view/extensions/viewport-overlays.ts";

import { assistantStore } from "../runtime/assistant-store.ts";

import { agentModeBatches, PROGRESS_FADE_MS } from "./agent-mode-batches.ts";

const REDRAW_MS = 60;
/** One more picture, without the highlight. */
const LAST_REDRAW_MS = PROGRESS_FADE_MS + 100;

const listeners = new Set<() => void>();
let ticker: ReturnType<typeof setInterval> | undefined;

/** Redraws while the highlight of the last change fades. */
function animate(): void {
  ticker ??= setInterval(() => {
    const { progress } = assistantStore.getState();
    for (const listener of listeners) listener();
    if (progress && listeners.size > 0 && Date.now() - progress.at <= LAST_REDRAW_MS) return;
    clearInterval(ticker);
    ticker = undefined;
  }, REDRAW_MS);
}

export const agentModeOverlay: ViewportOverlay = {
  id: "assistant.agentMode",
  order: 900,
  userViewOnly: true,
  batches: (scene) => agentModeBatches(scene, assistantStore.getState(), Date.now()),
  subscribe(onChange) {
    listeners.add(onChange);
    const stop = assistantStore.subscribe((state, former) => {
      const isNewProgress = state.progress !== former.progress;
      const changes = isNewProgress || state.review !== former.review || state.pick !== former.pick;
      if (changes || state.busy !== former.busy) onChange();
      if (isNewProgress && state.progress) animate();
    });
    return () => {
      listeners.delete(onChange);
      stop();
    };
  },
};
