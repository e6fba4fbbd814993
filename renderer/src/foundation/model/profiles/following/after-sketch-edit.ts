import type { FeatureRecord } from "../../document/project-document.ts";

import { followRegions, withFollowing, type FollowingStep } from "./follow-regions.ts";
import { leaveNewHolesOpen } from "./leave-new-holes-open.ts";

/** What an edit in the window changes in the steps on the sketch. */
export function afterSketchEdit(features: readonly FeatureRecord[], edited: FeatureRecord): readonly FollowingStep[] {
  const following = followRegions(features, edited);
  return [...following, ...leaveNewHolesOpen(withFollowing(features, following), edited)];
}
