import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { afterSketchEdit } from "#foundation/model/profiles/following/after-sketch-edit.ts";
import { withFollowing } from "#foundation/model/profiles/following/follow-regions.ts";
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
  if (at >= 0) return withFollowing(features.with(at, step), afterSketchEdit(features, step));
  const bar = features.findIndex(({ id }) => id === rollbackBefore);
  return features.toSpliced(bar < 0 ? features.length : bar, 0, step);
}
