/*
 * Adds, changes and removes couplings, which gear one or more joint DOFs together by ratios.
 * Adding holds all the checks, and changing goes through it again, so a changed coupling meets the
 * same rules as a new one. Each edit returns a new assembly.
 */
import type { Assembly, AssemblyCoupling } from "../assembly-document.ts";
import { nextDefaultName } from "../default-names.ts";
import { refuseEdit } from "../edit-error.ts";
import { assemblyElementIds, nextSuffixedId } from "../element-ids.ts";
import { findCoupling } from "../find-element.ts";
import { isJointDof, jointDofIds } from "../kinematics/dofs.ts";

import { requireAscending } from "./joints.ts";
import { pruneDofs } from "./prune-dofs.ts";

export interface NewCoupling extends Pick<AssemblyCoupling, "gears" | "limits"> {
  readonly name?: string;
}

export function addCoupling(
  assembly: Assembly,
  { gears, limits, name = "" }: NewCoupling,
): { readonly assembly: Assembly; readonly coupling: AssemblyCoupling } {
  if (Object.keys(gears).length === 0) refuseEdit("A coupling gears at least one joint DOF");
  for (const [id, ratio] of Object.entries(gears)) {
    // A joint's id is not always a DOF: a cylindrical joint "y" has "y.turn" and "y.travel", so
    // "y" itself is refused.
    if (!isJointDof(assembly, id)) {
      refuseEdit(`"${id}" is not a joint DOF (DOFs: ${assembly.joints.flatMap(jointDofIds).join(", ") || "none"})`);
    }
    if (ratio === 0 || !Number.isFinite(ratio)) refuseEdit(`The ratio of "${id}" must be a non-zero number`);
  }
  const coupling: AssemblyCoupling = {
    id: nextSuffixedId("coupling", assemblyElementIds(assembly)),
    name: name.trim() || nextDefaultName("Coupling", assembly.couplings),
    gears,
    ...(limits && { limits: requireAscending(limits, "Coupling limits") }),
  };
  return { assembly: { ...assembly, couplings: [...assembly.couplings, coupling] }, coupling };
}

export function updateCoupling(assembly: Assembly, key: string, patch: Partial<NewCoupling>): Assembly {
  const former = findCoupling(assembly, key);
  const place = assembly.couplings.indexOf(former);
  // The former coupling is taken out first so that its own name doesn't count when a blank one is
  // replaced by a default. The id made by addCoupling is then discarded for the former id, which
  // keeps pose values under that id valid.
  const others = { ...assembly, couplings: assembly.couplings.toSpliced(place, 1) };
  const { coupling } = addCoupling(others, { ...former, ...patch });
  return { ...assembly, couplings: assembly.couplings.with(place, { ...coupling, id: former.id }) };
}

/**
 * A coupling's id is a DOF as well, so pruning it also takes its values out of the poses.
 */
export const removeCoupling = (assembly: Assembly, key: string): Assembly =>
  pruneDofs(assembly, [findCoupling(assembly, key).id]);
