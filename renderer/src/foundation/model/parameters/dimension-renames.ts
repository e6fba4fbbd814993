import type { FeatureRecord } from "../document/project-document.ts";
import { renameAllInExpression } from "../expressions/rename.ts";

import { evaluateFeatureExpression } from "./expression-input.ts";
import { featureExpressions, type FeatureExpression } from "./feature-expressions.ts";
import {
  hasDimensionReferences,
  sketchDimensionsOf,
  sketchIdentifierMap,
  sketchNameIdentifier,
  stepsWithValues,
} from "./sketch-dimension-names.ts";

/**
 * The dotted names of dimensions that an edit renamed, or whose sketch it renamed, with their new ones. A name that
 * several sketches share, before or after, takes no part: nobody can tell which of them a text means, and a sketch that
 * takes another's name and gives it back must not carry off the texts that read the other.
 */
export function dimensionRenameMap(
  oldFeatures: readonly FeatureRecord[],
  newFeatures: readonly FeatureRecord[],
): ReadonlyMap<string, string> {
  const renames = new Map<string, string>();
  const oldSketchIds = sketchIdentifierMap(oldFeatures);
  const newSketchIds = sketchIdentifierMap(newFeatures);
  const oldById = new Map(oldFeatures.map((feature) => [feature.id, feature]));

  for (const feature of newFeatures) {
    const old = oldById.get(feature.id);
    if (!old || old === feature) continue;
    const oldIdentifier = sketchNameIdentifier(old.name) ?? "";
    const newIdentifier = sketchNameIdentifier(feature.name) ?? "";
    if (oldSketchIds.get(oldIdentifier) !== old.id || newSketchIds.get(newIdentifier) !== feature.id) continue;

    const oldNames = new Map(sketchDimensionsOf(old)?.map(({ id, name }) => [id, name]));
    for (const { id, name } of sketchDimensionsOf(feature) ?? []) {
      const oldName = oldNames.get(id);
      if (oldName === undefined || (oldName === name && oldIdentifier === newIdentifier)) continue;
      renames.set(`${oldIdentifier}.${oldName}`, `${newIdentifier}.${name}`);
    }
  }
  return renames;
}

/**
 * Keeps expressions true to the sketch dimensions that they read: names follow a renamed sketch or dimension, and
 * numbers follow the dimensions' values. Without a change it answers the very list of new features.
 */
export function rewriteSketchDimensionRefs(
  oldFeatures: readonly FeatureRecord[],
  newFeatures: readonly FeatureRecord[],
  paramValues: ReadonlyMap<string, number>,
): readonly FeatureRecord[] {
  const readers = new Map<FeatureRecord, readonly FeatureExpression[]>();
  for (const feature of newFeatures) {
    const expressions = featureExpressions(feature).filter(({ text }) => hasDimensionReferences(text));
    if (expressions.length > 0) readers.set(feature, expressions);
  }
  if (readers.size === 0) return newFeatures;

  const renames =
    oldFeatures === newFeatures ? new Map<string, string>() : dimensionRenameMap(oldFeatures, newFeatures);
  const rewritten = Array.from(stepsWithValues(newFeatures, paramValues), ([feature, values]) => {
    const expressions = readers.get(feature);
    return expressions ? rewriteFeature(feature, expressions, renames, values) : feature;
  });
  return rewritten.some((feature, index) => feature !== newFeatures[index]) ? rewritten : newFeatures;
}

/** A text that has no value leaves the number as it was. */
function rewriteFeature(
  feature: FeatureRecord,
  expressions: readonly FeatureExpression[],
  renames: ReadonlyMap<string, string>,
  values: ReadonlyMap<string, number>,
): FeatureRecord {
  const changes: Record<string, unknown> = {};
  for (const { field, text } of expressions) {
    const renamed = renameAllInExpression(text, renames);
    if (renamed !== text) changes[`${field}Expression`] = renamed;
    const result = evaluateFeatureExpression(feature.kind, field, renamed, values);
    if (result.ok && result.value !== feature[field]) changes[field] = result.value;
  }
  return Object.keys(changes).length > 0 ? { ...feature, ...changes } : feature;
}
