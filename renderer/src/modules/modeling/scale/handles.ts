/*
 * Builds the handles that set a scaling by size or by factor. A typed size is divided by the
 * unscaled size of the bodies, and the ratio is clamped and stored as the factor. Bodies without
 * bounds get no handles.
 */
import { clamp } from "#foundation/basics/math/clamp.ts";
import { roundTo } from "#foundation/basics/math/round-to.ts";
import { round3 } from "#foundation/basics/math/round3.ts";
import { vecSub, withComponent } from "#foundation/basics/math/vec3.ts";
import { withFields } from "#foundation/basics/values/with-fields.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { bodiesBounds, type Bounds } from "#foundation/model/evaluation/visible-bounds.ts";
import { MAX_SCALE_FACTOR, MIN_SCALE_FACTOR } from "#foundation/model/feature-kinds/modeling/scale.ts";
import type { DraftHandle } from "#store/tools/draft-tool.ts";
import { HANDLE_REACH } from "#store/tools/handle-sizes.ts";

import type { ScaleDraft } from "./draft.ts";

const AXES = [0, 1, 2] as const;

/**
 * NaN and infinite input become 1, which leaves the size unchanged.
 */
const clampScaleFactor = (value: number): number =>
  Number.isFinite(value) ? clamp(value, MIN_SCALE_FACTOR, MAX_SCALE_FACTOR) : 1;

/** Per axis there is an arrow for each size; else one for the longest, and the factor. */
export function scaleHandles(shown: ScaleDraft, evaluation: EvaluationResult): readonly DraftHandle<ScaleDraft>[] {
  const bounds = bodiesBounds(evaluation, shown.bodyIds);
  if (!bounds) return [];
  if (shown.factors) return AXES.map((axis) => sizeArrow(shown, bounds, axis));
  const sizes = vecSub(bounds.max, bounds.min);
  // The strict comparison keeps the earlier axis on a tie, so sizes 10, 10, 5 give X.
  const longest = AXES.reduce((best, axis) => (sizes[axis] > sizes[best] ? axis : best));
  return [
    sizeArrow(shown, bounds, longest),
    {
      kind: "chip",
      id: "factor",
      label: "Scale factor",
      prefix: "×",
      unit: "ratio",
      value: shown.factor,
      at: vecSub(shown.center, [0, 0, 6]),
      apply: (draft, value) => withFields(draft, { factor: clampScaleFactor(value) }),
    },
  ];
}

/**
 * Shows the size after scaling: 30 mm at factor 2 reads 60. The arrow starts at the scale centre
 * and reaches 6 mm past the scaled far side, or HANDLE_REACH if that is longer.
 */
function sizeArrow(shown: ScaleDraft, { min, max }: Bounds, axis: 0 | 1 | 2): DraftHandle<ScaleDraft> {
  const size = max[axis] - min[axis];
  const factor = shown.factors?.[axis] ?? shown.factor;
  const letter = "XYZ".charAt(axis);
  return {
    kind: "linear",
    id: `size${axis}`,
    label: `Scaled size ${letter}`,
    prefix: letter,
    unit: "mm",
    value: round3(size * factor),
    base: shown.center,
    dir: withComponent([0, 0, 0], axis, 1),
    length: Math.max(HANDLE_REACH, (max[axis] - shown.center[axis]) * factor + 6),
    apply(draft, value) {
      // A flat extent has no ratio, and a ratio that rounds to zero would collapse the body, so
      // both leave the draft untouched.
      if (size <= 1e-9 || round3(value / size) === 0) return draft;
      // With fewer decimals the body would miss the size that was typed.
      const ratio = clampScaleFactor(roundTo(value / size, 9));
      // Per axis, just this axis changes; in uniform mode the ratio scales all three.
      return withFields(
        draft,
        draft.factors ? { factors: withComponent(draft.factors, axis, ratio) } : { factor: ratio },
      );
    },
  };
}
