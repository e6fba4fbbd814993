/*
 * Works out where the drag handles of each joint stand in the posed model. Axis and bounding box
 * are known at rest; the parent's placement then carries the axis and the child's placement the
 * box centre, and the foot of that centre on the axis becomes the pivot. The result follows from
 * the arguments alone, which lets the overlay remember it.
 */
import {
  footOnLine,
  vecAcross,
  vecAdd,
  vecCross,
  vecDistance,
  vecLength,
  vecNormalize,
  vecScale,
  vecSub,
  withComponent,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { boxAround, boxCentre } from "#foundation/geometry/box3.ts";
import {
  NO_PLACEMENT,
  rigidTransformOf,
  transformDirectionBy,
  transformPointBy,
} from "#foundation/geometry/placement.ts";
import type { ComponentRef, Range } from "#foundation/model/assembly/assembly-document.ts";
import type { AssemblyScene } from "#foundation/model/assembly/assembly-scene.ts";
import type { RestGeometry } from "#foundation/model/assembly/axes/resolve-axis.ts";
import { dofName } from "#foundation/model/assembly/kinematics/dof-name.ts";
import { effectiveDofValues, type DofValues } from "#foundation/model/assembly/kinematics/dof-values.ts";
import { jointDofs } from "#foundation/model/assembly/kinematics/dofs.ts";
import { stopsMotion } from "#foundation/model/assembly/kinematics/validate-joint-tree.ts";
import { bodyBoxes, partBodyIds } from "#foundation/model/assembly/part-boxes.ts";
import type { BodyTransforms } from "#view/scene/scene-inputs.ts";

/** What one degree of freedom is dragged by, where its joint is shown. */
export interface JointHandle {
  /**
   * The joint's own id, or that id with `.turn` or `.travel` for the two handles of a cylindrical
   * joint.
   */
  readonly dof: string;
  readonly label: string;
  /** A ring that counts in degrees, or an arrow that counts in millimetres. */
  readonly kind: "revolute" | "prismatic";
  readonly pivot: Vec3;
  readonly axis: Vec3;
  /** Across the axis, towards the moving part. */
  readonly arm: Vec3;
  readonly radius: number;
  /**
   * In degrees or millimetres, as `kind` has it; 0 when the pose says nothing of it.
   */
  readonly value: number;
  readonly limits: Range | null;
}

/**
 * Crossing with the axis that the direction leans on least keeps the two far from parallel, so the
 * product stays well above zero. Ties go to X, then Y: [0, 0, 1] is crossed with X and gives [0,
 * 1, 0].
 */
export function smallestAxisPerpendicular(direction: Vec3): Vec3 {
  const [x, y, z] = [Math.abs(direction[0]), Math.abs(direction[1]), Math.abs(direction[2])];
  const smallest = x <= Math.min(y, z) ? 0 : y <= z ? 1 : 2;
  return vecNormalize(vecCross(direction, withComponent([0, 0, 0], smallest, 1)));
}

/**
 * The places come from single-precision matrices: the centre of a round part lies on its axis only up to their noise,
 * which must not turn the arm.
 */
const ON_AXIS = 1e-4;

export function jointHandles(
  scene: AssemblyScene,
  geometry: Pick<RestGeometry, "bodies">,
  values: DofValues,
  shown: BodyTransforms | null,
): readonly JointHandle[] {
  // Joints that form no tree, such as two parts hanging on each other, give no places to stand on.
  if (scene.problems.some(stopsMotion)) return [];
  const effective = effectiveDofValues(scene.assembly, values);
  const placeOf = (part: ComponentRef) => {
    // The first body speaks for the whole part. A part without bodies, or without a shown matrix,
    // counts as standing at rest.
    const matrix = shown?.get(partBodyIds(scene, part)[0] ?? "");
    return matrix ? rigidTransformOf([...matrix]) : NO_PLACEMENT;
  };

  return scene.assembly.joints.flatMap((joint) => {
    const rest = scene.axes.axes.get(joint.id);
    const corners = bodyBoxes(geometry, partBodyIds(scene, joint.child)).flat();
    // No handle without a resolved axis, nor for a moving part without bodies, which has no box to
    // measure.
    if (!rest || corners.length === 0) return [];
    const box = boxAround(corners);
    const diagonal = vecDistance(...box);
    const carrier = placeOf(joint.parent);
    const axis = transformDirectionBy(carrier, rest.direction);
    const place = placeOf(joint.child);
    const centre = transformPointBy(place, boxCentre(box));
    // Taken from the posed centre, so the pivot is level with the part and slides along the axis
    // with it.
    const foot = footOnLine(centre, transformPointBy(carrier, rest.origin), axis);
    const reach = vecSub(centre, foot);
    // The knob of a wheel turns with it too.
    const spoke = vecAcross(transformDirectionBy(place, smallestAxisPerpendicular(rest.direction)), axis);
    // A reach of almost nothing has no reliable direction. For a diagonal of 6 mm the threshold is
    // 0.0006 mm.
    const arm = vecNormalize(vecLength(reach) > ON_AXIS * diagonal ? reach : spoke);

    return jointDofs(joint).map(({ id: dof, kind, limits }): JointHandle => {
      const isOneOfTwo = joint.kind === "cylindrical";
      const label = dofName(scene.assembly, dof);
      const value = effective.get(dof) ?? 0;
      if (kind !== "slider") {
        // The ring passes a little inside the part's centre: a reach of 20 gives 17. The other two
        // terms keep it from shrinking to nothing when the centre lies on the axis.
        const radius = Math.max(0.85 * vecLength(reach), 0.3 * diagonal, 1);
        return { dof, label, kind: "revolute", pivot: foot, axis, arm, radius, value, limits };
      }
      const radius = Math.max(0.35 * diagonal, 2);
      // Ring and arrow of a cylindrical joint share the foot, so the arrow steps aside: a diagonal
      // of 6 gives a radius of 2.1 and an offset of 1.26.
      const pivot = isOneOfTwo ? vecAdd(foot, vecScale(arm, 0.6 * radius)) : foot;
      return { dof, label, kind: "prismatic", pivot, axis, arm, radius, value, limits };
    });
  });
}
