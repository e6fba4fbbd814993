/*
 * Gives each parameter a value and a range to show, even while a formula fails. Values are
 * evaluated first, because a bound such as wall * 4 is computed from them.
 */
import { evaluateParameters } from "#foundation/model/parameters/evaluate.ts";
import type { Parameter } from "#foundation/model/parameters/parameter.ts";
import { evaluateParameterRanges, type ParameterRange } from "#foundation/model/parameters/ranges.ts";

export interface ResolvedParameter {
  readonly parameter: Parameter;
  readonly value: number;
  readonly range: ParameterRange;
}

/** Values and ranges as their formulas give them; where those fail, as they were stored last. */
export function resolvedParameterRanges(parameters: readonly Parameter[]): {
  readonly rows: readonly ResolvedParameter[];
  readonly problem: string | undefined;
} {
  const resolved = evaluateParameters(parameters);
  // If the values fail, their failure stands in for the bounds too, so problem carries the message
  // of whichever stage failed first.
  const bounds = resolved.ok ? evaluateParameterRanges(parameters, resolved.values) : resolved;
  const rows = parameters.map((parameter) => ({
    parameter,
    value: (resolved.ok ? resolved.values.get(parameter.name) : undefined) ?? parameter.value,
    range: (bounds.ok ? bounds.ranges.get(parameter.id) : undefined) ?? parameter,
  }));
  return { rows, problem: bounds.ok ? undefined : bounds.message };
}
