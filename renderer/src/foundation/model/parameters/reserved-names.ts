/** A name that a formula reads stays taken when its owner is gone: the formula would follow whatever got it next. */
import type { FeatureRecord } from "../document/project-document.ts";
import { expressionRefs } from "../expressions/compile.ts";
import { EMPTY_SKETCH, sketchGeometry, type Sketch, type SketchFeature } from "../sketch/sketch.ts";

import { featureExpressions } from "./feature-expressions.ts";
import type { Parameter } from "./parameter.ts";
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

/**
 * The step's sketch, or a new one, as edits are to get it; `sketchGeometry` makes of it what is stored. A dimension named
 * like a parameter would hide that from the formulas of the sketch.
 */
export function sketchToEdit(
  feature: SketchFeature | undefined,
  { features, parameters }: { features: readonly FeatureRecord[]; parameters: readonly Pick<Parameter, "name">[] },
): Sketch {
  const own = feature && sketchNameIdentifier(feature.name);
  const read = readDimensions(features).flatMap(([identifier, name]) => (feature && identifier === own && name) || []);
  const reservedNames = [...read, ...parameters.map(({ name }) => name)];
  return { ...(feature ? sketchGeometry(feature) : EMPTY_SKETCH), ...(reservedNames.length > 0 && { reservedNames }) };
}
