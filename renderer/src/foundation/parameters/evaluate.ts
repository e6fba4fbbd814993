import { evaluateFormulas } from "../expressions/evaluate-formulas.ts";

import type { Parameter } from "./parameter.ts";

export type ParameterEvaluation =
  | { readonly ok: true; readonly values: ReadonlyMap<string, number> }
  | ParameterFailure;

export interface ParameterFailure {
  readonly ok: false;
  readonly parameterId: string;
  readonly message: string;
}

/** The values of all parameters by name, or the first problem. Parameters read parameters and nothing else. */
export function evaluateParameters(parameters: readonly Parameter[]): ParameterEvaluation {
  const evaluation = evaluateFormulas(parameters, {
    problemOf: ({ name }, value) => (Number.isFinite(value) ? undefined : `${name}: not a finite number`),
  });
  if (evaluation.ok) return evaluation;
  return { ok: false, parameterId: evaluation.formula.id, message: evaluation.message };
}
