import { operationTargets } from "#store/tools/draft-operation.ts";
import { defineDraftTool } from "#store/tools/draft-tools.ts";

import { createSweepDraft, sweepStep, type SweepDraft } from "./draft.ts";
import { sweepHandles } from "./handles.ts";
import { sweepBadges, sweepMeta } from "./options.ts";
import { acceptSweepPick } from "./picks.ts";

export const sweepTool = defineDraftTool<SweepDraft>({
  module: "modeling",
  kinds: ["sweep"],
  createDraft: (_, source) => createSweepDraft(source),
  acceptPick: acceptSweepPick,
  toFeature: sweepStep,
  meta: sweepMeta,
  badges: sweepBadges,
  handles: sweepHandles,
  modifiedBodyIds: operationTargets,
  picksSketchCurves: () => true,
});
