import type { Assembly, AssemblyCoupling, AssemblyJoint, Range } from "../assembly-document.ts";

/** A degree of freedom: one number that moves parts. */
export interface AssemblyDof {
  readonly id: string;
  /** A cylindrical joint has a "revolute" and a "slider" one. */
  readonly kind: "revolute" | "slider" | "screw" | "coupling";
  readonly unit: "deg" | "mm" | "";
  readonly limits: Range | null;
  /** The joint or coupling. */
  readonly ownerId: string;
}

/** A joint's degree of freedom that exactly one coupling gears: setting it moves the coupling. */
export interface BackDrivenDof {
  readonly couplingId: string;
  readonly ratio: number;
  /** The coupling's. */
  readonly limits: Range;
}

export const couplingLimits = ({ limits }: AssemblyCoupling): Range => limits ?? [0, 1];

export function jointDofs({ id: ownerId, kind, limits, suppressed }: AssemblyJoint): readonly AssemblyDof[] {
  if (suppressed || kind === "fixed") return [];
  if (kind !== "cylindrical") {
    return [{ id: ownerId, kind, unit: kind === "slider" ? "mm" : "deg", limits: limits?.value ?? null, ownerId }];
  }
  return [
    { id: `${ownerId}.turn`, kind: "revolute", unit: "deg", limits: limits?.turn ?? null, ownerId },
    { id: `${ownerId}.travel`, kind: "slider", unit: "mm", limits: limits?.travel ?? null, ownerId },
  ];
}

/** Whether numbers for the one still hold for the other: 90 degrees are no 90 millimetres. */
export const isSameDof = (a: AssemblyDof, b: AssemblyDof): boolean => a.id === b.id && a.unit === b.unit;

export const jointDofIds = (joint: AssemblyJoint): readonly string[] => jointDofs(joint).map(({ id }) => id);

export const couplingDof = (coupling: AssemblyCoupling): AssemblyDof => ({
  id: coupling.id,
  kind: "coupling",
  unit: "",
  limits: couplingLimits(coupling),
  ownerId: coupling.id,
});

/** Every frame of a motion asks again. */
const known = new WeakMap<Assembly, ReadonlyMap<string, AssemblyDof>>();

/** Those of the joints in their order, then those of the couplings. */
export function dofsById(assembly: Assembly): ReadonlyMap<string, AssemblyDof> {
  let dofs = known.get(assembly);
  if (!dofs) {
    const all = [...assembly.joints.flatMap(jointDofs), ...assembly.couplings.map(couplingDof)];
    dofs = new Map(all.map((dof) => [dof.id, dof]));
    known.set(assembly, dofs);
  }
  return dofs;
}

/** The names in a pose that belong to no degree of freedom, and so would move nothing. */
export const unknownDofIds = (assembly: Assembly, values: object): readonly string[] =>
  Object.keys(values).filter((id) => !dofsById(assembly).has(id));

export const assemblyDofs = (assembly: Assembly): readonly AssemblyDof[] => [...dofsById(assembly).values()];

export const isJointDof = (assembly: Assembly, id: string): boolean =>
  (dofsById(assembly).get(id)?.kind ?? "coupling") !== "coupling";

export function backDrivenDofs(assembly: Assembly): ReadonlyMap<string, BackDrivenDof> {
  const driven = new Map<string, BackDrivenDof>();
  const met = new Set<string>();
  for (const coupling of assembly.couplings) {
    for (const [id, ratio] of Object.entries(coupling.gears)) {
      if (!isJointDof(assembly, id) || ratio === 0 || !Number.isFinite(ratio)) continue;
      if (met.has(id)) driven.delete(id);
      else driven.set(id, { couplingId: coupling.id, ratio, limits: couplingLimits(coupling) });
      met.add(id);
    }
  }
  return driven;
}
