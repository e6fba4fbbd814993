/** A name that a formula reads stays taken when its owner is gone: the formula would follow whatever got it next. */
import type { FeatureRecord } from "../document/project-document.ts";
import { expressionRefs } from "../expressions/compile.ts";
import { sketchGeometry, type Sketch, type SketchFeature } from "../sketch/sketch.ts";

import { featureExpressions } from "./feature-expressions.ts";
import { sketchIdentifierMap, sketchNameIdentifier } from "./sketch-dimension-names.ts";

/** The dimensions that formulas read, as the sketch's identifier and the dimension's name. */
const readDimensions = (features: readonly FeatureRecord[]): readonly (readonly string[])[] =>
  features
    .flatMap(featureExpressions)
    .flatMap(({ text }) => (text.includes(".") ? expressionRefs(text) : []))
    .flatMap((name) => (name.includes(".") ? [name.split(".")] : []));

/** What a new sketch must not be called, as expressions spell it. */
export const takenSketchIdentifiers = (features: readonly FeatureRecord[]): ReadonlySet<string | undefined> =>
  new Set([...sketchIdentifierMap(features).keys(), ...readDimensions(features).map(([identifier]) => identifier)]);

/** The step's sketch as edits are to get it; `sketchGeometry` makes of it what is stored. */
export function sketchToEdit(feature: SketchFeature, features: readonly FeatureRecord[]): Sketch {
  const own = sketchNameIdentifier(feature.name);
  const reservedNames = readDimensions(features).flatMap(([identifier, name]) => (identifier === own && name) || []);
  return { ...sketchGeometry(feature), ...(reservedNames.length > 0 && { reservedNames }) };
}
