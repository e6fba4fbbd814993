/*
 * Edits the conditions at the two ends of a loft, with the defaults left out.
 */
import type { LoftEndCondition } from "#foundation/model/feature-kinds/modeling/loft.ts";

export const LOFT_ENDS = [
  { end: "start", label: "Start" },
  { end: "end", label: "End" },
] as const;

export type LoftEnd = (typeof LOFT_ENDS)[number];

export const CONTINUITY_LABELS = { none: "G0", g1: "G1 tangent", g2: "G2 curvature" } as const;

/** G0 is no condition, and so forgets the magnitude. */
export const withContinuity = (
  condition: LoftEndCondition | undefined,
  continuity: keyof typeof CONTINUITY_LABELS,
): LoftEndCondition | undefined => (continuity === "none" ? undefined : { ...condition, continuity });

/**
 * The default of 1 isn't stored, nor is anything not above zero: 1.5 gives a condition with
 * magnitude 1.5, while 1 and 0 give the continuity alone.
 */
export const withMagnitude = ({ continuity }: LoftEndCondition, magnitude: number): LoftEndCondition =>
  magnitude > 0 && magnitude !== 1 ? { continuity, magnitude } : { continuity };
