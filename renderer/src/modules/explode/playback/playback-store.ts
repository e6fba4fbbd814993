import { clamp } from "#foundation/basics/math/clamp.ts";
import { phaseCount, type ExplodeView } from "#foundation/model/explode/explode-view.ts";
import { documentStore } from "#store/document/document-store.ts";
import { createFrameLoop } from "#store/frame-loop.ts";
import { createStore } from "#store/observable.ts";

import { explodeViewById } from "../edits/commit-views.ts";
import { explodePanelSlice } from "../explode-panel-slice.ts";

export interface ExplodePlayback {
  /** Of the exploded view that is shown. */
  readonly viewId: string | null;
  /** From 0 to the number of its phases. */
  readonly position: number;
  readonly playing: boolean;
  readonly secondsPerStep: number;
  /** How far all parts are spread while no view is shown, from 0 to 1. */
  readonly autoAmount: number;
  readonly selectedStep: number | null;
  /** The distance that a step has while its handle is dragged. */
  readonly preview: { readonly index: number; readonly distance: number } | null;
}

const NO_VIEW = { viewId: null, playing: false, selectedStep: null, preview: null } as const;
const INITIAL: ExplodePlayback = { ...NO_VIEW, position: 0, secondsPerStep: 1, autoAmount: 0 };
const SHORTEST_STEP = 0.05;

/** What the 3D view shows of the exploded views. It is neither saved nor undone. */
export const explodePlaybackStore = createStore<ExplodePlayback>(() => INITIAL);
const { getState: get, setState: set } = explodePlaybackStore;

const frames = createFrameLoop(advance);

export const currentExplodeView = (): ExplodeView | null => explodeViewById(get().viewId);

const phasesShown = (): number => {
  const view = currentExplodeView();
  return view ? phaseCount(view) : 0;
};

/** Fully exploded, unless it is shown already or a position is given. */
export function selectExplodeView(id: string | null, position?: number): void {
  const view = explodeViewById(id);
  if (!view) return hideExplodeView();
  const phases = phaseCount(view);
  const isShown = get().viewId === view.id;
  set({
    viewId: view.id,
    position: clamp(position ?? (isShown ? get().position : phases), 0, phases),
    autoAmount: 0,
    ...(!isShown && { selectedStep: null, preview: null }),
  });
}

export function hideExplodeView(): void {
  frames.stop();
  set({ ...NO_VIEW, position: 0 });
}

export const setExplodePosition = (position: number): void => set({ position: clamp(position || 0, 0, phasesShown()) });

export function pauseExplodeAt(position: number): void {
  setExplodePlaying(false);
  setExplodePosition(position);
}

/** Spreads all parts at once, in place of a view. */
export function setAutoExplode(amount: number): void {
  frames.stop();
  set({ ...NO_VIEW, autoAmount: clamp(amount || 0, 0, 1) });
}

/** From the start when the view is at its end. */
export function setExplodePlaying(on: boolean): void {
  const playing = on && currentExplodeView() !== null;
  if (playing === get().playing) return;
  const isAtEnd = get().position >= phasesShown() - 1e-6;
  set({ playing, ...(playing && isAtEnd && { position: 0 }) });
  if (playing) frames.start();
  else frames.stop();
}

function advance(seconds: number): void {
  const { position, secondsPerStep } = get();
  const phases = phasesShown();
  const next = position + seconds / Math.max(SHORTEST_STEP, secondsPerStep);
  if (next >= phases) setExplodePlaying(false);
  set({ position: Math.min(next, phases) });
}

export function keepPlaybackWithDocument(): void {
  documentStore.subscribe((state, former) => {
    if (state.documentGeneration !== former.documentGeneration) {
      frames.stop();
      return set(INITIAL);
    }
    const isPanelClosed =
      explodePanelSlice.of(former).explodePanelOpen && !explodePanelSlice.of(state).explodePanelOpen;
    if (get().viewId === null) return;
    if (isPanelClosed || !currentExplodeView()) return hideExplodeView();
    // An edit may have taken steps away.
    if (state.assemblyDocument !== former.assemblyDocument && get().position > phasesShown()) {
      setExplodePosition(get().position);
    }
  });
}
