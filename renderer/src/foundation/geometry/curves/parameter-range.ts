import { isClosedCurve, type Curve2D } from "./curve.ts";

export const clamp01 = (t: number): number => Math.min(Math.max(t, 0), 1);

/** Whether `t` lies on an open curve, or no further than `slack` beyond an end. */
export const inExtendedRange = (t: number, slack: number): boolean => t >= -slack && t <= 1 + slack;

/** The same place in [0, 1), on a circle as on any closed curve. */
export function wrapClosed(t: number): number {
  const rest = t - Math.floor(t);
  return rest >= 1 - 1e-12 ? 0 : rest;
}

/** Open curves keep their parameter. */
export const wrapParameter = (curve: Curve2D, t: number): number => (isClosedCurve(curve) ? wrapClosed(t) : t);
