/*
 * Derives one pattern from another: of the other kind, about another axis, in another mode, or
 * with more or fewer directions. The handles, the history card and the badges call these functions
 * and put the result into the draft or the step. A linear pattern holds its first direction in its
 * own fields and the further ones in `second` and `third`; directionsOf evens out that difference.
 */
import { roundTo } from "#foundation/basics/math/round-to.ts";
import { round3 } from "#foundation/basics/math/round3.ts";
import { vecCross, vecDot, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { withFields } from "#foundation/basics/values/with-fields.ts";
import { axisLine } from "#foundation/model/evaluation/axis-line.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { CircularPattern, LinearPattern, PatternRow } from "#foundation/model/feature-kinds/modeling/pattern.ts";
import { axisVector, WORLD_AXES, type AxisRef } from "#foundation/model/references/axis-refs.ts";

export type Pattern = LinearPattern | CircularPattern;

export const patternAxis = (pattern: Pattern): AxisRef =>
  pattern.kind === "linear" ? pattern.direction : pattern.axis;

/**
 * The second and third direction of a linear pattern stay as they are.
 */
export const withAxis = (pattern: Pattern, axis: AxisRef): Pattern =>
  pattern.kind === "linear" ? { ...pattern, direction: axis } : { ...pattern, axis };

/** Keeps only the count. */
export const patternOfKind = ({ count }: Pattern, kind: Pattern["kind"]): Pattern =>
  kind === "linear"
    ? { kind, direction: { kind: "world", axis: "X" }, count, spacing: 20 }
    : { kind, axis: { kind: "world", axis: "Z" }, count: Math.max(count, 2), angle: 360 };

/** One direction of a linear pattern, and the pattern with other values for it. */
export interface Direction {
  /**
   * Selects the names, ids and least count for the direction; 1 is the pattern itself.
   */
  readonly number: 1 | 2 | 3;
  readonly row: PatternRow;
  /**
   * Returns the whole pattern, built from the one that directionsOf was given, with only this
   * direction changed.
   */
  readonly changed: (changes: Partial<PatternRow>) => LinearPattern;
}

export function directionsOf(pattern: LinearPattern): readonly Direction[] {
  const further = (field: "second" | "third", number: 2 | 3): readonly Direction[] => {
    const row = pattern[field];
    return row ? [{ number, row, changed: (changes) => ({ ...pattern, [field]: { ...row, ...changes } }) }] : [];
  };
  // The pattern itself serves as the first row, since it carries direction, count and spacing at
  // its top level.
  return [
    { number: 1, row: pattern, changed: (changes) => ({ ...pattern, ...changes }) },
    ...further("second", 2),
    ...further("third", 3),
  ];
}

/**
 * Five copies have four gaps. A row of one counts as having one gap, so that dividing by the
 * result never divides by zero.
 */
export const gapsOf = ({ count }: { readonly count: number }): number => Math.max(1, count - 1);

/** From the other mode; the copies stay where they are. */
export function withSpacingMode(pattern: LinearPattern, mode: "spacing" | "total"): LinearPattern {
  const { second, third } = pattern;
  // Five copies with a spacing of 20 get a total of 80, and 80 / 4 leads back to 20. The present
  // mode isn't checked: asking for the mode that the pattern already has would scale the spacing
  // again.
  const spacingOf = (row: PatternRow): number =>
    roundTo(mode === "total" ? row.spacing * gapsOf(row) : row.spacing / gapsOf(row), 9);
  return withFields(pattern, {
    spacing: spacingOf(pattern),
    spacingMode: mode === "total" ? mode : undefined,
    second: second && { ...second, spacing: spacingOf(second) },
    third: third && { ...third, spacing: spacingOf(third) },
  });
}

/** From the other mode; the copies stay where they are. */
export function withAngleMode(pattern: CircularPattern, mode: "spacing" | "total"): CircularPattern {
  const { angle, count } = pattern;
  if (mode === "total") {
    // Six copies 60° apart become a total of 300, not 360, since the last copy stands at 300. More
    // than 360 is cut to 360.
    return withFields(pattern, { angle: round3(Math.min(360, angle * gapsOf(pattern))), angleMode: undefined });
  }
  // On a full circle the gap from the last copy back to the first counts too: 360 over 6 copies
  // gives 60. On a part of it, 90 over 4 copies gives 30.
  const isFullCircle = Math.abs(angle) >= 360 - 1e-9;
  return { ...pattern, angle: round3(isFullCircle ? 360 / count : angle / gapsOf(pattern)), angleMode: mode };
}

/** A new direction runs along the world axis that is most across the others. */
export function withDirections(
  pattern: LinearPattern,
  directions: "one" | "two" | "three",
  evaluation: EvaluationResult,
): LinearPattern {
  if (directions === "one") return withFields(pattern, { second: undefined, third: undefined });
  const rowAlong = (merit: (axis: Vec3) => number): PatternRow => {
    // On a tie the axis that comes earlier in WORLD_AXES stays.
    const axis = WORLD_AXES.reduce((best, next) => (merit(axisVector(next)) > merit(axisVector(best)) ? next : best));
    return { direction: { kind: "world", axis }, count: 2, spacing: pattern.spacing };
  };
  const first = axisLine(evaluation, pattern.direction)?.dir ?? [1, 0, 0];
  // A second direction that is already there is kept. If the first runs along X, then X scores -1
  // while Y and Z score 0, so X loses.
  const second = pattern.second ?? rowAlong((axis) => -Math.abs(vecDot(axis, first)));
  if (directions === "two") return withFields(pattern, { second, third: undefined });
  // The normal is square to both directions: for X and Y it is Z, so a new third row runs along Z.
  const normal = vecCross(first, axisLine(evaluation, second.direction)?.dir ?? [0, 1, 0]);
  return { ...pattern, second, third: pattern.third ?? rowAlong((axis) => Math.abs(vecDot(axis, normal))) };
}

/**
 * `uniform` is set to true or undefined, not to false; the card and the badges show a missing
 * value as Rotated.
 */
export const withCopies = (pattern: CircularPattern, copies: keyof typeof COPIES_LABELS): CircularPattern =>
  withFields(pattern, { uniform: copies === "uniform" || undefined });

export const COPIES_LABELS = { rotated: "Rotated", uniform: "Uniform" } as const;
