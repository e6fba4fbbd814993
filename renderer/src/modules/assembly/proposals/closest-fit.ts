import { vecAcross, vecDot, vecLength, vecSub } from "#foundation/basics/math/vec3.ts";
import {
  areCoaxial,
  axialOverlap,
  cylinderCrests,
  PARALLEL_COSINE,
  type RoundAxis,
  type ThreadCrest,
} from "#foundation/model/crests/cylinder-crest.ts";
import { measureThreadLead } from "#foundation/model/crests/thread-lead.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";

/** A pin in a bore, whichever of the two has which. */
interface Fit {
  readonly onA: ThreadCrest;
  readonly onB: ThreadCrest;
  readonly gap: number;
  readonly overlap: number;
}

export interface ClosestFit extends Fit {
  /** The parts can't turn about it, only slide along. */
  readonly slides: boolean;
}

/** Each crest of a thread reaches into the groove of the other one. */
function areScrewedTogether(one: ThreadCrest, other: ThreadCrest): boolean {
  const [first, second] = [measureThreadLead(one), measureThreadLead(other)];
  return first !== null && second !== null && Math.abs(first.measured - second.measured) <= 0.01 * first.measured;
}

function fitsOf(a: readonly ResultBody[], b: readonly ResultBody[], maxGap: number): readonly Fit[] {
  const crestsOfB = b.flatMap(cylinderCrests);
  return a.flatMap(cylinderCrests).flatMap((onA) =>
    crestsOfB.flatMap((onB): Fit | [] => {
      const play = onA.internal ? onA.radius - onB.radius : onB.radius - onA.radius;
      const gap = Math.max(0, play);
      if (onA.internal === onB.internal || gap > maxGap + 1e-9 || !areCoaxial(onA, onB)) return [];
      const overlap = axialOverlap(onA, onB);
      return overlap > 0.001 && (play >= -1e-6 || areScrewedTogether(onA, onB)) ? { onA, onB, gap, overlap } : [];
    }),
  );
}

/**
 * The pin and bore with the smallest gap; among equals those that overlap most. Where there are others beside them, as
 * at the rounded corners of a lid, the parts can only slide along them, so a hinge comes first.
 */
export function closestFit(a: readonly ResultBody[], b: readonly ResultBody[], maxGap: number): ClosestFit | null {
  const fits = fitsOf(a, b, maxGap);
  const turning = fits.filter((fit) => !fits.some((other) => isBeside(other.onA, fit.onA, maxGap)));
  let best: Fit | null = null;
  for (const fit of turning.length > 0 ? turning : fits) {
    const isCloser = !best || fit.gap < best.gap - 1e-9;
    if (isCloser || (best && fit.gap <= best.gap + 1e-9 && fit.overlap > best.overlap)) best = fit;
  }
  return best && { ...best, slides: turning.length === 0 };
}

const isBeside = (one: RoundAxis, other: RoundAxis, least: number): boolean =>
  Math.abs(vecDot(one.dir, other.dir)) >= PARALLEL_COSINE &&
  vecLength(vecAcross(vecSub(one.origin, other.origin), other.dir)) > least;
