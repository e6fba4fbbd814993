/*
 * Joins the stored assembly with the evaluated model and turns joint values into matrices for
 * bodies. The scene is built once from the assembly, steps, geometry and folders; the other
 * functions only read it. For a pose, the solver gives a transform for each moving part, which is
 * then handed to the part's own bodies and to those that ride on it. A scene describes the
 * geometry it was built from, so it has to be built anew when its inputs change.
 */
import { columnMatrixOf, type RigidTransform } from "#foundation/geometry/placement.ts";

import type { FeatureRecord } from "../document/project-document.ts";
import type { EvaluationResult } from "../evaluation/evaluation-result.ts";
import { isComponentInstance, type ComponentInstanceFeature } from "../feature-kinds/assembly/component-instance.ts";
import type { ItemsMeta } from "../items/items-meta.ts";
import { withPresentCopySeats } from "../references/follow-references.ts";

import type { Assembly, ComponentRef } from "./assembly-document.ts";
import { resolveJointAxes, type JointAxes, type RestGeometry } from "./axes/resolve-axis.ts";
import { bodiesByComponentRef, type ComponentBodies } from "./component-bodies.ts";
import { parseComponentRefKey } from "./component-ref.ts";
import type { DofValues } from "./kinematics/dof-values.ts";
import { solveComponentTransforms } from "./kinematics/solve.ts";
import { validateJointTree, type JointTreeProblem } from "./kinematics/validate-joint-tree.ts";
import { ridingFasteners } from "./riding-fasteners.ts";
import { roundHolders } from "./round-holders.ts";

/** The assembly as it lies on the evaluated model. */
export interface AssemblyScene {
  readonly assembly: Assembly;
  /**
   * Links parts and bodies both ways, and also tells which part carries another.
   */
  readonly membership: ComponentBodies;
  /** By part the loose bodies that move with it. */
  readonly riders: ReadonlyMap<string, readonly string[]>;
  readonly axes: JointAxes;
  /**
   * Found while building, but they don't stop it, so whoever needs a proper tree has to look here
   * first.
   */
  readonly problems: readonly JointTreeProblem[];
  /** Suppressed ones too. */
  readonly instanceSteps: readonly ComponentInstanceFeature[];
  /**
   * By step id, with the suppressed steps included.
   */
  readonly instanceNames: ReadonlyMap<string, string>;
}

export function buildAssemblyScene(
  assembly: Assembly,
  features: readonly FeatureRecord[],
  geometry: RestGeometry & Pick<EvaluationResult, "movedReferences">,
  items: Pick<ItemsMeta, "parent">,
): AssemblyScene {
  const instanceSteps = features.filter((feature) => isComponentInstance(feature));
  const { movedReferences = {} } = geometry;
  // Only the search for riding fasteners gets these adjusted steps; the instance steps above come
  // from the list as given.
  const seated = features.map((step) => withPresentCopySeats(step, movedReferences[step.id]));
  // Comes before the riders, which are found with the help of this membership.
  const membership = bodiesByComponentRef(assembly, items, geometry.bodies, instanceSteps);
  return {
    assembly,
    membership,
    riders: ridingFasteners(assembly, membership, geometry.bodies, seated, roundHolders),
    axes: resolveJointAxes(assembly, geometry),
    problems: validateJointTree(assembly),
    instanceSteps,
    instanceNames: new Map(instanceSteps.map(({ id, name }) => [id, name])),
  };
}

/**
 * Owners are stored as text keys, so the key is parsed back into a reference.
 */
export const bodyOwnerRef = ({ membership }: AssemblyScene, bodyId: string): ComponentRef | null =>
  parseComponentRefKey(membership.ownerOf.get(bodyId) ?? "");

/** By the keys of the parts that move. It doesn't ask whether the joints form a tree. */
export const posePartTransforms = (
  { assembly, axes, membership }: AssemblyScene,
  values: DofValues,
): ReadonlyMap<string, RigidTransform> =>
  solveComponentTransforms({ assembly, axes: axes.axes, values, carriedBy: membership.carriedBy });

/** Those of the part, then those that ride on it. */
export const movingBodies = ({ membership, riders }: AssemblyScene, part: string): readonly string[] => [
  ...(membership.bodies.get(part) ?? []),
  ...(riders.get(part) ?? []),
];

/** Column-major matrices of 16 numbers; bodies that stay have none, and those of one part share theirs. */
export function poseBodyTransforms(scene: AssemblyScene, values: DofValues): ReadonlyMap<string, readonly number[]> {
  const transforms = new Map<string, readonly number[]>();
  for (const [part, transform] of posePartTransforms(scene, values)) {
    // Made once for each part and outside the inner loop, so its bodies share one array. Changing
    // it for one body would move them all.
    const matrix = columnMatrixOf(transform);
    // Should a body appear under two parts, the later one's matrix would replace the earlier.
    for (const bodyId of movingBodies(scene, part)) transforms.set(bodyId, matrix);
  }
  return transforms;
}
