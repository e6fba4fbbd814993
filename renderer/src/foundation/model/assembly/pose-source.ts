import { columnMatrixOf } from "#foundation/geometry/placement.ts";

import type { BodyTransformContext, BodyTransformSource } from "../body-transforms/body-transforms.ts";

import { buildAssemblyScene, posePartTransforms, type AssemblyScene } from "./assembly-scene.ts";
import { stopsMotion } from "./kinematics/validate-joint-tree.ts";

const scenes = new WeakMap<BodyTransformContext, AssemblyScene>();

/** Built once for a context, however many poses are asked of it. */
export function sceneOfContext(context: BodyTransformContext): AssemblyScene {
  let scene = scenes.get(context);
  if (!scene) {
    scene = buildAssemblyScene(context.assemblyDocument.assembly, context.features, context, context.items);
    scenes.set(context, scene);
  }
  return scene;
}

/** The one place that knows where a pose puts the bodies. Those of one part share their matrix. */
export const poseTransformSource: BodyTransformSource = {
  kind: "pose",
  module: "assembly",
  provide(request, context) {
    if (request.kind !== "pose") return { problem: "Not a pose source" };
    const scene = sceneOfContext(context);
    const problem = scene.problems.find(stopsMotion);
    if (problem) return { problem: problem.message };
    const transforms = new Map<string, readonly number[]>();
    for (const [part, transform] of posePartTransforms(scene, request.values)) {
      const matrix = columnMatrixOf(transform);
      for (const bodyId of scene.membership.bodies.get(part) ?? []) transforms.set(bodyId, matrix);
    }
    return { transforms };
  },
};
