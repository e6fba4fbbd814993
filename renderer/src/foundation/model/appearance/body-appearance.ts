import { getFeatureKind } from "../document/feature-kinds.ts";
import { copyBodyId, type FeatureRecord } from "../document/project-document.ts";
import { instanceSourceBodyIds, isComponentInstance } from "../feature-kinds/assembly/component-instance.ts";
import { isAppearanceStep, type SetAppearanceFeature } from "../feature-kinds/document/appearance.ts";
import { isMaterialId } from "../materials/find-material.ts";

/**
 * What each body gets from the last of its appearance steps before `end`; that step may also take it away. Copies and
 * pieces have what their original had by then.
 */
export function lastOfEachBody<Value>(
  features: readonly FeatureRecord[],
  end: number,
  valueOf: (step: SetAppearanceFeature, former: Value | undefined) => Value | undefined,
): ReadonlyMap<string, Value> {
  const values = new Map<string, Value>();
  for (const step of features.slice(0, end)) {
    if (step.suppressed) continue;
    if (isAppearanceStep(step)) {
      const value = valueOf(step, values.get(step.bodyId));
      // In the order of the last steps, not of the first.
      values.delete(step.bodyId);
      if (value !== undefined) values.set(step.bodyId, value);
    } else if (values.size > 0) {
      for (const [source, copyIds] of madeOfBodies(step)) {
        const value = values.get(source);
        if (value !== undefined) for (const id of copyIds()) values.set(id, value);
      }
    }
  }
  return values;
}

type MadeOfBody = readonly [source: string, ids: () => readonly string[]];

function madeOfBodies(step: FeatureRecord): readonly MadeOfBody[] {
  if (isComponentInstance(step)) {
    const sources = instanceSourceBodyIds(step);
    return sources.map((source, place) => [
      source,
      () => step.placements.map((_, index) => copyBodyId(step.id, index * sources.length + place)),
    ]);
  }
  const { ids = [], copyIds, pieceIds } = getFeatureKind(step.kind)?.bodyList?.(step) ?? {};
  const made = copyIds ?? pieceIds;
  return made ? ids.map((id, place) => [id, () => made(id, place)]) : [];
}

/** The catalogue's materials by body id. */
export const bodyMaterialIds = (features: readonly FeatureRecord[], end?: number): ReadonlyMap<string, string> =>
  lastOfEachBody(features, end ?? features.length, ({ material }) => (isMaterialId(material) ? material : undefined));

/** By body id; the others are opaque. */
export const bodyOpacities = (features: readonly FeatureRecord[], end?: number): ReadonlyMap<string, number> =>
  lastOfEachBody(features, end ?? features.length, ({ opacity = 1 }) =>
    opacity > 0 && opacity < 1 ? opacity : undefined,
  );
