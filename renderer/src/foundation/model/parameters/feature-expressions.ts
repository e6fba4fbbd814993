import { isString } from "#foundation/basics/values/value-tests.ts";

import { expressionFieldsOf } from "../document/feature-kinds.ts";
import type { FeatureRecord } from "../document/project-document.ts";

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
