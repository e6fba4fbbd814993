/*
 * Shows a mirror step in the History card as its mirror, its choice about the original and its
 * objects.
 */
import type { MirrorFeature } from "#foundation/model/feature-kinds/modeling/mirror.ts";
import { stepChoice } from "#interface/history-cards/common-rows.ts";
import { axisWords, planeReferenceNote } from "#interface/history-cards/reference-words.ts";
import type { StepRow } from "#interface/history-cards/step-row.ts";
import type { DocumentFields } from "#store/document/document-state.ts";

import { mirroredObjectsText } from "./options.ts";

/**
 * The axis is tested first, because a step with an axis still has a plane, which is then ignored
 * and would mislead if shown.
 */
export const mirrorRows = (step: MirrorFeature, { features }: Pick<DocumentFields, "features">): readonly StepRow[] => [
  step.axis ? { note: `About the ${axisWords(step.axis)}` } : planeReferenceNote(step.plane, features),
  stepChoice(step, {
    label: "Original",
    purpose: "keep original",
    value: step.keepOriginal ? "keep" : "move",
    labels: { keep: "Keep", move: "Mirror in place" },
    choose: (original) => ({ keepOriginal: original === "keep" }),
  }),
  { note: mirroredObjectsText(step) },
];
