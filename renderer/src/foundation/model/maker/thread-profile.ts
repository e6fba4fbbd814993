import { toRadians } from "#foundation/basics/math/angles.ts";
import { directionAt } from "#foundation/basics/math/direction.ts";
import { formatMm } from "#foundation/basics/text/format-mm.ts";

import { DEFAULT_THREAD_FIT, THREAD_FITS, type ThreadFitId } from "./print-fits.ts";
import { roundTo4 } from "./round-to-4.ts";
import type { ThreadSize } from "./thread-sizes.ts";

export const MIN_PRINTABLE_PITCH = 0.7;
/** In millimetres; prints are hardly more exact than that. */
const LEAST_TOOTH_OVERLAP = 0.05;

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

/** A modelled thread, as its step tells it. */
interface ModelledThread {
  readonly fit: ThreadFitId;
  readonly allowance?: number | undefined;
  readonly modelled: boolean;
}

/** How far the teeth of two parts with this fit reach past each other. */
function toothOverlap(size: ThreadSize, { fit, allowance }: ModelledThread): number {
  const crestOf = (internal: boolean): number =>
    threadDiameters(size, internal, threadAllowance(fit, size.pitch, internal, allowance)).crest;
  return (crestOf(false) - crestOf(true)) / 2;
}

/** What speaks against printing the thread. */
export function threadNotes(size: ThreadSize, thread: ModelledThread): readonly string[] {
  if (!thread.modelled) return [];
  const notes: string[] = [];
  if (size.pitch < MIN_PRINTABLE_PITCH) {
    notes.push(
      `Pitch ${size.pitch} mm is finer than FDM prints reliably: consider a cosmetic thread with a heat-set insert or tapping`,
    );
  }
  const overlap = toothOverlap(size, thread);
  if (overlap < LEAST_TOOTH_OVERLAP) {
    const what = overlap > 0 ? `hold by only ${formatMm(overlap)} mm` : "slide over each other";
    notes.push(`With this fit on both parts, their threads ${what}: choose a tighter one`);
  }
  return notes;
}

/** Along the axis: half a pitch at the pitch radius, and narrower towards the root. */
export function grooveWidthAt(size: ThreadSize, internal: boolean, allowance: number, radius: number): number {
  const [cos, sin] = directionAt(toRadians(size.beta));
  const towardsCrest = (internal ? size.d2 / 2 - radius : radius - size.d2 / 2) + allowance;
  return size.pitch / 2 + (2 * towardsCrest * sin) / cos;
}
