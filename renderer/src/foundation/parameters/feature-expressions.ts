import { expressionFieldsOf } from "../document/feature-kinds.ts";
import type { FeatureRecord } from "../document/project-document.ts";
import { isString } from "../document/value-tests.ts";

export interface FeatureExpression {
  /** The number that the text computes; the text itself stands in "{field}Expression". */
  readonly field: string;
  readonly text: string;
}

/** The texts that a step computes its numbers from. */
export const featureExpressions = (feature: FeatureRecord): readonly FeatureExpression[] =>
  expressionFieldsOf(feature.kind).flatMap((field) => {
    const text = feature[`${field}Expression`];
    return isString(text) ? [{ field, text }] : [];
  });
