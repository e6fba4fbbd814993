/*
 * Puts the sweep tool together from the neighbouring modules for its draft, picks, badges, handles
 * and way, and hands it to `defineDraftTool`.
 */
import { operationTargets } from "#store/tools/draft-operation.ts";
import { defineDraftTool } from "#store/tools/draft-tools.ts";

import { settledOperation } from "../operation/settled-operation.ts";

import { createSweepDraft, sweepStep, type SweepDraft } from "./draft.ts";
import { sweepHandles } from "./handles.ts";
import { sweepBadges, sweepMeta } from "./options.ts";
import { acceptSweepPick } from "./picks.ts";
import { sweepWay } from "./way.ts";

export const sweepTool = defineDraftTool<SweepDraft>({
  module: "modeling",
  kinds: ["sweep"],
  createDraft: (_, source) => createSweepDraft(source),
  acceptPick: acceptSweepPick,
  // The way is passed as a function, so the path is sampled only if `settledOperation` calls it.
  // The profile is the one thing listed as the source of the shape.
  settle: (draft, source) => settledOperation(draft, [draft.profile], source, () => sweepWay(draft, source.evaluation)),
  toFeature: sweepStep,
  meta: sweepMeta,
  badges: sweepBadges,
  handles: sweepHandles,
  modifiedBodyIds: operationTargets,
  picksSketchCurves: () => true,
});
