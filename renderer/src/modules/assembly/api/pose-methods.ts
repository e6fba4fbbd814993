/*
 * Reads and sets the live pose, keeps named poses, and turns a pose into transform features.
 * Setting a pose changes the live values without a commit, while saving, renaming and deleting
 * edit the assembly. Applying one writes to the document: the movement becomes feature steps and
 * the pose becomes the new rest, after which the live values are reset.
 */
import { isFiniteNumber, isRecord, isString } from "#foundation/basics/values/value-tests.ts";
import { buildAssemblyScene } from "#foundation/model/assembly/assembly-scene.ts";
import { refuseEdit } from "#foundation/model/assembly/edit-error.ts";
import { removePose, renamePose, savePose } from "#foundation/model/assembly/edits/poses.ts";
import { findPose } from "#foundation/model/assembly/find-element.ts";
import { effectiveDofValues, setDofValue } from "#foundation/model/assembly/kinematics/dof-values.ts";
import { dofsById } from "#foundation/model/assembly/kinematics/dofs.ts";
import { validateStored } from "#interface/agent-api/features/validate-stored.ts";
import { requireDofs } from "#interface/agent-api/references/require-dofs.ts";
import type { ApiHandler, ApiHandlerContext, ApiParams } from "#interface/agent-api/session/handler-context.ts";
import { commitAssembly, currentAssembly } from "#store/assembly/commit-assembly.ts";
import { applyPoseValues, getPose, isPosed, resetPose } from "#store/assembly/live-pose.ts";
import { itemsStore } from "#store/items-store.ts";

import { withPoseAsRest } from "../apply-pose/pose-as-rest.ts";
import { poseToTransformSteps } from "../apply-pose/pose-steps.ts";

import { assemblyEdit } from "./assembly-edit.ts";
import { readNumbers } from "./read-params.ts";

function poseSummary() {
  const { values, source } = getPose();
  // `values` holds what was set; `effective` is worked out from it and the assembly.
  const effective = Object.fromEntries(effectiveDofValues(currentAssembly(), values));
  return { values, effective, source, posed: isPosed() };
}

/**
 * The first form that fits wins: a saved pose, a single DOF, a map of values, then `reset`. So
 * `reset: true` has no effect beside any of the others.
 */
function setLivePose(params: ApiParams): void {
  const { pose, dof, value, merge, reset } = params;
  const assembly = currentAssembly();
  if (isString(pose)) return applyPoseValues(findPose(assembly, pose).values, "pose");
  if (isString(dof) && isFiniteNumber(value)) {
    if (!dofsById(assembly).has(dof)) refuseEdit(`"${dof}" is not a DOF (assembly.get lists them)`);
    return applyPoseValues(setDofValue(assembly, getPose().values, dof, value));
  }
  const values = readNumbers(params.values);
  if (!values) return reset === true ? resetPose() : refuseEdit("Give values, {dof, value}, pose or reset: true");
  // Unknown DOFs are refused before the live pose is touched.
  requireDofs(values, assembly);
  // With {a: 10, b: 5} live, sending {b: 7} gives {a: 10, b: 7} when merging and just {b: 7}
  // otherwise.
  applyPoseValues(merge === true ? { ...getPose().values, ...values } : values);
}

async function applyPose(context: ApiHandlerContext, { pose, values: given }: ApiParams, method: string) {
  const outcome = await context.write(method, (features, evaluation, assemblyDocument) => {
    // Works on the assembly that the write hands in, as the changed document is returned to the
    // same write.
    const { assembly } = assemblyDocument;
    if (!isString(pose) && isRecord(given)) requireDofs(given, assembly);
    const scene = buildAssemblyScene(assembly, features, evaluation, itemsStore.getState());
    // A saved pose comes before given values, and the live pose serves when there are neither.
    const values = isString(pose) ? findPose(assembly, pose).values : (readNumbers(given) ?? getPose().values);
    const posed = poseToTransformSteps(scene, values, context.allocateFeatureId, features, evaluation.bodies);
    const steps = posed.map(validateStored);
    // Refused inside the callback, so an empty pose adds no features and leaves the rest as it
    // was.
    if (steps.length === 0) refuseEdit("The pose moves nothing (every DOF at 0): nothing to apply");
    // New steps and new rest are returned together, so one write stores both and neither exists
    // without the other.
    return {
      features: [...features, ...steps],
      assemblyDocument: withPoseAsRest(assemblyDocument, scene, values),
      touched: steps.map(({ id }) => id),
      selection: steps.map(({ id }) => ({ kind: "feature", featureId: id })),
      result: { steps: steps.map(({ id, name }) => ({ featureId: id, name })), resetPose: true },
    };
  });
  // A write that did not commit leaves the live pose standing, because the document does not hold
  // the movement yet.
  if (outcome.committed) resetPose();
  return outcome;
}

export const POSE_HANDLERS = {
  "pose.get": poseSummary,
  "pose.set"(_context, params) {
    setLivePose(params);
    return poseSummary();
  },
  "pose.save": assemblyEdit(({ name, values }) => {
    // Without given values, the live pose is what gets saved.
    const { assembly, pose } = savePose(currentAssembly(), String(name), readNumbers(values) ?? getPose().values);
    commitAssembly(assembly);
    return { pose };
  }),
  "pose.delete": assemblyEdit(({ pose, rename }) => {
    const assembly = currentAssembly();
    const { id } = findPose(assembly, String(pose));
    // One handler does both: a string `rename` keeps the pose under a new name, anything else
    // removes it.
    commitAssembly(isString(rename) ? renamePose(assembly, id, rename) : removePose(assembly, id));
    return isString(rename) ? { renamed: id } : { deleted: id };
  }),
  "pose.apply": applyPose,
} satisfies Record<string, ApiHandler>;
