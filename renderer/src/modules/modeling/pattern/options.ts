/*
 * Supplies the prompt and the badges of the pattern tool. The badges for type and axis go with
 * either kind of pattern, and the others depend on the kind. Each choice yields a new `pattern`
 * for the draft, derived by the functions of changes.ts from the pattern that the badges were
 * built with.
 */
import type { CircularPattern, LinearPattern } from "#foundation/model/feature-kinds/modeling/pattern.ts";
import { choiceBadge } from "#store/tools/choice-badge.ts";
import type { DraftBadge, DraftMeta } from "#store/tools/draft-tool.ts";

import { axisChoice } from "../axes-and-planes/axis-option.ts";

import {
  COPIES_LABELS,
  patternAxis,
  patternOfKind,
  withAngleMode,
  withAxis,
  withCopies,
  withDirections,
  withSpacingMode,
} from "./changes.ts";
import type { PatternDraft } from "./draft.ts";

type Badges = readonly DraftBadge<PatternDraft>[];

const PROMPTS = {
  linear:
    "Drag the arrow or type count and spacing. Click an edge or a world axis for the direction, a sketch to pattern it too.",
  circular:
    "Drag the arc or type count and angle. Click an edge or a world axis for the axis, a sketch to pattern it too.",
};

export const patternMeta = ({ pattern }: PatternDraft): DraftMeta => ({
  label: "Pattern",
  shortcut: "",
  prompt: PROMPTS[pattern.kind],
});

export const patternBadges = ({ pattern }: PatternDraft): Badges => [
  choiceBadge({
    ariaLabel: "Pattern type",
    label: "Type",
    value: pattern.kind,
    labels: { linear: "Linear", circular: "Circular" },
    // Only the count survives a change of type: a row of 3 becomes 3 copies round world Z over
    // 360°, whatever its spacing and direction were.
    choose: (kind) => ({ pattern: patternOfKind(pattern, kind) }),
  }),
  choiceBadge({
    ariaLabel: pattern.kind === "linear" ? "Pattern direction" : "Pattern axis",
    label: pattern.kind === "linear" ? "Direction" : "Axis",
    value: axisChoice(patternAxis(pattern)),
    labels: { X: "X", Y: "Y", Z: "Z" },
    // Only world axes are offered here; an edge becomes the axis through a pick. On a linear
    // pattern this sets the first direction.
    choose: (axis) => ({ pattern: withAxis(pattern, { kind: "world", axis }) }),
  }),
  ...(pattern.kind === "linear" ? linearBadges(pattern) : circularBadges(pattern)),
];

/**
 * A missing `spacingMode` shows as "spacing", which is also how withSpacingMode stores that mode.
 */
const linearBadges = (pattern: LinearPattern): Badges => [
  choiceBadge({
    ariaLabel: "Pattern spacing",
    label: "Distance",
    value: pattern.spacingMode ?? "spacing",
    labels: { spacing: "Spacing", total: "Total" },
    usual: "spacing",
    choose: (mode) => ({ pattern: withSpacingMode(pattern, mode) }),
  }),
  choiceBadge({
    ariaLabel: "Pattern directions",
    label: "Directions",
    value: (pattern.third && "three") ?? (pattern.second ? "two" : "one"),
    labels: { one: "One", two: "Two", three: "Three" },
    usual: "one",
    // The evaluation is needed to find where the present directions point, so that a new one can
    // run across them.
    choose: (directions, _, evaluation) => ({ pattern: withDirections(pattern, directions, evaluation) }),
  }),
];

/**
 * Here a missing mode means the total, the other way round than for the distance of a linear
 * pattern.
 */
const circularBadges = (pattern: CircularPattern): Badges => [
  choiceBadge({
    ariaLabel: "Pattern angle",
    label: "Angle",
    value: pattern.angleMode ?? "total",
    labels: { total: "Total angle", spacing: "Angle between" },
    usual: "total",
    // The number changes with the mode so that the copies can stay: 4 copies over a total of 90°
    // become 30° between them.
    choose: (mode) => ({ pattern: withAngleMode(pattern, mode) }),
  }),
  choiceBadge({
    ariaLabel: "Pattern copies",
    label: "Copies",
    value: pattern.uniform ? "uniform" : "rotated",
    labels: COPIES_LABELS,
    usual: "rotated",
    choose: (copies) => ({ pattern: withCopies(pattern, copies) }),
  }),
];
