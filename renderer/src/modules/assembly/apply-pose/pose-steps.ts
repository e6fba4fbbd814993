import { columnMatrixOf } from "#foundation/geometry/placement.ts";
import { rotationAnglesOf, roundStepValue } from "#foundation/geometry/rotation-angles.ts";
import { movingBodies, posePartTransforms, type AssemblyScene } from "#foundation/model/assembly/assembly-scene.ts";
import type { DofValues } from "#foundation/model/assembly/kinematics/dof-values.ts";
import { jointTree } from "#foundation/model/assembly/kinematics/joint-tree.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import {
  transformKind,
  type JointHold,
  type TransformFeature,
} from "#foundation/model/feature-kinds/modeling/transform.ts";
import { nextFeatureName } from "#store/document/feature-ids.ts";

/** One step for each part that moves, to be appended to `features`. */
export function poseToTransformSteps(
  scene: AssemblyScene,
  values: DofValues,
  newId: (kind: string) => string,
  features: readonly FeatureRecord[],
): readonly TransformFeature[] {
  const steps: TransformFeature[] = [];
  const transforms = posePartTransforms(scene, values);
  for (const [part, transform] of transforms) {
    const [bodyId, ...bodyIds] = movingBodies(scene, part);
    if (bodyId === undefined) continue;
    const hold = holdOf(scene, part, transforms, steps);
    const [dx, dy, dz] = transform.t;
    const { rx, ry, rz } = rotationAnglesOf(columnMatrixOf(transform));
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
      ...(hold && { hold }),
    });
  }
  return steps;
}

/** The parts that carry this one have their steps already. */
function holdOf(
  { assembly, axes, membership }: AssemblyScene,
  part: string,
  moved: ReadonlyMap<string, unknown>,
  steps: readonly TransformFeature[],
): JointHold | undefined {
  const link = jointTree(assembly.joints).get(part);
  const carrying = link?.parent ?? membership.carriedBy.get(part) ?? "";
  const step = steps.find(({ bodyId }) => bodyId === membership.bodies.get(carrying)?.[0]);
  if (moved.has(carrying) && !step) return undefined;
  const carrier = step && { bodyId: step.bodyId, stepId: step.id };
  const { kind, axis, id = "" } = link?.joint ?? {};
  const line = axes.axes.get(id);
  const turns = kind !== "fixed" && kind !== "slider" && (axis?.kind === "face" || axis?.kind === "edge");
  if (!line || !turns) return carrier && { at: [0, 0, 0], carrier };
  const about = axis.kind === "face" ? { face: axis.face } : { edge: axis.edge };
  return { about, at: line.origin, ...(carrier && { carrier }) };
}
