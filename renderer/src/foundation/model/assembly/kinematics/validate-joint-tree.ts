/*
 * Collects what is wrong with an assembly's joints, couplings and poses into one list, rather than
 * stopping at the first problem. Joints are first looked at one by one, then the unsuppressed ones
 * together as a tree, and last come the DOF ids and limits that couplings and poses use. Each
 * stage is a generator, and its findings are spread into the result in that order. `stopsMotion`
 * then sorts out the findings about the shape of the tree, with which nothing can be moved.
 */
import type { Assembly, AssemblyJoint, ComponentRef } from "../assembly-document.ts";
import { componentRefKey, componentRefLabel } from "../component-ref.ts";

import { couplingLimits, dofsById, isJointDof, unknownDofIds } from "./dofs.ts";

export interface JointTreeProblem {
  readonly kind:
    | "groundedChild"
    | "missingComponent"
    | "missingAxis"
    | "badLimits"
    | "cycle"
    | "closedLoop"
    | "twoParents"
    | "unknownDof";
  readonly message: string;
  /** The joint, coupling or pose. */
  readonly ownerId?: string;
}

/** While there is such a problem nothing moves; the others are only shown. */
export const stopsMotion = ({ kind }: JointTreeProblem): boolean =>
  kind === "twoParents" || kind === "cycle" || kind === "closedLoop";

export function validateJointTree(assembly: Assembly): readonly JointTreeProblem[] {
  // Belongs to no single joint, so it has no `ownerId`. It shares its kind with the problem of a
  // joint that moves a grounded component.
  const severalGrounded: JointTreeProblem = {
    kind: "groundedChild",
    message: "More than one component is grounded: ground one and join the others to it",
  };
  return [
    ...(assembly.components.filter(({ grounded }) => grounded).length > 1 ? [severalGrounded] : []),
    ...assembly.joints.flatMap((joint) => Array.from(jointProblems(assembly, joint))),
    ...treeProblems(assembly),
    ...valueProblems(assembly),
  ];
}

const problemOf = (
  { id }: { readonly id: string },
  kind: JointTreeProblem["kind"],
  message: string,
): JointTreeProblem => ({ kind, message, ownerId: id });

const labelOf = (assembly: Assembly, ref: ComponentRef): string =>
  ref.kind === "component" ? `"${componentRefLabel(assembly, ref)}"` : `copy ${ref.index + 1} of ${ref.featureId}`;

const joinsItself = ({ parent, child }: AssemblyJoint): boolean => componentRefKey(parent) === componentRefKey(child);

function* jointProblems(assembly: Assembly, joint: AssemblyJoint): Generator<JointTreeProblem> {
  const { name, kind, child, lead = 0 } = joint;
  // Finds nothing for a copy, so the check for a grounded child passes copies by, while the one
  // for missing components has to skip them itself.
  const componentOf = (ref: ComponentRef) =>
    assembly.components.find(({ id }) => ref.kind === "component" && id === ref.componentId);
  for (const side of ["parent", "child"] as const) {
    const ref = joint[side];
    if (ref.kind !== "component" || componentOf(ref)) continue;
    yield problemOf(
      joint,
      "missingComponent",
      `Joint "${name}": its ${side} component "${ref.componentId}" does not exist`,
    );
  }
  // Missing components are told even of a suppressed joint; the checks below matter only for one
  // that is in force.
  if (joint.suppressed) return;
  if (kind !== "fixed" && !joint.axis) yield problemOf(joint, "missingAxis", `Joint "${name}" has no axis`);
  // Negated so that NaN is caught too, besides a negative lead, zero and an absent one, which
  // counts as 0.
  if (kind === "screw" && !(lead > 0)) yield problemOf(joint, "missingAxis", `Screw joint "${name}" has no lead`);
  for (const key of ["value", "turn", "travel"] as const) {
    const range = joint.limits?.[key];
    // Equal ends are a problem as well, as in [5, 5]; having no range is none.
    if (!range || range[0] < range[1]) continue;
    yield problemOf(joint, "badLimits", `Joint "${name}": the ${key} limits must be low < high`);
  }
  if (componentOf(child)?.grounded) {
    const message = `Joint "${name}" moves the grounded component ${labelOf(assembly, child)}: swap parent and child`;
    yield problemOf(joint, "groundedChild", message);
  }
  if (joinsItself(joint))
    yield problemOf(joint, "cycle", `Joint "${name}" joins ${labelOf(assembly, child)} to itself`);
}

function* treeProblems(assembly: Assembly): Generator<JointTreeProblem> {
  // By child the joints that move it, in the assembly's order. Those that join a part to itself
  // are left out, as `jointProblems` reports them already and the cycle check below would do so
  // again.
  const movers = new Map<string, [AssemblyJoint, ...AssemblyJoint[]]>();
  for (const joint of assembly.joints.filter((each) => !each.suppressed && !joinsItself(each))) {
    const key = componentRefKey(joint.child);
    movers.set(key, [...(movers.get(key) ?? []), joint]);
  }
  // Only the first joint of a child sets its parent, so there is a single way up from each part.
  const parents = new Map([...movers].map(([key, [first]]) => [key, componentRefKey(first.parent)]));
  /** Ends at the root, or at the first part that it meets again. */
  const walkUp = (start: string) => {
    const met = new Set<string>();
    let end = start;
    // Without `met` the walk would never end on a cycle. Afterwards `end` is in `met` on a cycle
    // and not at a root, which is how `rootOf` tells them apart.
    for (; parents.has(end) && !met.has(end); end = parents.get(end) ?? end) met.add(end);
    return { met, end };
  };
  const rootOf = ({ parent }: AssemblyJoint): string | null => {
    const { met, end } = walkUp(componentRefKey(parent));
    return met.has(end) ? null : end;
  };

  for (const [key, [first, ...others]] of movers) {
    if (others.length === 0) continue;
    // Fewer roots than joints means that two of the parents hang from the same root. If both
    // parents of a part lead up to one base, there is 1 root for 2 joints, and 1 <= 1 is a loop;
    // with a root each, 2 <= 1 fails and the part just has two parents. Parents that run into a
    // cycle share the root null.
    const isLoop = new Set([first, ...others].map(rootOf)).size <= others.length;
    const label = first.child.kind === "component" ? labelOf(assembly, first.child) : key;
    for (const joint of others) {
      const message = isLoop
        ? "closes a loop (a linkage): joints form a tree here, closed loops would need a solver — suppress or delete one joint of the loop"
        : `gives ${label} a second parent (first: "${first.name}"): one parent joint per component`;
      yield problemOf(joint, isLoop ? "closedLoop" : "twoParents", `Joint "${joint.name}" ${message}`);
    }
  }

  const reported = new Set<string>();
  for (const [key, [first]] of movers) {
    const { met, end } = walkUp(key);
    // The walk comes back to its start only for a part on the cycle itself, not for one that hangs
    // from it. With a on b and b on a, the walk from a marks both, so b adds no second problem.
    if (end !== key || reported.has(key)) continue;
    for (const part of met) reported.add(part);
    yield problemOf(
      first,
      "cycle",
      `Joint "${first.name}" is part of a cycle: a component cannot carry its own parent`,
    );
  }
}

function* valueProblems(assembly: Assembly): Generator<JointTreeProblem> {
  const dofs = dofsById(assembly);
  for (const coupling of assembly.couplings) {
    const { name, gears } = coupling;
    for (const key of Object.keys(gears).filter((id) => !isJointDof(assembly, id))) {
      // A known DOF is refused too unless it is a joint's; the hint tells this case from an id
      // that doesn't exist.
      const why = dofs.has(key) ? " (couplings do not chain)" : "";
      yield problemOf(coupling, "unknownDof", `Coupling "${name}" gears "${key}", which is not a joint DOF${why}`);
    }
    const [low, high] = couplingLimits(coupling);
    if (!(low < high)) yield problemOf(coupling, "badLimits", `Coupling "${name}": the limits must be low < high`);
  }
  for (const pose of assembly.poses) {
    for (const key of unknownDofIds(assembly, pose.values)) {
      yield problemOf(pose, "unknownDof", `Pose "${pose.name}" sets "${key}", which is not a DOF of this assembly`);
    }
  }
}
