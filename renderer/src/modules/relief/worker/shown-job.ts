/*
 * Puts the running relief job into a store for the interface to draw, but not before it has lasted
 * a second. `showJob` keeps the latest state to itself until its timer fires, and then passes on
 * updates until `end` empties the store. There is one place for a job, so jobs have to run one
 * after another, as the client's queue makes them.
 */
import { createStore } from "#store/observable.ts";

import type { JobProgress } from "../job-progress.ts";
import type { ReliefEdit } from "../jobs/edit-relief.ts";

import type { ReliefJob } from "./messages.ts";

export interface ShownJob {
  readonly title: string;
  readonly detail: string;
  /** From 0 to 1; null while it isn't known. */
  readonly fraction: number | null;
  readonly cancelTip: string;
  readonly cancel: () => void;
}

/** The job that the user sees, and can cancel. */
export const shownJobStore = createStore<{ readonly job: ShownJob | null }>(() => ({ job: null }));

const SHOW_AFTER_MS = 1000;

/**
 * The record type demands a title for each edit operation, so a new one doesn't compile without
 * it.
 */
const EDIT_TITLES: Readonly<Record<ReliefEdit["op"], string>> = {
  clean: "Cleaning relief…",
  denoise: "Denoising relief…",
  limit: "Limiting relief…",
  shape: "Shaping relief…",
  revolve: "Shaping relief…",
  sweep: "Shaping relief…",
  gouge: "Gouging relief…",
  trim: "Trimming relief…",
};

function titleOf(job: ReliefJob): string {
  switch (job.type) {
    case "create":
      return "Creating relief…";
    case "edit":
      return EDIT_TITLES[job.edit.op];
    case "rebuild":
      return "Opening relief…";
    case "compare":
      return "Comparing relief…";
    case "boolean":
      return "Combining meshes…";
  }
}

/** Shows a job once it has taken a while, until it ends. */
export function showJob(
  job: ReliefJob,
  cancel: () => void,
): { readonly update: JobProgress; readonly end: () => void } {
  const cancelTip =
    job.type === "rebuild" ? "Leave the reliefs out until the project is opened again" : "Stop and change nothing";
  let shown: ShownJob = { title: titleOf(job), detail: "Starting", fraction: null, cancelTip, cancel };
  let isShown = false;
  // Reads `shown` when it fires, so progress from the first second is there at once.
  const timer = setTimeout(() => {
    isShown = true;
    shownJobStore.setState({ job: shown });
  }, SHOW_AFTER_MS);
  return {
    update(fraction, detail) {
      shown = { ...shown, fraction, detail };
      if (isShown) shownJobStore.setState({ job: shown });
    },
    // Must also be called when a job fails, or the timer would still show it. A job that ends
    // within the second leaves the store untouched.
    end() {
      clearTimeout(timer);
      if (isShown) shownJobStore.setState({ job: null });
    },
  };
}
