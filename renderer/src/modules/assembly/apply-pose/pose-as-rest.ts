import type { AssemblyDocument } from "#foundation/model/assembly/assembly-document.ts";
import type { AssemblyScene } from "#foundation/model/assembly/assembly-scene.ts";
import { clampDofValues, type DofValues } from "#foundation/model/assembly/kinematics/dof-values.ts";
import { dofsById } from "#foundation/model/assembly/kinematics/dofs.ts";
import { FEATURE_CONTEXT } from "#foundation/model/document/validation-contexts.ts";
import { validateMotionStudies } from "#foundation/model/motion/validate-studies.ts";
import { refusingMalformed } from "#store/assembly/commit-assembly.ts";

import { carryJoints } from "./carry-joints.ts";
import { countFromRest } from "./count-from-rest.ts";

/** A joint that has lost its axis stays where it is. */
function movingValues({ assembly, axes }: AssemblyScene, values: DofValues): DofValues {
  const dofs = dofsById(assembly);
  const moves = (id: string): boolean => !axes.missing.includes(dofs.get(id)?.ownerId ?? "");
  return Object.fromEntries(Object.entries(clampDofValues(assembly, values)).filter(([id]) => moves(id)));
}

/** What belongs to the model in which the pose is the new rest. Fails with an `AssemblyEditError`. */
export function withPoseAsRest(document: AssemblyDocument, scene: AssemblyScene, values: DofValues): AssemblyDocument {
  const carried = { ...document, assembly: carryJoints(scene, values) };
  const counted = countFromRest(carried, movingValues(scene, values));
  // A formula grows, and the project file holds none that is too long.
  refusingMalformed(() => validateMotionStudies(counted.motionStudies, FEATURE_CONTEXT));
  return counted;
}
