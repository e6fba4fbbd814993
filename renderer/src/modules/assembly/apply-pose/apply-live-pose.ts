import { currentAssemblyScene } from "#store/assembly/current-scene.ts";
import { getPose, resetPose } from "#store/assembly/live-pose.ts";
import { documentStore } from "#store/document/document-store.ts";

import { withPoseAsRest } from "./pose-as-rest.ts";
import { poseToTransformSteps } from "./pose-steps.ts";

/** Makes the pose that is shown the new rest, in one step of undo. Fails with an `AssemblyEditError`. */
export function applyLivePose(): void {
  const state = documentStore.getState();
  const { features, evaluation } = state;
  const scene = currentAssemblyScene(state);
  const { values } = getPose();
  const assemblyDocument = withPoseAsRest(state.assemblyDocument, scene, values);
  const newId = (kind: string) => state.allocateFeatureId(kind);
  const steps = poseToTransformSteps(scene, values, newId, features, evaluation.bodies);
  if (steps.length === 0) return;
  // The steps belong to the model that is shown, which may be rolled back.
  if (state.commitDocumentChange([...features, ...steps], { assemblyDocument, keepRollback: true })) resetPose();
}
