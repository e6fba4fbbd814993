import type { ParameterUnit } from "#foundation/model/parameters/parameter.ts";
import type { SelectOption } from "#interface/kit/choices/select-options.ts";

import type { ParameterEdit } from "../planning/parameter-change.ts";

export const UNIT_CHOICES: readonly SelectOption<ParameterUnit>[] = [
  { value: "mm", label: "mm" },
  { value: "deg", label: "°" },
  { value: "", label: "—" },
];

/** A plain number, with a decimal point or comma; anything else is a formula. */
export function typedParameterValue(text: string): Pick<ParameterEdit, "value" | "expression"> {
  const number = text.replace(",", ".");
  return /^-?\d+(?:\.\d+)?$/u.test(number) ? { value: Number(number) } : { expression: text };
}
