/*
 * Lists the rows of a pattern step in the history, where each edit yields a patch with the whole
 * new pattern. A linear pattern has a count and a distance for each direction, a circular one a
 * count, an angle and the choice of copies. Both end with a note on the axis, which for a linear
 * pattern names the first direction only.
 */
import type {
  CircularPattern,
  LinearPattern,
  PatternFeature,
} from "#foundation/model/feature-kinds/modeling/pattern.ts";
import { MAX_PATTERN_COUNT } from "#foundation/model/sketch/sketch.ts";
import { stepChoice } from "#interface/history-cards/common-rows.ts";
import { axisWords } from "#interface/history-cards/reference-words.ts";
import type { NumberRow, StepRow } from "#interface/history-cards/step-row.ts";

import { COPIES_LABELS, directionsOf, withCopies, type Pattern } from "./changes.ts";

export const patternRows = (step: PatternFeature): readonly StepRow[] =>
  step.pattern.kind === "linear" ? linearRows(step.pattern) : circularRows(step, step.pattern);

/**
 * Unlike the handles, which clamp a count, this row refuses one that is out of range and says why.
 */
const countRow = (label: string, value: number, least: number, withCount: (count: number) => Pattern): NumberRow => ({
  label,
  unit: "",
  value,
  // The check below rounds in the same way: with a least count of 2, 1.5 is stored as 2, while 1.4
  // is refused.
  patch: (count) => ({ pattern: withCount(Math.round(count)) }),
  // The pattern would fail, and steps on its copies couldn't tell later which ones they had.
  refuse: (count) =>
    Math.round(count) < least || Math.round(count) > MAX_PATTERN_COUNT
      ? `Enter a count from ${least} to ${MAX_PATTERN_COUNT}.`
      : undefined,
});

const linearRows = (pattern: LinearPattern): readonly StepRow[] => [
  ...directionsOf(pattern).flatMap(({ number, row, changed }): readonly NumberRow[] => {
    // The first direction goes without a number: "Count", then "Count 2" and "Count 3".
    const suffix = number === 1 ? "" : ` ${number}`;
    return [
      countRow(`Count${suffix}`, row.count, number === 1 ? 2 : 1, (count) => changed({ count })),
      {
        label: `${pattern.spacingMode === "total" ? "Total length" : "Spacing"}${suffix}`,
        unit: "mm",
        value: row.spacing,
        // The number is stored as typed, in the mode that the pattern has; the label tells whether
        // it is a step or a whole length.
        patch: (spacing) => ({ pattern: changed({ spacing }) }),
      },
    ];
  }),
  { note: `Linear along the ${axisWords(pattern.direction)}` },
];

const circularRows = (step: PatternFeature, pattern: CircularPattern): readonly StepRow[] => [
  countRow("Count", pattern.count, 2, (count) => ({ ...pattern, count })),
  {
    label: pattern.angleMode === "spacing" ? "Angle between" : "Total angle",
    unit: "°",
    value: pattern.angle,
    // Read as the whole sweep unless `angleMode` is "spacing".
    patch: (angle) => ({ pattern: { ...pattern, angle } }),
  },
  stepChoice(step, {
    label: "Copies",
    purpose: "copies",
    value: pattern.uniform ? "uniform" : "rotated",
    labels: COPIES_LABELS,
    choose: (copies) => ({ pattern: withCopies(pattern, copies) }),
  }),
  { note: `Circular about the ${axisWords(pattern.axis)}` },
];
