import type { EqualUnknowns } from "./equal-unknowns.ts";
import type { EquationGroup } from "./arrangement.ts";

/** Values of a group's unknowns, or changes to them, in the group's order. */
export type GroupPlace = Float64Array;

export const placeOf = ({ unknowns }: EquationGroup, equals: EqualUnknowns): GroupPlace =>
  Float64Array.from(unknowns, equals.valueOf);

/** Puts the group a share of the step away from a place. */
export function putGroup(
  { unknowns }: EquationGroup,
  equals: EqualUnknowns,
  place: GroupPlace,
  step?: GroupPlace,
  share = 1,
): void {
  let index = 0;
  for (const unknown of unknowns) {
    equals.setValue(unknown, (place[index] ?? 0) + share * (step?.[index] ?? 0));
    index += 1;
  }
}
