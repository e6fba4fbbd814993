/*
 * Proposes limits for one DOF by sweeping it from its rest value 0, first up and then down, and
 * reading off how far each sweep stayed clear. The upward sweep has to finish first: it shows
 * whether the parts already violate the clearance at rest, and its count of exact calls is carried
 * into the progress of the downward one. A cancelled or truncated sweep throws, since limits taken
 * from it would cover ways that were never checked.
 */
import type { Range } from "#foundation/model/assembly/assembly-document.ts";
import { dofsById, type AssemblyDof } from "#foundation/model/assembly/kinematics/dofs.ts";

import { MotionSweepError } from "../motion-errors.ts";

import {
  sweepMotionClearance,
  truncatedText,
  type MotionSweepEnvironment,
  type MotionSweepOptions,
  type MotionSweepReport,
} from "./sweep-motion.ts";

export interface LimitProposal {
  readonly dof: string;
  readonly unit: AssemblyDof["unit"];
  readonly limits: Range;
  /** Whether something stops the joint on its way down, and on its way up. */
  readonly contact: { readonly lo: boolean; readonly hi: boolean };
  readonly sweeps: { readonly lo: MotionSweepReport; readonly hi: MotionSweepReport };
}

/** How far from rest all pairs are clear, rounded inward. The first violation's pair need not be the one. */
function clearReach({ pairs, to }: MotionSweepReport): number {
  // A violation with no clear value before it counts as 0. For a sweep to 90 with last clear
  // values of 41.2345 and 60, the answer is 41.234.
  const reach = pairs.reduce(
    (least, { violation }) => (violation ? Math.min(least, Math.abs(violation.lastClear ?? 0)) : least),
    Math.abs(to),
  );
  // 1.001 × 1000 comes out a hair below 1001.
  return Math.floor(reach * 1000 + 1e-9) / 1000;
}

/** Sweeps from rest up and down to the first contact. */
export async function findDofLimits(
  id: string,
  options: Omit<MotionSweepOptions, "dof" | "study">,
  environment: MotionSweepEnvironment,
): Promise<LimitProposal> {
  const dof = dofsById(environment.context.assemblyDocument.assembly).get(id);
  if (!dof) throw new MotionSweepError(`No DOF "${id}"`, "notFound");
  // Angles are searched a full turn each way whatever their present limits; a length without
  // limits needs both ends from the caller.
  const whole = dof.unit === "deg" ? [-360, 360] : (dof.limits ?? []);
  const { from = whole[0], to = whole[1], minClearance = 0 } = options;
  if (from === undefined || to === undefined) {
    throw new MotionSweepError(`Give the range to search for "${id}" (from, to in mm)`);
  }
  // Negated as a whole, so that NaN is refused too.
  if (!(from < 0 && to > 0)) throw new MotionSweepError("The range must contain the rest value 0 (from < 0 < to)");

  const sweepTo = async (end: number, before?: MotionSweepReport): Promise<MotionSweepReport> => {
    // Each sweep fills half of the progress: 0.4 of the second one is reported as 0.7.
    const onProgress = (fraction: number, exactCalls: number): void =>
      environment.onProgress?.((before ? 0.5 : 0) + fraction / 2, (before?.exactCalls ?? 0) + exactCalls);
    const sweep = await sweepMotionClearance({ ...options, dof: id, from: 0, to: end }, { ...environment, onProgress });
    if (sweep.cancelled) throw new MotionSweepError("cancelled", "unsupported");
    if (sweep.truncated) throw new MotionSweepError(truncatedText(sweep), "unsupported");
    return sweep;
  };
  const hi = await sweepTo(to);
  // Without a violation this is undefined, which is not null and passes.
  if (hi.firstViolation?.lastClear === null) {
    const what = hi.firstViolation.relation === "clear" ? `come closer than ${minClearance} mm` : "touch";
    throw new MotionSweepError(`The parts already ${what} at rest: no limits can be proposed`);
  }
  const lo = await sweepTo(from, hi);
  // Subtracting from 0 avoids a limit of -0 when there is no clear way down.
  return {
    dof: id,
    unit: dof.unit,
    limits: [0 - clearReach(lo), clearReach(hi)],
    contact: { lo: lo.firstViolation !== null, hi: hi.firstViolation !== null },
    sweeps: { lo, hi },
  };
}
