/*
 * Gives the sweep its handles in the view: an arrow for the length of a straight path, and chips
 * for twist and end scale beside the profile. Each handle turns a typed or dragged value into a
 * changed draft and keeps it within limits. Default values are stored as undefined, so the step
 * stays free of them.
 */
import { clamp } from "#foundation/basics/math/clamp.ts";
import { vecDistance, vecNormalize, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { withFields } from "#foundation/basics/values/with-fields.ts";
import { MIN_FEATURE_SIZE } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { profileOutline, type ProfileOutline } from "#foundation/model/evaluation/profile-outline.ts";
import { MAX_SWEEP_SCALE, MAX_SWEEP_TWIST, MIN_SWEEP_SCALE } from "#foundation/model/feature-kinds/modeling/sweep.ts";
import type { PathRef } from "#foundation/model/feature-kinds/path-ref.ts";
import type { DraftHandle } from "#store/tools/draft-tool.ts";
import { HANDLE_REACH } from "#store/tools/handle-sizes.ts";

import { perpendicularOf, pointAlong } from "../axes-and-planes/about-axis.ts";

import type { SweepDraft } from "./draft.ts";

/**
 * The one kind of path whose length can be set; the others follow existing geometry.
 */
export type StraightPath = Extract<PathRef, { readonly kind: "line" }>;

/**
 * Start and end at the same point have no direction to normalize, so Z stands in.
 */
const directionOf = ({ start, end }: StraightPath): Vec3 =>
  vecDistance(start, end) > 1e-9 ? vecNormalize(vecSub(end, start)) : [0, 0, 1];

/** Never so short that it loses its direction. */
export const withLength = (path: StraightPath, length: number): StraightPath => ({
  ...path,
  end: pointAlong(path.start, directionOf(path), Math.max(MIN_FEATURE_SIZE, length)),
});

export function sweepHandles(draft: SweepDraft, evaluation: EvaluationResult): readonly DraftHandle<SweepDraft>[] {
  const outline = profileOutline(evaluation, draft.profile);
  // Typed digits go to the first handle, and the prompt of a straight path asks for its length.
  return [
    ...(draft.path.kind === "line" ? [lengthHandle(draft.path)] : []),
    ...(outline ? profileChips(draft, outline) : []),
  ];
}

/**
 * The arrow is drawn at least `HANDLE_REACH` long so that a short path can still be grabbed;
 * `value` remains the true length.
 */
function lengthHandle(path: StraightPath): DraftHandle<SweepDraft> {
  const length = vecDistance(path.start, path.end);
  return {
    kind: "linear",
    id: "length",
    label: "Path length",
    unit: "mm",
    value: length,
    base: path.start,
    dir: directionOf(path),
    length: Math.max(length, HANDLE_REACH),
    // A length of 0 or less becomes `MIN_FEATURE_SIZE`.
    apply: (draft, value) => withFields(draft, { path: withLength(path, value) }),
  };
}

function profileChips(
  { orientation, twist = 0, scale = 1 }: SweepDraft,
  { center, normal }: ProfileOutline,
): readonly DraftHandle<SweepDraft>[] {
  // Sits 6 mm to one side of the centre; the scale chip sits 6 mm to the other, so they don't
  // overlap.
  const twistChip: DraftHandle<SweepDraft> = {
    kind: "chip",
    id: "twist",
    label: "Twist",
    unit: "deg",
    value: twist,
    at: pointAlong(center, perpendicularOf(normal), 6),
    // A twist of 0 is falsy and becomes undefined.
    apply: (draft, value) => withFields(draft, { twist: clamp(value, -MAX_SWEEP_TWIST, MAX_SWEEP_TWIST) || undefined }),
  };
  const scaleChip: DraftHandle<SweepDraft> = {
    kind: "chip",
    id: "scale",
    label: "End scale",
    unit: "ratio",
    value: scale,
    at: pointAlong(center, perpendicularOf(normal), -6),
    // Tests for 1 rather than for a falsy value, since 1 is what "no scaling" means here.
    apply: (draft, value) =>
      withFields(draft, { scale: value === 1 ? undefined : clamp(value, MIN_SWEEP_SCALE, MAX_SWEEP_SCALE) }),
  };
  // A profile kept parallel to itself gets no twist chip.
  return orientation === "parallel" ? [scaleChip] : [twistChip, scaleChip];
}
