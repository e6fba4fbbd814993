/*
 * Builds the number rows for a pattern's two counts and its angle from one table of labels and
 * limits, and reports a committed number as a change to that field alone.
 */
import { MAX_PATTERN_COUNT } from "#foundation/model/sketch/sketch.ts";
import type { PatternChanges } from "#foundation/sketch-edit/copy/edit-pattern.ts";
import type { NumberOption } from "#interface/ui-modules/tool-option.ts";

export const PATTERN_KIND_NAMES = { linear: "Linear", circular: "Circular" } as const;

/**
 * Shared by both counts, so that they keep the same limits.
 */
const COUNT = { unit: "", min: 2, max: MAX_PATTERN_COUNT, integer: true };

const FIELDS = {
  count: { label: "Count", ariaLabel: "Pattern count", ...COUNT },
  count2: { label: "Count 2", ariaLabel: "Pattern count, second direction", ...COUNT },
  angle: { label: "Angle", ariaLabel: "Pattern angle", unit: "°", min: -360, max: 360 },
};

/** A number of a pattern, be it still in the making or selected in the sketch. */
export const patternRow = (
  field: keyof PatternChanges,
  value: number,
  change: (changes: PatternChanges) => void,
): NumberOption => ({
  kind: "number",
  id: field,
  ...FIELDS[field],
  value,
  // The key is computed: 4 committed in the `count2` row arrives as `{ count2: 4 }`.
  onCommit: (typed) => change({ [field]: typed }),
});
