/*
 * Turns a pose into transform steps that put the moved parts where the pose shows them. The posed
 * transforms are walked in order, and each part that has bodies gets a step with its shift, its
 * angles and a hold. The hold tells which axis the part moved about and which earlier step moved
 * its carrier, so it is looked up among the steps made so far. That works only if a carrier comes
 * before what it carries.
 */
import { vecNegate } from "#foundation/basics/math/vec3.ts";
import { columnMatrixOf } from "#foundation/geometry/placement.ts";
import { rotationAnglesOf, roundStepValue } from "#foundation/geometry/rotation-angles.ts";
import type { ResolvedAxis } from "#foundation/model/assembly/assembly-document.ts";
import { movingBodies, posePartTransforms, type AssemblyScene } from "#foundation/model/assembly/assembly-scene.ts";
import { sideSense } from "#foundation/model/assembly/axes/side-sense.ts";
import type { DofValues } from "#foundation/model/assembly/kinematics/dof-values.ts";
import { jointTree } from "#foundation/model/assembly/kinematics/joint-tree.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import {
  transformKind,
  type JointHold,
  type TransformFeature,
} from "#foundation/model/feature-kinds/modeling/transform.ts";
import { stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";
import { nextFeatureName } from "#store/document/feature-ids.ts";

import { bodyOfAxis } from "../body-of-axis.ts";

/** One step for each part that moves, to be appended to `features`. */
export function poseToTransformSteps(
  scene: AssemblyScene,
  values: DofValues,
  newId: (kind: string) => string,
  features: readonly FeatureRecord[],
  bodies: readonly ResultBody[],
): readonly TransformFeature[] {
  const steps: TransformFeature[] = [];
  const transforms = posePartTransforms(scene, values);
  for (const [part, transform] of transforms) {
    // A step names its first body in `bodyId` and the others in `bodyIds`. A part without moving
    // bodies needs no step.
    const [bodyId, ...bodyIds] = movingBodies(scene, part);
    if (bodyId === undefined) continue;
    const [dx, dy, dz] = transform.t;
    // The shift and the angles together describe one transform about the origin, which is why the
    // pivot below is [0, 0, 0]. With another pivot the same shift would put the part elsewhere.
    const { rx, ry, rz } = rotationAnglesOf(columnMatrixOf(transform));
    // The name is chosen with the steps made so far in view, as these are not in `features` yet
    // and two of them could otherwise get the same name.
    steps.push({
      id: newId(transformKind.kind),
      name: nextFeatureName(transformKind.label, [...features, ...steps]),
      suppressed: false,
      kind: "transform",
      bodyId,
      ...(bodyIds.length > 0 && { bodyIds }),
      dx: roundStepValue(dx),
      dy: roundStepValue(dy),
      dz: roundStepValue(dz),
      rx: roundStepValue(rx),
      ry: roundStepValue(ry),
      rz: roundStepValue(rz),
      pivot: [0, 0, 0],
      copy: false,
      hold: holdOf(scene, part, transforms, steps, bodies),
    });
  }
  // Empty when no part with bodies moves, in which case `applyLivePose` stops before it commits
  // anything.
  return steps;
}

/** The parts that carry this one have their steps already. */
function holdOf(
  { assembly, axes, membership }: AssemblyScene,
  part: string,
  moved: ReadonlyMap<string, unknown>,
  steps: readonly TransformFeature[],
  bodies: readonly ResultBody[],
): JointHold {
  // The parent in the joint tree comes first, and `carriedBy` counts only for a part that has none
  // there.
  const link = jointTree(assembly.joints).get(part);
  const carrying = link?.parent ?? membership.carriedBy.get(part) ?? "";
  // Steps do not record their part, so the carrier's step is recognised by its first body.
  const step = steps.find(({ bodyId }) => bodyId === membership.bodies.get(carrying)?.[0]);
  // The carrier moves but no step stands for it, so there is nothing to refer to and the hold is
  // just the origin.
  if (moved.has(carrying) && !step) return { at: [0, 0, 0] };
  const carrier = step && { carrier: { bodyId: step.bodyId, stepId: step.id } };
  const { kind, axis, id = "" } = link?.joint ?? {};
  const line = axes.axes.get(id);
  const isOnBody = axis?.kind === "face" || axis?.kind === "edge";
  // Only an axis taken from a face or an edge can be named in `about`. A fixed joint, an
  // unresolved axis or a world axis gets the origin, still with the carrier if there is one.
  if (!line || kind === "fixed" || !isOnBody) return { at: [0, 0, 0], ...carrier };
  const about = axis.kind === "face" ? { face: axis.face } : { edge: axis.edge };
  // `at` is the axis as the scene has it, before this pose's transform is applied to it.
  return {
    about,
    at: line.origin,
    ...sensedBySide(findBody({ bodies }, bodyOfAxis(axis) ?? ""), line),
    ...carrier,
  };
}

/** The direction of the axis as the side sees it that tells it best. One of several by the same name may be another later. */
function sensedBySide(body: ResultBody | undefined, line: ResolvedAxis): Pick<JointHold, "along" | "side"> {
  const sides = (body?.faces ?? [])
    .filter(({ key }) => stripDuplicateSuffix(key) === key)
    .map((face) => ({ side: face.key, sense: sideSense(face, line) }));
  // A face must beat 0.1 in size, whatever its sign, to be chosen, and on a tie the earlier one
  // stays. Of 0.05, -0.8 and 0.8 the face with -0.8 wins.
  const { side, sense } = sides.reduce((best, each) => (Math.abs(each.sense) > Math.abs(best.sense) ? each : best), {
    side: "",
    sense: 0.1,
  });
  // A negative sense turns the direction round, so that the chosen side sees `along` as positive.
  // If no face passed 0.1, the starting value is positive too: the direction stays and no side is
  // named.
  return { along: sense < 0 ? vecNegate(line.direction) : line.direction, ...(side !== "" && { side }) };
}
