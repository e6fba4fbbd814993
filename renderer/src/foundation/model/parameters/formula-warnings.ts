import type { FeatureRecord } from "../document/project-document.ts";
import type { EvaluationResult } from "../evaluation/evaluation-result.ts";
import { expressionRefs } from "../expressions/compile.ts";

import { evaluateFeatureExpression } from "./expression-input.ts";
import { featureExpressions } from "./feature-expressions.ts";
import { sketchDimensionNameProblem, stepsWithValues } from "./sketch-dimension-names.ts";

/**
 * The evaluation with a warning for each step that keeps an old number because its formula has no value; the very same
 * where there is none. The kernel can't tell: it sees only the numbers. Steps from `endId` on take no effect.
 */
export function withFormulaWarnings(
  evaluation: EvaluationResult,
  features: readonly FeatureRecord[],
  paramValues: ReadonlyMap<string, number>,
  endId: string | null = null,
): EvaluationResult {
  const warnings: Record<string, string> = {};
  for (const [feature, values] of stepsWithValues(features, paramValues)) {
    const { id, kind, suppressed } = feature;
    if (id === endId) break;
    for (const { field, text } of suppressed ? [] : featureExpressions(feature)) {
      const result = evaluateFeatureExpression(kind, field, text, values);
      if (result.ok) continue;
      const missing = expressionRefs(text).find((name) => !values.has(name)) ?? "";
      const reason = sketchDimensionNameProblem(features, id, missing) ?? result.message;
      const warning = `The formula "${text}" gives no ${field} (${reason}); the last value is kept`;
      const earlier = warnings[id] ?? evaluation.warnings[id];
      warnings[id] = earlier === undefined ? warning : `${earlier}; ${warning}`;
    }
  }
  if (Object.keys(warnings).length === 0) return evaluation;
  return { ...evaluation, warnings: { ...evaluation.warnings, ...warnings } };
}
