/*
 * Works out what is taken apart at the moment, either by a chosen exploded view at the playback
 * position or, without a view, by an automatic layout spread by an amount. Control starts in
 * `explodeDisplayState`, which reads the playback store, lays a dragged distance over the view and
 * passes the rest to a remembered computation. Both routes build on the scene of the current
 * context and the live pose.
 */
import { rememberLast } from "#foundation/basics/values/remember-last.ts";
import { columnMatrixOf, placementMatrix } from "#foundation/geometry/placement.ts";
import type { BodyTransformContext, BodyTransforms } from "#foundation/model/body-transforms/body-transforms.ts";
import type { ExplodeView } from "#foundation/model/explode/explode-view.ts";
import { explodeLayoutOf, layoutOffsets } from "#foundation/model/explode/layout/explode-layout.ts";
import { explodeSceneFor } from "#foundation/model/explode/scene/explode-scene.ts";
import { currentTransformContext } from "#store/assembly/current-scene.ts";

import { evaluateExplodeView, type ExplodeEvaluation } from "../evaluation/evaluate-view.ts";
import { livePoseTransforms } from "../evaluation/pose-transforms.ts";

import { currentExplodeView, explodePlaybackStore, type ExplodePlayback } from "./playback-store.ts";

/** What the 3D view shows of the exploded views and of the spread. */
export interface ExplodeDisplay {
  readonly view: ExplodeView | null;
  readonly evaluation: ExplodeEvaluation | null;
  /** On top of the pose; null when nothing is taken apart. */
  readonly transforms: BodyTransforms | null;
}

/**
 * One shared record, so that repeated reads of an assembled model compare as equal.
 */
const ASSEMBLED: ExplodeDisplay = { view: null, evaluation: null, transforms: null };

/** With the distance that the dragged handle gives a step. */
const previewed = rememberLast((view: ExplodeView | null, preview: ExplodePlayback["preview"]): ExplodeView | null => {
  // Without a preview, or with an index that has no step, the view itself is returned instead of a
  // copy. The check also protects `with`, which throws for an index out of range.
  const step = preview && view?.steps[preview.index];
  if (!view || !step) return view;
  return { ...view, steps: view.steps.with(preview.index, { ...step, distance: preview.distance }) };
});

const displayOf = rememberLast(
  (
    view: ExplodeView | null,
    position: number,
    amount: number,
    context: BodyTransformContext,
    pose: BodyTransforms | null,
  ): ExplodeDisplay => {
    const scene = explodeSceneFor(context, pose);
    if (view) {
      const evaluation = evaluateExplodeView(scene, view, position);
      return { view, evaluation, transforms: evaluation.transforms };
    }
    const offsets = layoutOffsets(explodeLayoutOf(scene), amount);
    const transforms = scene.units.flatMap(({ key, ownBodyIds }) => {
      // A unit without an offset adds no entries. A unit with two own bodies and the offset [0, 0,
      // 10] adds two, which share one matrix.
      const vector = offsets.get(key);
      if (!vector) return [];
      const matrix = columnMatrixOf(placementMatrix({ kind: "translate", vector }));
      return ownBodyIds.map((id) => [id, matrix] as const);
    });
    return { view, evaluation: null, transforms: new Map(transforms) };
  },
);

/** The very same record until what is shown changes. */
export function explodeDisplayState(): ExplodeDisplay {
  const { preview, position, autoAmount } = explodePlaybackStore.getState();
  const view = previewed(currentExplodeView(), preview);
  // Leaves before the context and the pose are asked for. A view wins over the spread:
  // `autoAmount` counts only while there is no view.
  if (!view && autoAmount === 0) return ASSEMBLED;
  const context = currentTransformContext();
  return displayOf(view, position, autoAmount, context, livePoseTransforms(context));
}
