/*
 * Builds optional lower and upper bounds that share one unit.
 */
import type { CheckKindField } from "#store/checks/check-kinds.ts";

export const rangeFields = (unit: string): readonly CheckKindField[] => [
  { key: "min", label: "Min", unit, optional: true },
  { key: "max", label: "Max", unit, optional: true },
];
