import type { BodyTransformContext, BodyTransformSource } from "../body-transforms/body-transforms.ts";

import { buildAssemblyScene, poseBodyTransforms, type AssemblyScene } from "./assembly-scene.ts";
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

/** The one place that knows where a pose puts the bodies. */
export const poseTransformSource: BodyTransformSource = {
  kind: "pose",
  module: "assembly",
  provide(request, context) {
    if (request.kind !== "pose") return { problem: "Not a pose source" };
    const scene = sceneOfContext(context);
    const problem = scene.problems.find(stopsMotion);
    if (problem) return { problem: problem.message };
    return { transforms: poseBodyTransforms(scene, request.values) };
  },
};
