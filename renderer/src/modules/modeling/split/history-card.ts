/*
 * Builds the rows that a split step shows in the History: what splits, how many bodies, and
 * whether the original stays. The wording of mixed elements comes from the same summary as the
 * tool's badge.
 */
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { SplitFeature } from "#foundation/model/feature-kinds/modeling/split.ts";
import { stepChoice } from "#interface/history-cards/common-rows.ts";
import { planeReferenceNote } from "#interface/history-cards/reference-words.ts";
import type { StepRow } from "#interface/history-cards/step-row.ts";
import type { DocumentFields } from "#store/document/document-state.ts";

import { splitElementSummary } from "./elements.ts";

/**
 * The step's own body is not in `bodyIds`, hence the 1 added: two more bodies read "3 bodies
 * split".
 */
export const splitRows = (step: SplitFeature, { features }: Pick<DocumentFields, "features">): readonly StepRow[] => [
  splitterRow(step, features),
  ...(step.bodyIds ? [{ note: `${step.bodyIds.length + 1} bodies split` }] : []),
  stepChoice(step, {
    label: "Original",
    purpose: "keep original",
    value: step.keepOriginal ? "keep" : "split",
    labels: { split: "Split it", keep: "Keep" },
    // "split" gives undefined, not false.
    choose: (original) => ({ keepOriginal: original === "keep" || undefined }),
  }),
];

/**
 * The plane comes last because a step with a `surface` carries a plane as well.
 */
function splitterRow({ elements, profile, surface, plane }: SplitFeature, features: readonly FeatureRecord[]): StepRow {
  if (elements) return { note: `Split with ${splitElementSummary(elements, "whole face")}` };
  if (profile) return { note: "With a sketch profile, through the body" };
  return surface ? { note: "Along the whole cylinder of a face" } : planeReferenceNote(plane, features);
}
