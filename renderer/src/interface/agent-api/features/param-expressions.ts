import { isString } from "#foundation/basics/values/value-tests.ts";
import { expressionFieldsOf } from "#foundation/model/document/feature-kinds.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { expressionRefs } from "#foundation/model/expressions/compile.ts";
import { typedFormula } from "#foundation/model/expressions/typed-formula.ts";
import { evaluateFeatureExpression } from "#foundation/model/parameters/expression-input.ts";
import { expressionScopeAt } from "#foundation/model/parameters/sketch-dimension-names.ts";

import { ApiError } from "../errors/api-error.ts";
import { formulaHint } from "../errors/formula-hint.ts";

import type { FeatureParams } from "./feature-params.ts";

export interface FormulaScope {
  readonly features: readonly FeatureRecord[];
  /** The document's parameters. */
  readonly paramValues: ReadonlyMap<string, number>;
  /** The step that the formulas are for; none when it comes last. */
  readonly stepId?: string | undefined;
}

/** Computes the numbers that are given as formulas. A plain number takes the place of the formula that the step has. */
export function resolveParamExpressions(
  kind: string,
  params: FeatureParams,
  { features, paramValues, stepId }: FormulaScope,
): FeatureParams {
  const changes = expressionFieldsOf(kind).flatMap((field): readonly (readonly [string, unknown])[] => {
    const formula = `${field}Expression`;
    const given = params[formula];
    if (!isString(given)) return params[field] === undefined ? [] : [[formula, undefined]];
    const text = typedFormula(given);

    const scope = expressionScopeAt(features, paramValues, stepId);
    const result = evaluateFeatureExpression(kind, field, text, scope.paramValues);
    if (result.ok) {
      return [
        [formula, text],
        [field, result.value],
      ];
    }
    const [nameProblem] = expressionRefs(text).flatMap((name) => scope.nameProblem(name) ?? []);
    throw new ApiError("invalidParams", `params.${formula}: ${nameProblem ?? result.message}`, {
      hint:
        formulaHint(result.message) ??
        "parameters.list returns every document parameter name and value; a sketch dimension is read as <Sketch name without spaces>.<dimension name>, e.g. Sketch1.d1, from sketches before the step.",
      // A sketch goes by what its name keeps without blanks, umlauts and the like, which is hard to guess.
      details: { candidates: [...scope.paramValues.keys()].slice(0, 60) },
    });
  });
  return { ...params, ...Object.fromEntries(changes) };
}
