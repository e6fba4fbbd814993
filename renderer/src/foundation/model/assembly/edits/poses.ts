/*
 * Saves, renames and removes the named poses of an assembly, each time by returning a new
 * assembly. Names are trimmed before they are compared. Saving under a taken name replaces that
 * pose, whereas renaming to a taken name is refused.
 */
import type { Assembly, AssemblyPose } from "../assembly-document.ts";
import { nextDefaultName } from "../default-names.ts";
import { refuseEdit } from "../edit-error.ts";
import { assemblyElementIds, nextSuffixedId } from "../element-ids.ts";
import { findPose } from "../find-element.ts";
import { dofValue, type DofValues } from "../kinematics/dof-values.ts";
import { unknownDofIds } from "../kinematics/dofs.ts";

/** Takes the place of a pose of that name. */
export function savePose(
  assembly: Assembly,
  givenName: string,
  values: DofValues,
): { readonly assembly: Assembly; readonly pose: AssemblyPose } {
  const { poses } = assembly;
  const unknown = unknownDofIds(assembly, values);
  if (unknown.length > 0) refuseEdit(`Not a DOF of this assembly: ${unknown.join(", ")}`);
  const name = givenName.trim() || nextDefaultName("Pose", poses);
  const former = poses.find((pose) => pose.name === name);
  // A replaced pose keeps its id and its place. Zeros are left out, as dofValue reads a missing
  // entry as 0: { a: 30, b: 0 } is stored as { a: 30 }. Values that are not finite go the same
  // way.
  const pose = {
    id: former?.id ?? nextSuffixedId("pose", assemblyElementIds(assembly)),
    name,
    values: Object.fromEntries(Object.entries(values).filter(([id]) => dofValue(values, id) !== 0)),
  };
  return {
    assembly: { ...assembly, poses: former ? poses.with(poses.indexOf(former), pose) : [...poses, pose] },
    pose,
  };
}

export function renamePose(assembly: Assembly, key: string, givenName: string): Assembly {
  const { poses } = assembly;
  const pose = findPose(assembly, key);
  const name = givenName.trim() || refuseEdit("A pose needs a name");
  // The pose itself is passed over, so giving it the name it already has is no conflict.
  if (poses.some((other) => other !== pose && other.name === name)) {
    refuseEdit(`A pose "${name}" exists already`, "conflict");
  }
  return { ...assembly, poses: poses.with(poses.indexOf(pose), { ...pose, name }) };
}

export function removePose(assembly: Assembly, key: string): Assembly {
  const pose = findPose(assembly, key);
  return { ...assembly, poses: assembly.poses.filter((other) => other !== pose) };
}
