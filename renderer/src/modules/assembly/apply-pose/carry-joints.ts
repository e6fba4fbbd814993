import { vecAcross, vecCross, vecDistance, vecLength, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { mapChanged } from "#foundation/basics/values/map-changed.ts";
import { NO_PLACEMENT, type RigidTransform } from "#foundation/geometry/placement.ts";
import type { Assembly, AssemblyJoint, JointAxis, ResolvedAxis } from "#foundation/model/assembly/assembly-document.ts";
import { posePartTransforms, type AssemblyScene } from "#foundation/model/assembly/assembly-scene.ts";
import { movedAxis } from "#foundation/model/assembly/axes/placed-axis.ts";
import { componentRefKey } from "#foundation/model/assembly/component-ref.ts";
import { refuseEdit } from "#foundation/model/assembly/edit-error.ts";
import type { DofValues } from "#foundation/model/assembly/kinematics/dof-values.ts";
import { axisVector, WORLD_AXES } from "#foundation/model/references/axis-refs.ts";

import { bodyOfAxis } from "../body-of-axis.ts";

/** Axes are read from single-precision meshes. */
const SAME_DIRECTION = 1e-5;
const SAME_PLACE = 1e-3;

const areParallel = (a: Vec3, b: Vec3): boolean => vecLength(vecCross(a, b)) <= SAME_DIRECTION;

/** Where a slider's axis runs makes no difference to how it moves. */
const movesAlike = ({ kind }: AssemblyJoint, a: ResolvedAxis, b: ResolvedAxis): boolean =>
  areParallel(a.direction, b.direction) &&
  (kind === "slider" || vecLength(vecAcross(vecSub(b.origin, a.origin), a.direction)) <= SAME_PLACE);

/**
 * The assembly for the model in which the pose is the new rest: each joint has gone along with the part that it moves
 * on. The very same record when none had to. Refuses where an axis would stay behind.
 */
export function carryJoints(scene: AssemblyScene, values: DofValues): Assembly {
  const { assembly, axes, membership } = scene;
  const transforms = posePartTransforms(scene, values);
  const transformOf = (part: string | undefined): RigidTransform => transforms.get(part ?? "") ?? NO_PLACEMENT;

  const joints = mapChanged(assembly.joints, (joint) => {
    const { axis, lastAxis, parent } = joint;
    const live = axes.axes.get(joint.id);
    const transform = transformOf(componentRefKey(parent));
    // A lost axis is shown, and mended, where it was last.
    if (!live && lastAxis && transform !== NO_PLACEMENT) return { ...joint, lastAxis: movedAxis(lastAxis, transform) };
    if (!axis || !live) return joint;
    const wanted = movedAxis(live, transform);
    const carrier = transformOf(membership.ownerOf.get(bodyOfAxis(axis) ?? ""));
    const followed = followingAxis(joint, axis, movedAxis(live, carrier), wanted);
    if (!followed) {
      if (joint.suppressed || joint.kind === "fixed") return joint;
      const why = "its axis would stay behind: give it a face or an edge of one of its parts as its axis";
      refuseEdit(`The pose cannot be applied to joint "${joint.name}", ${why}`, "conflict");
    }
    const staysPut =
      vecDistance(wanted.origin, live.origin) <= 1e-9 && vecDistance(wanted.direction, live.direction) <= 1e-9;
    return staysPut ? joint : { ...joint, axis: followed, lastAxis: wanted };
  });
  return joints === assembly.joints ? assembly : { ...assembly, joints };
}

/** The reference that gives the wanted axis, where the present one will give `found`; null when there is none. */
function followingAxis(
  joint: AssemblyJoint,
  axis: JointAxis,
  found: ResolvedAxis,
  wanted: ResolvedAxis,
): JointAxis | null {
  if (axis.kind === "world") {
    const along = WORLD_AXES.find((name) => areParallel(axisVector(name), wanted.direction));
    return along ? { kind: "world", axis: along, origin: wanted.origin } : null;
  }
  // A ball takes its direction from the joint.
  const isBall = axis.kind === "face" && axis.face.signature.surface === "sphere";
  return movesAlike(joint, wanted, isBall ? { ...found, direction: wanted.direction } : found) ? axis : null;
}
