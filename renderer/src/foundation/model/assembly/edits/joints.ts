/*
 * Adds, changes and removes the joints of an assembly. Each edit returns a new assembly and leaves
 * the given one as it was; what cannot be done ends in refuseEdit. An added or changed joint is
 * rebuilt field by field, with limits and a lead only where its kind has them, and then passes
 * requireTree, which compares the joint trees before and after. A change or removal also goes
 * through pruneDofs, since couplings and poses refer to degrees of freedom by id.
 */
import type { Assembly, AssemblyJoint, JointKind, JointLimits, Range } from "../assembly-document.ts";
import { componentRefKey } from "../component-ref.ts";
import { jointKindLabel, nextDefaultName } from "../default-names.ts";
import { refuseEdit } from "../edit-error.ts";
import { assemblyElementIds, nextSuffixedId } from "../element-ids.ts";
import { findJoint } from "../find-element.ts";
import { isSameDof, jointDofs } from "../kinematics/dofs.ts";
import { stopsMotion, validateJointTree, type JointTreeProblem } from "../kinematics/validate-joint-tree.ts";

import { pruneDofs } from "./prune-dofs.ts";

/** A joint that is not in the assembly yet. */
export type NewJoint = Omit<AssemblyJoint, "id" | "name" | "suppressed">;

export type JointOverrides = Partial<Pick<AssemblyJoint, "kind" | "name" | "limits">>;

export interface JointPatch extends Partial<
  Pick<AssemblyJoint, "name" | "kind" | "axis" | "lastAxis" | "lead" | "hand" | "suppressed">
> {
  /** Swaps parent and child. */
  readonly flip?: boolean;
  /** Null removes them. */
  readonly limits?: JointLimits | null;
}

const NEEDS_LEAD = "A screw joint needs its lead (mm per turn)";

export function requireAscending(range: Range, what: string): Range {
  // Equal ends are refused too, and so is NaN, which compares as false.
  return range[0] < range[1] ? range : refuseEdit(`${what}: low must be below high`);
}

/** Limits in degrees are none in millimetres. */
export const sharesLimits = (kind: JointKind, other: JointKind): boolean =>
  (kind === "slider") === (other === "slider");

/** Only the ranges that the kind has. */
export function normaliseJointLimits(kind: JointKind, { value, turn = value, travel }: JointLimits): JointLimits {
  if (kind !== "cylindrical") return value ? { value: requireAscending(value, "Limits") } : {};
  // A single value counts as the turn: { value: [-90, 90] } becomes { turn: [-90, 90] }, so the
  // limits of a revolute joint survive its change to cylindrical.
  return {
    ...(turn && { turn: requireAscending(turn, "Turn limits") }),
    ...(travel && { travel: requireAscending(travel, "Travel limits") }),
  };
}

/**
 * Made to be spread into a joint: when no range is left the field is absent instead of empty, and
 * a fixed joint gets none.
 */
function limitsField(kind: JointKind, given: JointLimits | null | undefined): Pick<AssemblyJoint, "limits"> {
  const limits = given && kind !== "fixed" ? normaliseJointLimits(kind, given) : {};
  return Object.keys(limits).length > 0 ? { limits } : {};
}

/**
 * Overrides win over the proposal. The proposed limits are carried over unless the overriding kind
 * switches to or from slider, where the numbers would change their unit.
 */
export function addJoint(
  assembly: Assembly,
  proposal: NewJoint,
  {
    kind = proposal.kind,
    name = "",
    limits = sharesLimits(kind, proposal.kind) ? proposal.limits : {},
  }: JointOverrides = {},
): { readonly assembly: Assembly; readonly joint: AssemblyJoint } {
  const { parent, child, axis, lastAxis, lead = 0, hand, screwOnId } = proposal;
  if (kind !== "fixed" && !axis) refuseEdit(`A ${kind} joint needs an axis: pick a round face, an edge or an axis`);
  // The negation refuses NaN as well as 0, which is also what a missing lead counts as.
  if (kind === "screw" && !(lead > 0)) refuseEdit(NEEDS_LEAD);
  const childKey = componentRefKey(child);
  if (componentRefKey(parent) === childKey) refuseEdit("A joint joins two different parts");
  // Suppressed joints do not count, so a part may have several of them beside its one active
  // parent joint.
  const mover = assembly.joints.find((other) => !other.suppressed && componentRefKey(other.child) === childKey);
  if (mover) {
    const why = "one parent joint per part (edit or delete it first)";
    refuseEdit(`That part already moves on joint "${mover.name}": ${why}`, "conflict");
  }
  const joint: AssemblyJoint = {
    id: nextSuffixedId("joint", assemblyElementIds(assembly)),
    name: name.trim() || nextDefaultName(jointKindLabel(kind), assembly.joints),
    kind,
    parent,
    child,
    ...(kind !== "fixed" && axis && { axis, ...(lastAxis && { lastAxis }) }),
    ...limitsField(kind, limits),
    ...(kind === "screw" && { lead, ...(hand === "left" && { hand }), ...(screwOnId && { screwOnId }) }),
  };
  return { assembly: requireTree(assembly, { ...assembly, joints: [...assembly.joints, joint] }, joint), joint };
}

export function updateJoint(assembly: Assembly, key: string, patch: JointPatch): Assembly {
  const former = findJoint(assembly, key);
  const { kind = former.kind, axis = former.axis, lastAxis = former.lastAxis, lead = former.lead ?? 0 } = patch;
  // For limits, undefined and null differ: undefined takes the default, which keeps the former
  // ones unless the kind switches to or from slider, while null passes through and removes them.
  const {
    name = "",
    limits = sharesLimits(kind, former.kind) ? former.limits : null,
    hand = former.hand,
    suppressed = former.suppressed,
    flip,
  } = patch;
  if (kind === "screw" && !(lead > 0)) refuseEdit(NEEDS_LEAD);
  if (kind !== "fixed" && !axis) refuseEdit(`A ${kind} joint needs an axis`);
  if (patch.lead !== undefined && !(lead > 0)) refuseEdit("The lead must be above 0");
  const { id, parent, child, screwOnId } = former;
  // The axis stays even on a fixed joint, so a change back to a moving kind need not ask for it
  // again; the lead goes as soon as the kind is no longer screw.
  const joint: AssemblyJoint = {
    id,
    name: name.trim() || former.name,
    kind,
    parent: flip ? child : parent,
    child: flip ? parent : child,
    ...(axis && { axis }),
    ...(lastAxis && { lastAxis }),
    ...limitsField(kind, limits),
    ...(kind === "screw" && { lead, ...(hand === "left" && { hand }) }),
    ...(screwOnId && { screwOnId }),
    ...(suppressed && { suppressed }),
  };
  // A suppressed joint has no degrees of freedom, so suppressing one strips its values from
  // couplings and poses, and lifting that later does not bring them back. Revolute to slider loses
  // them too, as the id stays but degrees become millimetres; revolute to screw keeps them.
  const lost = jointDofs(former)
    .filter((dof) => !jointDofs(joint).some((kept) => isSameDof(kept, dof)))
    .map((dof) => dof.id);
  // The joint keeps its place in the list, which counts: jointTree lets the first active joint of
  // a part move it.
  const joints = assembly.joints.with(assembly.joints.indexOf(former), joint);
  return requireTree(assembly, pruneDofs({ ...assembly, joints }, lost), joint);
}

export function removeJoint(assembly: Assembly, key: string): Assembly {
  const { id } = findJoint(assembly, key);
  const joints = assembly.joints.filter((joint) => joint.id !== id);
  // The three possible ids are named whatever the kind, because jointDofs would yield none for a
  // suppressed joint; ids that occur nowhere change nothing.
  return pruneDofs({ ...assembly, joints }, [id, `${id}.turn`, `${id}.travel`]);
}

const spoilsTree = (problem: JointTreeProblem): boolean => stopsMotion(problem) || problem.kind === "groundedChild";

/** A cycle or a second parent that the edit brings about may be told of another joint; it is refused all the same. */
function requireTree(before: Assembly, after: Assembly, { id }: AssemblyJoint): Assembly {
  const problems = validateJointTree(after).filter(spoilsTree);
  const formerOwners =
    problems.length > 0
      ? validateJointTree(before)
          .filter(spoilsTree)
          .map(({ ownerId }) => ownerId)
      : [];
  // If joint 3 already had a problem, an edit of joint 5 still goes through. It is refused when
  // joint 5 itself has one, or when an owner turns up that had none before.
  const problem = problems.find(({ ownerId }) => ownerId === id || !formerOwners.includes(ownerId));
  return problem ? refuseEdit(problem.message, "conflict") : after;
}
