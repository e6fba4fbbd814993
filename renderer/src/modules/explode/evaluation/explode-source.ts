/*
 * Answers a request for an exploded view with body transforms. The view is looked up and its step
 * checked first, then the pose values become base transforms, and last the scene on that base is
 * evaluated at the position that step and progress give. Whatever fails on the way returns a
 * problem text in place of transforms.
 */
import { byIdOrName } from "#foundation/basics/values/by-id-or-name.ts";
import type { BodyTransformSource } from "#foundation/model/body-transforms/body-transforms.ts";
import { missingViewText, type ExplodeView } from "#foundation/model/explode/explode-view.ts";
import { explodeSceneFor } from "#foundation/model/explode/scene/explode-scene.ts";

import { evaluateExplodeView, explodePositionOf } from "./evaluate-view.ts";
import { poseTransformsFor } from "./pose-transforms.ts";

/** Undefined when the view has the step. */
export function missingStepText({ name, steps }: ExplodeView, step: number | undefined): string | undefined {
  // In a view of 3 steps, 0 to 2 pass while -1 and 3 give the text. A request without a step
  // passes too.
  if (step === undefined || (step >= 0 && step < steps.length)) return undefined;
  return `The view "${name}" has ${steps.length} steps (0 … ${steps.length - 1})`;
}

/** Whoever draws or exports an exploded view asks here. */
export const explodeTransformSource: BodyTransformSource = {
  kind: "explode",
  module: "explode",
  provide(request, context) {
    if (request.kind !== "explode") return { problem: "Not an explode source" };
    const { explodeViews } = context.assemblyDocument;
    const { viewId, step, progress, pose: values } = request;
    const view = byIdOrName(explodeViews, viewId);
    const problem = view ? missingStepText(view, step) : missingViewText(explodeViews, viewId);
    if (!view || problem !== undefined) return { problem: problem ?? "" };
    const pose = poseTransformsFor(values, context);
    if ("problem" in pose) return pose;
    const { base } = pose;
    const position = explodePositionOf(view, step, progress);
    // Scene and evaluation get the same base, so both start from the same posed places.
    return { transforms: evaluateExplodeView(explodeSceneFor(context, base), view, position, { base }).transforms };
  },
};
