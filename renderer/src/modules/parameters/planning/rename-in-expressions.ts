/*
 * Replaces a parameter's name in the formulas of parameters, sketch dimensions and steps. One
 * helper rewrites the texts of an owner and returns that same owner if none of them changed, so
 * untouched records and lists keep their identity. It only rewrites texts: the caller has already
 * given the parameter its new name.
 */
import { mapChanged } from "#foundation/basics/values/map-changed.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { expressionRefs } from "#foundation/model/expressions/compile.ts";
import { renameInExpression } from "#foundation/model/expressions/rename.ts";
import { featureExpressions } from "#foundation/model/parameters/feature-expressions.ts";
import type { Parameter } from "#foundation/model/parameters/parameter.ts";
import { isSketchFeature } from "#foundation/model/sketch/is-sketch-feature.ts";

import type { ParametricDocument } from "./parameter-plan.ts";

const PARAMETER_FORMULAS = ["expression", "minExpression", "maxExpression", "stepExpression"] as const;

/** The document with the new name in every formula that reads the parameter. */
export function renameInExpressions(
  features: readonly FeatureRecord[],
  parameters: readonly Parameter[],
  oldName: string,
  newName: string,
): ParametricDocument {
  // Only a text that reads the name is rewritten; "area * 2" is left alone when "a" is renamed.
  const renamed = (text: string): string =>
    expressionRefs(text).includes(oldName) ? renameInExpression(text, oldName, newName) : text;

  function renameIn<Owner extends object>(
    owner: Owner,
    texts: readonly (readonly [field: string, text: string])[],
  ): Owner {
    // Each pair names the property to write back, so only the properties whose text changed are
    // laid over the copy.
    const changes = texts.flatMap(([field, text]) => (renamed(text) === text ? [] : [[field, renamed(text)]]));
    return changes.length === 0 ? owner : { ...owner, ...Object.fromEntries(changes) };
  }

  function renameInSketch(feature: FeatureRecord): FeatureRecord {
    // There the name means the sketch's own dimension.
    if (!isSketchFeature(feature) || feature.dimensions.some(({ name }) => name === oldName)) return feature;
    // Dimension formulas sit inside the sketch's list of dimensions and not in a property of the
    // feature, so they need this pass of their own.
    const dimensions = mapChanged(feature.dimensions, (dimension) =>
      dimension.expression === undefined ? dimension : renameIn(dimension, [["expression", dimension.expression]]),
    );
    return dimensions === feature.dimensions ? feature : { ...feature, dimensions };
  }

  // For a feature, the sketch pass runs first and the `…Expression` properties are laid over its
  // result, so both kinds of change end up in one record.
  return {
    parameters: mapChanged(parameters, (parameter) =>
      renameIn(
        parameter,
        PARAMETER_FORMULAS.flatMap((field) => {
          const text = parameter[field];
          return text === undefined ? [] : [[field, text] as const];
        }),
      ),
    ),
    features: mapChanged(features, (feature) =>
      renameIn(
        renameInSketch(feature),
        featureExpressions(feature).map(({ field, text }) => [`${field}Expression`, text] as const),
      ),
    ),
  };
}
