import type { FeatureRecord } from "../document/project-document.ts";

import { followRegions, type FollowingStep } from "./follow-regions.ts";
import { leaveNewHolesOpen } from "./leave-new-holes-open.ts";

/** What an edit in the window changes in the steps on the sketch. */
export const afterSketchEdit = (
  features: readonly FeatureRecord[],
  edited: FeatureRecord,
): readonly FollowingStep[] => [...leaveNewHolesOpen(features, edited), ...followRegions(features, edited)];
