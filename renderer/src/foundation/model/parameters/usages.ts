import type { FeatureRecord } from "../document/project-document.ts";
import { expressionRefs } from "../expressions/compile.ts";

import { featureExpressions } from "./feature-expressions.ts";
import type { Parameter } from "./parameter.ts";
import { sketchDimensionsOf } from "./sketch-dimension-names.ts";

/** A place whose expression reads a name. */
export interface ExpressionUsage {
  readonly kind: "parameter" | "sketchDimension" | "feature";
  /** The step; for a parameter its own id and name. */
  readonly featureId: string;
  readonly featureName: string;
  /** Where the text stands, or the name of the dimension that has it. */
  readonly field: string;
}

export const PARAMETER_EXPRESSIONS = ["expression", "minExpression", "maxExpression", "stepExpression"] as const;

/** Most texts don't even contain the name, and need no compiling. */
const reads = (text: string | undefined, name: string): boolean =>
  text !== undefined && text.includes(name) && expressionRefs(text).includes(name);

export const expressionReferences = (features: readonly FeatureRecord[], name: string): readonly ExpressionUsage[] =>
  features.flatMap((feature) => {
    const usage = (kind: ExpressionUsage["kind"], field: string): ExpressionUsage => ({
      kind,
      featureId: feature.id,
      featureName: feature.name,
      field,
    });
    const dimensions = (sketchDimensionsOf(feature) ?? []).filter(({ expression }) => reads(expression, name));
    const fields = featureExpressions(feature).filter(({ text }) => reads(text, name));
    return [
      ...dimensions.map((dimension) => usage("sketchDimension", dimension.name)),
      ...fields.map(({ field }) => usage("feature", `${field}Expression`)),
    ];
  });

export const parameterExpressionReferences = (
  parameters: readonly Parameter[],
  name: string,
): readonly ExpressionUsage[] =>
  parameters.flatMap((parameter) =>
    PARAMETER_EXPRESSIONS.filter((field) => reads(parameter[field], name)).map((field) => ({
      kind: "parameter" as const,
      featureId: parameter.id,
      featureName: parameter.name,
      field,
    })),
  );
