/*
 * Answers where the bodies are for a planned frame or a position within an exploded view. The
 * costly preparation happens once, and the functions that come back are then called for each
 * picture. Exploded frames are evaluated from the prepared scene, while frames of a motion study
 * go to the registered provider of body transforms. Problems that either source reports become
 * plan errors.
 */
import {
  hasBodyTransformSource,
  provideBodyTransforms,
  type BodyTransformContext,
  type BodyTransforms,
  type PoseValues,
} from "#foundation/model/body-transforms/body-transforms.ts";
import type { ExplodeView } from "#foundation/model/explode/explode-view.ts";
import { explodeSceneFor } from "#foundation/model/explode/scene/explode-scene.ts";

import { evaluateExplodeView, type ExplodeEvaluation } from "../evaluation/evaluate-view.ts";
import { poseTransformsFor } from "../evaluation/pose-transforms.ts";

import type { PlannedFrame, VideoPlan } from "./plan-frames.ts";
import { VideoPlanError } from "./video-errors.ts";

/** Where the bodies are in a picture, and the ways that they have gone. */
export type MovedModel = Pick<ExplodeEvaluation, "transforms" | "trails">;

/** By how many phases of the view are done. */
export function explodedModel(
  view: ExplodeView,
  pose: PoseValues | undefined,
  context: BodyTransformContext,
): (position: number) => MovedModel {
  const posed = poseTransformsFor(pose, context);
  if ("problem" in posed) throw new VideoPlanError(posed.problem);
  // Built outside the returned function, since it depends on the pose but not on the position.
  const scene = explodeSceneFor(context, posed.base);
  return (position) => {
    const { transforms, trails } = evaluateExplodeView(scene, view, position, posed);
    // Trails are shown unless the view says false; a view that leaves the field out has them.
    return { transforms, trails: view.trails === false ? [] : trails };
  };
}

export function filmedModel(
  { view }: VideoPlan,
  pose: PoseValues | undefined,
  context: BodyTransformContext,
): (frame: PlannedFrame) => MovedModel {
  // Plans for a motion study have no view, and then no exploded scene is built.
  const exploded = view && explodedModel(view, pose, context);
  return (frame) => {
    if (frame.kind === "motion") return { transforms: studyTransforms(frame, context), trails: [] };
    // Without a view the map is empty, which leaves the bodies where they are.
    return exploded?.(frame.position) ?? { transforms: new Map(), trails: [] };
  };
}

function studyTransforms(
  request: Extract<PlannedFrame, { readonly kind: "motion" }>,
  context: BodyTransformContext,
): BodyTransforms {
  if (!hasBodyTransformSource("motion")) {
    throw new VideoPlanError('This build cannot move bodies for "motion" (no motion provider)', "unsupported");
  }
  const answer = provideBodyTransforms(request, context);
  if ("problem" in answer) throw new VideoPlanError(answer.problem);
  return answer.transforms;
}
