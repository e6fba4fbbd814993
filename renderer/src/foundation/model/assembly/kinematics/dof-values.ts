import { clamp } from "#foundation/basics/math/clamp.ts";

import type { Assembly, Range } from "../assembly-document.ts";

import { backDrivenDofs, dofsById } from "./dofs.ts";

/** Degrees, millimetres, or a plain number for a coupling; by the ids of the degrees of freedom. */
export type DofValues = Readonly<Record<string, number>>;

/** 0 where there is none. Files choose the ids, so "constructor" is one too. */
export function dofValue(values: DofValues, id: string): number {
  const value = Object.hasOwn(values, id) ? values[id] : undefined;
  return value !== undefined && Number.isFinite(value) ? value : 0;
}

const within = (value: number, limits: Range | null | undefined): number =>
  limits ? clamp(value, Math.min(...limits), Math.max(...limits)) : value;

/** Leaves out what is no degree of freedom of the assembly. */
export const clampDofValues = (assembly: Assembly, values: DofValues): DofValues =>
  Object.fromEntries(
    [...dofsById(assembly).values()]
      .filter(({ id }) => Object.hasOwn(values, id))
      .map(({ id, limits }) => [id, within(dofValue(values, id), limits)]),
  );

/** Each joint's own value with what the couplings add to it; the sum knows no limits. */
export function effectiveDofValues(assembly: Assembly, values: DofValues): ReadonlyMap<string, number> {
  const effective = new Map<string, number>();
  for (const { id, kind } of dofsById(assembly).values()) {
    if (kind !== "coupling") effective.set(id, dofValue(values, id));
  }
  for (const { id, gears } of assembly.couplings) {
    const value = dofValue(values, id);
    for (const geared of value === 0 ? [] : Object.keys(gears)) {
      const own = effective.get(geared);
      if (own !== undefined) effective.set(geared, own + value * dofValue(gears, geared));
    }
  }
  return effective;
}

/** A joint that one coupling drives is brought there by that coupling. */
export function setDofValue(assembly: Assembly, values: DofValues, id: string, value: number): DofValues {
  const driver = backDrivenDofs(assembly).get(id);
  return driver
    ? { ...values, [driver.couplingId]: within((value - dofValue(values, id)) / driver.ratio, driver.limits) }
    : { ...values, [id]: within(value, dofsById(assembly).get(id)?.limits) };
}
