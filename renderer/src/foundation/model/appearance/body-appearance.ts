import type { FeatureRecord } from "../document/project-document.ts";
import { isAppearanceStep, type SetAppearanceFeature } from "../feature-kinds/document/appearance.ts";
import { isMaterialId } from "../materials/find-material.ts";

/** What each body gets from the last of its appearance steps before `end`; that step may also take it away. */
function lastOfEachBody<Value>(
  features: readonly FeatureRecord[],
  end: number,
  valueOf: (step: SetAppearanceFeature) => Value | undefined,
): ReadonlyMap<string, Value> {
  const values = new Map<string, Value>();
  for (const step of features.slice(0, end)) {
    if (step.suppressed || !isAppearanceStep(step)) continue;
    const value = valueOf(step);
    // In the order of the last steps, not of the first.
    values.delete(step.bodyId);
    if (value !== undefined) values.set(step.bodyId, value);
  }
  return values;
}

/** The catalogue's materials by body id. */
export const bodyMaterialIds = (features: readonly FeatureRecord[], end?: number): ReadonlyMap<string, string> =>
  lastOfEachBody(features, end ?? features.length, ({ material }) => (isMaterialId(material) ? material : undefined));

/** By body id; the others are opaque. */
export const bodyOpacities = (features: readonly FeatureRecord[], end?: number): ReadonlyMap<string, number> =>
  lastOfEachBody(features, end ?? features.length, ({ opacity = 1 }) =>
    opacity > 0 && opacity < 1 ? opacity : undefined,
  );
