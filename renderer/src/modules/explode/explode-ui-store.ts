import { onOtherProject } from "#store/document/on-other-project.ts";
import { createStore } from "#store/observable.ts";

import { isExplodePanelOpen, setExplodePanelOpen } from "./explode-panel-slice.ts";
import type { GenerationNotes } from "./generate/generation-notes.ts";
import type { PathCheckRecord } from "./path-check/path-check-record.ts";
import { hideExplodeView } from "./playback/playback-store.ts";

/** The one task that may run in the background. */
export interface ExplodeTask {
  readonly kind: "generate" | "check" | "video" | "images";
  /** From 0 to 1. */
  readonly progress: number;
  readonly label: string;
  cancel(): void;
}

export interface ExplodeUi {
  /** The slider that spreads all parts. */
  readonly sliderOpen: boolean;
  /** The timeline, also without the panel. */
  readonly barOpen: boolean;
  readonly videoDialogOpen: boolean;
  readonly imagesDialogOpen: boolean;
  readonly task: ExplodeTask | null;
  /** The last path check of each view, by its id. */
  readonly checks: Readonly<Record<string, PathCheckRecord>>;
  /** Of the last generation of steps. */
  readonly notes: GenerationNotes | null;
}

const OF_A_DOCUMENT: Omit<ExplodeUi, "sliderOpen"> = {
  barOpen: false,
  videoDialogOpen: false,
  imagesDialogOpen: false,
  task: null,
  checks: {},
  notes: null,
};

export const explodeUiStore = createStore<ExplodeUi>(() => ({ ...OF_A_DOCUMENT, sliderOpen: false }));

export const setExplodeTask = (task: ExplodeTask | null): void => explodeUiStore.setState({ task });

/** Puts the model together again. */
export function closeExplodeBar(): void {
  explodeUiStore.setState({ barOpen: false });
  if (isExplodePanelOpen()) setExplodePanelOpen(false);
  else hideExplodeView();
}

/** Another document ends the task and closes what belonged to the one before. */
export const startExplodeUiReset = (): (() => void) =>
  onOtherProject(() => {
    explodeUiStore.getState().task?.cancel();
    explodeUiStore.setState(OF_A_DOCUMENT);
  });
