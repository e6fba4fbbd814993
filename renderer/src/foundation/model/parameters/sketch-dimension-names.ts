import type { FeatureRecord } from "../document/project-document.ts";
import { expressionRefs } from "../expressions/compile.ts";
import { isSketchFeature } from "../sketch/is-sketch-feature.ts";
import type { SketchDimension } from "../sketch/sketch.ts";

/** A sketch dimension as expressions of later steps read it: "Sketch1.d1". */
export interface SketchDimensionValue {
  readonly name: string;
  readonly value: number;
  /** In degrees instead of millimetres. */
  readonly angle: boolean;
}

/** What the expressions of one step may read. */
export interface ExpressionScope {
  /** Parameters and sketch dimensions by name. */
  readonly paramValues: ReadonlyMap<string, number>;
  readonly sketchDimensions: readonly SketchDimensionValue[];
  /** Why a dotted name can't be read here. */
  readonly nameProblem: (name: string) => string | undefined;
}

export const sketchDimensionsOf = (feature: FeatureRecord): readonly SketchDimension[] | undefined =>
  isSketchFeature(feature) ? feature.dimensions : undefined;

/** A sketch's name as expressions spell it; nothing when no letter, digit or underscore is left of it. */
export function sketchNameIdentifier(name: string): string | undefined {
  const identifier = name.replaceAll(/[^A-Za-z0-9_]/g, "");
  if (identifier === "") return undefined;
  return /^\d/.test(identifier) ? `_${identifier}` : identifier;
}

/** The sketch that each identifier stands for; none when several share it, so that neither can be read. */
export function sketchIdentifierMap(features: readonly FeatureRecord[]): ReadonlyMap<string, string | undefined> {
  const sketchIds = new Map<string, string | undefined>();
  for (const feature of features) {
    const identifier = isSketchFeature(feature) ? sketchNameIdentifier(feature.name) : undefined;
    if (identifier !== undefined) sketchIds.set(identifier, sketchIds.has(identifier) ? undefined : feature.id);
  }
  return sketchIds;
}

/** The dimensions of a step that expressions can read, given the identifiers of the whole History. */
function readableDimensions(
  feature: FeatureRecord,
  sketchIds: ReadonlyMap<string, string | undefined>,
): readonly SketchDimensionValue[] {
  const dimensions = sketchDimensionsOf(feature);
  if (!dimensions) return [];
  const identifier = sketchNameIdentifier(feature.name);
  if (identifier === undefined || sketchIds.get(identifier) !== feature.id) return [];
  return dimensions.map(({ name, value, kind }) => ({
    name: `${identifier}.${name}`,
    value,
    angle: kind === "angle",
  }));
}

/** The dimensions that a step's expressions can read: those of the sketches before it, or of all without a step. */
export function sketchDimensionsBefore(
  features: readonly FeatureRecord[],
  featureId: string | undefined,
): readonly SketchDimensionValue[] {
  const end = features.findIndex(({ id }) => id === featureId);
  const sketchIds = sketchIdentifierMap(features);
  return (end < 0 ? features : features.slice(0, end)).flatMap((feature) => readableDimensions(feature, sketchIds));
}

/**
 * The steps in order, each with the values that its expressions read. They are one map, which grows along the History:
 * read it before the next step.
 */
export function* stepsWithValues(
  features: readonly FeatureRecord[],
  paramValues: ReadonlyMap<string, number>,
): Generator<readonly [feature: FeatureRecord, values: ReadonlyMap<string, number>]> {
  const sketchIds = sketchIdentifierMap(features);
  const values = new Map(paramValues);
  for (const feature of features) {
    yield [feature, values];
    for (const { name, value } of readableDimensions(feature, sketchIds)) values.set(name, value);
  }
}

export const expressionValuesAt = (
  features: readonly FeatureRecord[],
  paramValues: ReadonlyMap<string, number>,
  featureId: string | undefined,
): ReadonlyMap<string, number> => expressionScopeAt(features, paramValues, featureId).paramValues;

export function expressionScopeAt(
  features: readonly FeatureRecord[],
  paramValues: ReadonlyMap<string, number>,
  featureId: string | undefined,
): ExpressionScope {
  const sketchDimensions = sketchDimensionsBefore(features, featureId);
  return {
    paramValues: new Map([...paramValues, ...sketchDimensions.map(({ name, value }) => [name, value] as const)]),
    sketchDimensions,
    nameProblem: (name) => sketchDimensionNameProblem(features, featureId, name),
  };
}

/** Why a step can't read a dotted name; other names are none of a sketch. */
export function sketchDimensionNameProblem(
  features: readonly FeatureRecord[],
  featureId: string | undefined,
  name: string,
): string | undefined {
  const point = name.indexOf(".");
  if (point < 0) return undefined;
  const identifier = name.slice(0, point);
  const dimensionName = name.slice(point + 1);

  const sketchIds = sketchIdentifierMap(features);
  if (!sketchIds.has(identifier)) return `no sketch is named "${identifier}"`;
  const sketchId = sketchIds.get(identifier);
  const sketchIndex = features.findIndex(({ id }) => id === sketchId);
  const sketch = features[sketchIndex];
  if (!sketch) return `several sketches are named "${identifier}"; rename one`;

  if (!sketchDimensionsOf(sketch)?.some((dimension) => dimension.name === dimensionName)) {
    return `"${sketch.name}" has no dimension "${dimensionName}"`;
  }
  const stepIndex = features.findIndex(({ id }) => id === featureId);
  return stepIndex >= 0 && sketchIndex > stepIndex
    ? `"${sketch.name}" comes after this step in the History`
    : undefined;
}

/** Whether an expression reads sketch dimensions. */
export const hasDimensionReferences = (text: string): boolean =>
  text.includes(".") && expressionRefs(text).some((name) => name.includes("."));
