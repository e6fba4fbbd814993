/*
 * Decides whether the selected step has a handle to drag at the moment, and where its arrow lies.
 * The geometry comes from evaluating the stored view in the middle of that step, on top of the
 * live pose. The distance is settled apart from it, so that a running drag changes the length of
 * the arrow and not its origin or direction.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { rememberLast } from "#foundation/basics/values/remember-last.ts";
import type { BodyTransformContext, BodyTransforms } from "#foundation/model/body-transforms/body-transforms.ts";
import { stepOffset, type ExplodeView } from "#foundation/model/explode/explode-view.ts";
import { explodeSceneFor } from "#foundation/model/explode/scene/explode-scene.ts";
import { currentTransformContext } from "#store/assembly/current-scene.ts";
import { documentStore } from "#store/document/document-store.ts";
import { editLeaseStore } from "#store/edit-lease.ts";
import { toolOrMeasureActive } from "#view/extensions/tool-or-measure-active.ts";

import { evaluateExplodeView } from "../evaluation/evaluate-view.ts";
import { livePoseTransforms } from "../evaluation/pose-transforms.ts";
import { isExplodePanelOpen } from "../explode-panel-slice.ts";
import { currentExplodeView, explodePlaybackStore } from "../playback/playback-store.ts";

/** The arrow by which a step's distance is dragged. */
export interface StepHandle {
  readonly index: number;
  readonly from: Vec3;
  /** Of length 1. */
  readonly direction: Vec3;
  readonly distance: number;
}

/** From the middle of the parts before the step. */
const arrowOf = rememberLast(
  (view: ExplodeView, index: number, context: BodyTransformContext, pose: BodyTransforms | null) => {
    const step = view.steps[index];
    if (!step) return null;
    // A step without a distance has a direction all the same.
    const steps = view.steps.with(index, { ...step, distance: Math.max(1, step.distance) });
    // Halfway through the step, so that the evaluation reports it as the active one. With an
    // offset of 1, the step at index 2 is asked about at 3.5.
    const position = stepOffset(view) + index + 0.5;
    return evaluateExplodeView(explodeSceneFor(context, pose), { ...view, steps }, position).active;
  },
);

export function explodeStepHandleGeometry(): StepHandle | null {
  const state = documentStore.getState();
  const { selectedStep: index, preview } = explodePlaybackStore.getState();
  // This is the stored view, without the previewed distance. The arguments of `arrowOf` therefore
  // stay as they are while the handle is dragged.
  const view = currentExplodeView();
  const step = index === null ? undefined : view?.steps[index];
  // An active tool, a measurement or an edit lease takes the handle away.
  const isFree = !state.activeTool && !toolOrMeasureActive(state) && !editLeaseStore.getState().lease;
  if (!view || !step || index === null || !isFree || !isExplodePanelOpen(state)) return null;
  const context = currentTransformContext(state);
  const arrow = arrowOf(view, index, context, livePoseTransforms(context));
  if (!arrow) return null;
  // A preview counts only for the step that it names. A stored distance of 0 stays 0 here,
  // although the arrow was worked out with at least 1.
  const distance = preview?.index === index ? preview.distance : step.distance;
  return { index, from: arrow.from, direction: arrow.direction, distance };
}
