/*
 * Checks the paths of the shown view as a background task and files the result under the id of the
 * view, together with the view and the context that it holds for.
 */
import { explodeUiStore } from "../explode-ui-store.ts";
import { checkExplodePaths } from "../path-check/check-paths.ts";
import { currentExplodeView } from "../playback/playback-store.ts";

import { runExplodeTask } from "./run-explode-task.ts";
import { taskModel } from "./task-model.ts";

/** Of the shown view. */
export function runPathCheckTask(): void {
  if (!currentExplodeView()) return;
  void runExplodeTask({ kind: "check", label: "Checking paths…" }, async ({ signal, onProgress }) => {
    const { context, scene, measure } = await taskModel();
    // Read again, because another view may have been chosen, or none, during the wait for the
    // model.
    const view = currentExplodeView();
    if (!view) return;
    const result = await checkExplodePaths(scene, view, measure, { signal, onProgress });
    if (signal.aborted) return;
    explodeUiStore.setState(({ checks }) => ({ checks: { ...checks, [view.id]: { result, view, context } } }));
  });
}
