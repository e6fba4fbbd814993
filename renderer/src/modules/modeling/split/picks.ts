/*
 * Works a click into the split draft. A body click changes which bodies are split; another click
 * changes what splits them, and one that yields no element leaves the draft as it was.
 */
import { toggleId } from "#foundation/basics/values/toggle-item.ts";
import { nonEmpty, withFields } from "#foundation/basics/values/with-fields.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { SplitElement } from "#foundation/model/feature-kinds/modeling/split.ts";
import type { DraftPick } from "#store/tools/draft-pick.ts";

import { BY_PLANE, splittingBy, type SplitDraft } from "./draft.ts";
import { splitElementOfPick, toggleSplitElement } from "./elements.ts";

/** The first element takes the place of the world plane; later ones split together with it. */
export function acceptSplitPick(
  draft: SplitDraft,
  pick: DraftPick,
  evaluation: EvaluationResult,
  features: readonly FeatureRecord[],
): SplitDraft {
  if (pick.kind === "body") {
    if (pick.bodyId === draft.bodyId) return draft;
    return withFields(draft, { bodyIds: nonEmpty(toggleId(draft.bodyIds ?? [], pick.bodyId)) });
  }
  const element = splitElementOfPick(pick, evaluation, features);
  if (!element) return draft;
  const current = currentSplitElements(draft);
  // A lone first element is stored by `splittingBy`, not as a list.
  if (current.length === 0) return withFields(draft, splittingBy(element));
  // A profile P followed by a face F gives the list P, F; clicking P again leaves F.
  const elements = nonEmpty(toggleSplitElement(current, element));
  // Clicking the last datum again keeps it as the splitter instead of going back to the default
  // plane.
  const isLastDatum = !elements && pick.kind === "datum";
  return withFields(draft, { ...BY_PLANE, ...(isLastDatum ? splittingBy(element) : { elements }) });
}

/**
 * Brings the single-splitter forms into list form. A world plane counts as nothing, so the first
 * element replaces it.
 */
function currentSplitElements({ elements, profile, surface, plane }: SplitDraft): readonly SplitElement[] {
  if (elements) return elements;
  if (profile) return [{ kind: "profile", profile }];
  if (surface) return [{ kind: "face", face: surface }];
  return plane.kind === "plane" ? [] : [{ kind: "plane", plane }];
}
