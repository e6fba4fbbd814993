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

const evaluations = new WeakMap<readonly Parameter[], ParameterEvaluation>();

/**
 * The values of all parameters by name, or the first problem. Parameters read parameters and nothing else. The result
 * is remembered with the list: every edit, and every step of a drag in a sketch, asks for it again.
 */
export function evaluateParameters(parameters: readonly Parameter[]): ParameterEvaluation {
  const known = evaluations.get(parameters);
  if (known) return known;
  const evaluation = evaluate(parameters);
  evaluations.set(parameters, evaluation);
  return evaluation;
}

function evaluate(parameters: readonly Parameter[]): ParameterEvaluation {
  const evaluation = evaluateFormulas(parameters, {
    problemOf: ({ name }, value) => (Number.isFinite(value) ? undefined : `${name}: not a finite number`),
  });
  if (evaluation.ok) return evaluation;
  return { ok: false, parameterId: evaluation.formula.id, message: evaluation.message };
}
