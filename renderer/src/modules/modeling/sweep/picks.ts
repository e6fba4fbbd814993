/*
 * Turns a click on the model into a new path for the sweep draft. `pathAfter` works out the path
 * from the clicked piece and gives null where the click must change nothing; `acceptSweepPick`
 * then returns the same draft object.
 */
import { toggleId, toggleListItem } from "#foundation/basics/values/toggle-item.ts";
import { withFields } from "#foundation/basics/values/with-fields.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findSketch } from "#foundation/model/evaluation/find-topology.ts";
import type { PathRef } from "#foundation/model/feature-kinds/path-ref.ts";
import { isSameRef } from "#foundation/model/references/face-and-edge-refs.ts";
import type { DraftPick } from "#store/tools/draft-pick.ts";
import { pickedEdgeRef } from "#store/tools/picked-references.ts";

import type { SweepDraft } from "./draft.ts";

/** Clicks change only the path. */
export function acceptSweepPick(draft: SweepDraft, pick: DraftPick, evaluation: EvaluationResult): SweepDraft {
  const path = pathAfter(draft, pick, evaluation);
  return path ? withFields(draft, { path }) : draft;
}

/** A piece that doesn't belong with the others begins a new path; the last piece can't be taken away. */
function pathAfter({ profile, path }: SweepDraft, pick: DraftPick, evaluation: EvaluationResult): PathRef | null {
  if (pick.kind === "sketchLine") {
    const { featureId, entityId } = pick;
    // Curves add up only within one sketch. With curves 1 and 2 of one sketch picked, clicking
    // curve 5 of another starts from an empty list and gives just 5.
    const curves = toggleId(path.kind === "sketchCurves" && path.featureId === featureId ? path.curves : [], entityId);
    return curves.length > 0 ? { kind: "sketchCurves", featureId, curves } : null;
  }
  if (pick.kind === "sketchProfile") {
    // A pick without a region key takes the sketch's first profile. If there is none either, the
    // region stays undefined and the path is kept.
    const { featureId, regionKey: region = findSketch(evaluation, featureId)?.profiles[0]?.key } = pick;
    const isOwnSketch = profile.kind === "sketch" && profile.featureId === featureId;
    return region === undefined || isOwnSketch ? null : { kind: "sketch", featureId, region };
  }
  const edge = pickedEdgeRef(pick, evaluation);
  // Edge refs are objects, so `isSameRef` finds the one to take out. A pick that gives no edge
  // ends in an empty list and so in null.
  const edges = edge ? toggleListItem(path.kind === "edges" ? path.edges : [], edge, isSameRef) : [];
  return edges.length > 0 ? { kind: "edges", edges } : null;
}
