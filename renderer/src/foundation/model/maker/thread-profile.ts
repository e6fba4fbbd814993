import { toRadians } from "#foundation/basics/math/angles.ts";
import { directionAt } from "#foundation/basics/math/direction.ts";

import { DEFAULT_THREAD_FIT, THREAD_FITS, type ThreadFitId } from "./print-fits.ts";
import { roundTo4 } from "./round-to-4.ts";
import type { ThreadSize } from "./thread-sizes.ts";

export const MIN_PRINTABLE_PITCH = 0.7;

/** Of the tolerance position g, in micrometres. */
export const isoFundamentalDeviation = (pitch: number): number => -(15 + 11 * pitch);

/** The radial allowance in millimetres; the given one counts only for the fit "custom". */
export function threadAllowance(fit: ThreadFitId, pitch: number, internal: boolean, allowance = 0): number {
  if (fit === "custom") return Math.max(0, allowance);
  if (fit === "iso") return internal ? 0 : roundTo4(-isoFundamentalDeviation(pitch) / 2000);
  return THREAD_FITS.find(({ id }) => id === fit)?.allowance ?? 0;
}

/** With the usual allowance on both sides, the teeth of a small nut would not reach those of its screw. */
export const fastenerThreadFit = (pitch: number): ThreadFitId =>
  pitch < MIN_PRINTABLE_PITCH ? "resin" : DEFAULT_THREAD_FIT;

export const fineThreadNote = (pitch: number, modelled: boolean): readonly string[] =>
  modelled && pitch < MIN_PRINTABLE_PITCH
    ? [
        `Pitch ${pitch} mm is finer than FDM prints reliably: consider a cosmetic thread with a heat-set insert or tapping`,
      ]
    : [];

export interface ThreadDiameters {
  readonly internal: boolean;
  readonly allowance: number;
  /** At the tips of the teeth. */
  readonly crest: number;
  /** At the bottom of the groove. */
  readonly root: number;
  readonly pitchDiameter: number;
  readonly depth: number;
}

/** An external thread shrinks by the allowance, an internal one grows. */
export function threadDiameters(size: ThreadSize, internal: boolean, allowance: number): ThreadDiameters {
  const [crest, root, growth] = internal ? [size.D1, size.D, 2 * allowance] : [size.d, size.d3, -2 * allowance];
  return {
    internal,
    allowance,
    crest: roundTo4(crest + growth),
    root: roundTo4(root + growth),
    pitchDiameter: roundTo4(size.d2 + growth),
    depth: roundTo4(Math.abs(root - crest) / 2),
  };
}

/** Along the axis: half a pitch at the pitch radius, and narrower towards the root. */
export function grooveWidthAt(size: ThreadSize, internal: boolean, allowance: number, radius: number): number {
  const [cos, sin] = directionAt(toRadians(size.beta));
  const towardsCrest = (internal ? size.d2 / 2 - radius : radius - size.d2 / 2) + allowance;
  return size.pitch / 2 + (2 * towardsCrest * sin) / cos;
}
