import { columnMatrixOf } from "#foundation/geometry/placement.ts";
import { rotationAnglesOf, roundStepValue } from "#foundation/geometry/rotation-angles.ts";
import { posePartTransforms, type AssemblyScene } from "#foundation/model/assembly/assembly-scene.ts";
import type { DofValues } from "#foundation/model/assembly/kinematics/dof-values.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { transformKind, type TransformFeature } from "#foundation/model/feature-kinds/modeling/transform.ts";
import { nextFeatureName } from "#store/document/feature-ids.ts";

/** One step for each part that moves, to be appended to `features`. */
export function poseToTransformSteps(
  scene: AssemblyScene,
  values: DofValues,
  newId: (kind: string) => string,
  features: readonly FeatureRecord[],
): readonly TransformFeature[] {
  const steps: TransformFeature[] = [];
  for (const [part, transform] of posePartTransforms(scene, values)) {
    const [bodyId, ...bodyIds] = scene.membership.bodies.get(part) ?? [];
    if (bodyId === undefined) continue;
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
    });
  }
  return steps;
}
