import type { FeatureRecord } from "#foundation/model/document/project-document.ts";

const activeLists = new WeakMap<readonly FeatureRecord[], Map<string, readonly FeatureRecord[]>>();

/**
 * The steps before the rollback bar. The same list and bar give the very same list, by which evaluations are
 * remembered.
 */
export function activeFeatures(
  features: readonly FeatureRecord[],
  rollbackBefore: string | null,
): readonly FeatureRecord[] {
  if (rollbackBefore === null) return features;
  let byBar = activeLists.get(features);
  if (!byBar) activeLists.set(features, (byBar = new Map<string, readonly FeatureRecord[]>()));
  let active = byBar.get(rollbackBefore);
  if (!active) {
    const end = features.findIndex(({ id }) => id === rollbackBefore);
    active = end < 0 ? features : features.slice(0, end);
    byBar.set(rollbackBefore, active);
  }
  return active;
}
