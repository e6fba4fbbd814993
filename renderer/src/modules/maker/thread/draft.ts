/*
 * Creates and updates the draft of a thread, and turns its fields into a step. A draft starts from
 * a selected cylindrical face, whose dimensions suggest a size. Another pick moves the draft to
 * that face and may suggest a new size, unless the user has set one. The fields type is kept apart
 * from the draft so that threadFeature can be used without one.
 */
import { withFields } from "#foundation/basics/values/with-fields.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { faceRefAt } from "#foundation/model/evaluation/find-topology.ts";
import type { ThreadFeature } from "#foundation/model/feature-kinds/maker/threads.ts";
import type { ThreadDesignation } from "#foundation/model/maker/thread-sizes.ts";
import type { FeatureDraft } from "#store/tools/active-tool.ts";
import type { DraftPick } from "#store/tools/draft-pick.ts";
import type { DraftCreation, DraftSource, StepIdentity } from "#store/tools/draft-tool.ts";
import { pickedFaceRef } from "#store/tools/picked-references.ts";

import { CUSTOM_THREAD, suitingThread } from "./sizes.ts";
import { threadCylinderInfo } from "./thread-cylinder.ts";

export type ThreadFields = ThreadDesignation &
  Pick<
    ThreadFeature,
    | "face"
    | "length"
    | "flip"
    | "leftHanded"
    | "starts"
    | "fit"
    | "allowance"
    | "chamfer"
    | "modelled"
    | "keepsFlatFaces"
  >;

/**
 * Adds to the fields what matters during editing; sizeLocked is not written to the step.
 */
export interface ThreadDraft extends FeatureDraft, ThreadFields {
  readonly kind: "thread";
  /** The user chose the size, so another cylinder keeps it. */
  readonly sizeLocked?: boolean;
}

export function createThreadDraft({ selection, evaluation }: DraftSource): DraftCreation<ThreadDraft> {
  const item = selection.find((each) => each.kind === "face");
  const face = item && faceRefAt(evaluation, item.bodyId, item.faceKey);
  // The optional chaining lets one check cover no selected face, a face that cannot be resolved,
  // and a face that is not a cylinder.
  if (face?.signature.surface !== "cylinder") {
    return {
      ok: false,
      reason: "Select a cylindrical face: a boss for an external thread, a hole for an internal one.",
    };
  }
  const cylinder = threadCylinderInfo(evaluation, face);
  // M8 is the fallback both when the cylinder cannot be read and when no metric size suits it.
  const size = (cylinder && suitingThread("metric", cylinder)) ?? { family: "metric", size: "M8" };
  return {
    ok: true,
    draft: {
      kind: "thread",
      face,
      ...size,
      length: { kind: "full" },
      fit: "normal",
      modelled: true,
      keepsFlatFaces: true,
    },
  };
}

export function acceptThreadPick(draft: ThreadDraft, pick: DraftPick, evaluation: EvaluationResult): ThreadDraft {
  const face = pickedFaceRef(pick, evaluation);
  // Anything but a cylinder leaves the draft as it was, the same object included.
  if (face?.signature.surface !== "cylinder") return draft;
  // With a locked size the cylinder is not even measured; suiting is then null, spreading it adds
  // nothing, and the face alone changes.
  const cylinder = draft.sizeLocked ? null : threadCylinderInfo(evaluation, face);
  // A custom draft has no table of sizes to search, so it is matched against the metric ones.
  const suiting = cylinder && suitingThread(draft.family === "custom" ? "metric" : draft.family, cylinder);
  return withFields(draft, { face, ...suiting });
}

/** What is as usual is left out. */
export function threadFeature(fields: ThreadFields, identity: StepIdentity): ThreadFeature {
  const { face, family, size, length, flip, leftHanded, starts = 1, fit, chamfer, modelled, keepsFlatFaces } = fields;
  // Supplies the custom numbers for fields that have none, so a custom step is written complete.
  const {
    diameter = CUSTOM_THREAD.diameter,
    pitch = CUSTOM_THREAD.pitch,
    allowance = CUSTOM_THREAD.allowance,
  } = fields;
  // A custom size gets its name from its numbers: diameter 10 and pitch 1.5 give "10x1.5". For a
  // standard family, diameter and pitch are left out, so stale custom values do not end up in the
  // step. The chamfer is stored when it is false, since leaving it out means that there is one.
  return {
    ...identity,
    suppressed: false,
    kind: "thread",
    face,
    family,
    ...(family === "custom" ? { size: `${diameter}x${pitch}`, diameter, pitch } : { size }),
    length,
    ...(flip && { flip }),
    ...(leftHanded && { leftHanded }),
    ...(starts !== 1 && { starts }),
    fit,
    ...(fit === "custom" && { allowance }),
    ...(chamfer === false && { chamfer }),
    modelled,
    ...(keepsFlatFaces && { keepsFlatFaces }),
  };
}
