import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { leaveNewHolesOpen } from "#foundation/model/profiles/leave-new-holes-open.ts";
import { createStore } from "#store/observable.ts";

/**
 * The sketch that is being edited, as the step that finishing it now would leave; null without one, and while it has
 * nothing new. Saving writes it into the file, and unsaved work in it counts like any other.
 */
export const openSketchStore = createStore<{ readonly step: FeatureRecord | null }>(() => ({ step: null }));

interface Steps {
  readonly features: readonly FeatureRecord[];
  readonly rollbackBefore: string | null;
}

/** The document's steps with that sketch in its place; a new one stands before the rollback bar, as new steps do. */
export function withOpenSketch({ features, rollbackBefore }: Steps): readonly FeatureRecord[] {
  const { step } = openSketchStore.getState();
  if (!step) return features;
  const at = features.findIndex(({ id }) => id === step.id);
  if (at >= 0) {
    const profiles = new Map(leaveNewHolesOpen(features, step).map(({ id, profile }) => [id, profile]));
    return features.with(at, step).map((feature) => withProfile(feature, profiles.get(feature.id)));
  }
  const bar = features.findIndex(({ id }) => id === rollbackBefore);
  return features.toSpliced(bar < 0 ? features.length : bar, 0, step);
}

const withProfile = (feature: FeatureRecord, profile: object | undefined): FeatureRecord =>
  profile ? { ...feature, profile } : feature;
