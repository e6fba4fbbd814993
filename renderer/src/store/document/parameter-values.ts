import { evaluateParameters } from "#foundation/model/parameters/evaluate.ts";
import type { Parameter } from "#foundation/model/parameters/parameter.ts";

const NO_VALUES: ReadonlyMap<string, number> = new Map();

/** The parameters' values by name; none when they do not evaluate. */
export function parameterValues(parameters: readonly Parameter[]): ReadonlyMap<string, number> {
  const evaluation = evaluateParameters(parameters);
  return evaluation.ok ? evaluation.values : NO_VALUES;
}
