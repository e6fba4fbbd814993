import type { FilletOverflow } from "#foundation/model/feature-kinds/document/blends.ts";

// What each choice of a fillet's shape changes, in the tool and in its step: the usual one is not stored.

/** These and a chosen overflow exclude each other, and a variable radius excludes both. */
const PLAIN_SHAPE = { sizeMode: undefined, continuity: undefined, corner: undefined, setback: undefined };

export const withSizeMode = (mode: "radius" | "chord") =>
  mode === "chord" ? { sizeMode: mode, overflow: undefined } : { sizeMode: undefined };

export const withContinuity = (continuity: "g1" | "g2") =>
  continuity === "g2" ? { continuity, overflow: undefined } : { continuity: undefined };

export const withCorner = (corner: "rollingBall" | "setback") =>
  corner === "setback" ? { corner, overflow: undefined } : { corner: undefined, setback: undefined };

export const withOverflow = (overflow: "auto" | FilletOverflow) =>
  overflow === "auto" ? { overflow: undefined } : { ...PLAIN_SHAPE, overflow };

export const withEndRadius = (radius2: number) => ({ ...PLAIN_SHAPE, overflow: undefined, radius2 });
