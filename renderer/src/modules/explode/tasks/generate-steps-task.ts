/*
 * Generates the steps of an exploded view from the model at rest and shows the result. The view is
 * settled first, then a background task waits for the rebuilt model, probes how far parts can
 * travel and writes the steps. The model is compared with the one the task began with at each
 * progress report and once more before writing. Selecting the view and fitting the camera come
 * last.
 */
import { phaseCount } from "#foundation/model/explode/explode-view.ts";
import { explodeSceneFor } from "#foundation/model/explode/scene/explode-scene.ts";
import { currentTransformContext } from "#store/assembly/current-scene.ts";
import { sendCameraCommand } from "#store/camera-channel.ts";

import { addExplodeView, explodeViewById, replaceExplodeView } from "../edits/commit-views.ts";
import { ensureShownExplodeView, runExplodeEdit } from "../edits/view-actions.ts";
import { withExplodeViewChanges } from "../edits/view-edits.ts";
import { explodeSweptBounds } from "../evaluation/exploded-bounds.ts";
import { explodeUiStore } from "../explode-ui-store.ts";
import { travelUntilBlocked } from "../generate/exit-probe.ts";
import { generateExplodeSteps } from "../generate/generate-steps.ts";
import { storedSteps } from "../generate/stored-steps.ts";
import { selectExplodeView } from "../playback/playback-store.ts";

import { runExplodeTask } from "./run-explode-task.ts";
import { taskModel } from "./task-model.ts";

/** Replaces the steps of the shown view, as one step of undo. */
export function runGenerateStepsTask(): void {
  // The task runner refuses a second task as well, but only after the edit around it has begun and
  // a view has been ensured.
  if (explodeUiStore.getState().task) return;
  runExplodeEdit(() => {
    const target = ensureShownExplodeView();
    void runExplodeTask({ kind: "generate", label: "Generating steps…" }, async ({ signal, onProgress }) => {
      const { scene, measure, requireUnchanged } = await taskModel();
      const generated = await generateExplodeSteps(scene, travelUntilBlocked(measure, { signal }), {
        onProgress(progress) {
          requireUnchanged();
          onProgress(progress);
        },
      });
      // The last checks before writing. No `await` follows until the view is stored and selected,
      // so nothing can change in between.
      signal.throwIfAborted();
      requireUnchanged();
      const { steps, notes } = storedSteps(generated.steps, scene, "make it a component to explode it in a step");
      // Takes the view as it is now, so that edits made to it during the task survive. If it has
      // been removed meanwhile, `target` is added with the new steps.
      const former = explodeViewById(target.id);
      const view = withExplodeViewChanges(former ?? target, { steps });
      if (former) replaceExplodeView(view);
      else addExplodeView(view);
      explodeUiStore.setState({ notes: { texts: [...generated.notes, ...notes], view } });
      selectExplodeView(view.id, phaseCount(view));
      // The player comes up now, and is to cover none of the parts.
      await new Promise((resolve) => void setTimeout(resolve));
      const bounds = explodeSweptBounds(explodeSceneFor(currentTransformContext()), view, { samples: 2 });
      if (bounds) sendCameraCommand({ kind: "fitBounds", bounds });
    });
  });
}
