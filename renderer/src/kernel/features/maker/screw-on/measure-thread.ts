import { directionAt } from "#foundation/basics/math/direction.ts";
import { vecDot, vecMidpoint, vecSub } from "#foundation/basics/math/vec3.ts";
import { formatMm } from "#foundation/basics/text/format-mm.ts";
import { FULL_TURN } from "#foundation/geometry/curves/curve.ts";
import { framePoint, type MakerFrame } from "#foundation/model/maker/generator-frame.ts";
import type { ThreadSpan } from "#foundation/model/maker/thread-span.ts";
import { crossingSegments } from "#kernel/library/geometry/line-face-crossings.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";

import { fitThreadTeeth, type Interval, type ThreadTeeth } from "./thread-teeth.ts";

/** A modelled thread as it is found on a body, in the frame of its axis. */
export interface MeasuredThread extends ThreadSpan, Omit<ThreadTeeth, "first"> {
  readonly frame: MakerFrame;
  /** Negative for a left-hand thread. */
  readonly lead: number;
  readonly starts: number;
  /** A height at which the middle of a tooth lies on the u axis. */
  readonly phase: number;
}

/** Away from where seams lie as a rule. */
export const FIRST_ANGLE = 0.4071;
const PROBE_STEP = FULL_TURN / 24;
const probesOf = (sides: number, fewest: 3 | 2) =>
  Array.from({ length: sides }, (_, side) => ({ angle: FIRST_ANGLE + (side * FULL_TURN) / sides, fewest }));
/** A short thread, such as a cap's, shows enough teeth on some of its sides only, and the shortest two at most. */
const PROBES = [...probesOf(8, 3), ...probesOf(24, 2)];

/** Two lines through the teeth tell the pitch, and how the teeth move from one to the other the lead. */
export function measureThread(
  context: KernelContext,
  shape: TopoDS_Shape,
  frame: MakerFrame,
  radius: number,
  whose: string,
): MeasuredThread {
  const lineAt = (angle: number) => probeThreadLine(context, shape, frame, radius, angle);
  let [isSeen, isRinged] = [false, false];
  for (const { angle, fewest } of PROBES) {
    const teeth = fitThreadTeeth(lineAt(angle), undefined, fewest);
    // A stud has another thread at its other end, which may show more teeth there.
    const further = teeth && fitThreadTeeth(lineAt(angle + PROBE_STEP).filter(isBeside(teeth)), teeth.pitch, fewest);
    // Two plain plates can pass for teeth, too.
    isSeen ||= teeth !== null && fewest > 2;
    if (!further) continue;
    const { pitch, first, ...span } = teeth;
    const shift = further.first - first - pitch * Math.round((further.first - first) / pitch);
    if (Math.abs(shift) < 0.02 * pitch) {
      isRinged ||= fewest > 2;
      continue;
    }
    const starts = Math.max(1, Math.round((Math.abs(shift) * FULL_TURN) / PROBE_STEP / pitch));
    const lead = Math.sign(shift) * starts * pitch;
    return { ...span, frame, pitch, lead, starts, phase: first - (lead * angle) / FULL_TURN };
  }
  if (isRinged) throw new FeatureError(`The grooves on ${whose} are rings, not a helical thread`);
  if (isSeen) throw new FeatureError(`The thread on ${whose} could not be measured`);
  throw new FeatureError(
    `No modelled thread found on ${whose} at Ø${formatMm(2 * radius)} (a cosmetic thread has no teeth to screw on)`,
  );
}

const isBeside =
  ({ lo, hi, pitch }: ThreadTeeth) =>
  ([from, to]: Interval): boolean =>
    to > lo - pitch && from < hi + pitch;

/** While an advance is dragged, the same bodies are measured again and again. */
const probes = new WeakMap<TopoDS_Shape, Map<string, readonly Interval[]>>();

/** Where a line along the axis, at that radius and angle, runs through the shape. */
export function probeThreadLine(
  { oc, boundsOf, diagonalOf }: KernelContext,
  shape: TopoDS_Shape,
  frame: MakerFrame,
  radius: number,
  angle: number,
): readonly Interval[] {
  const known = probes.get(shape) ?? new Map<string, readonly Interval[]>();
  probes.set(shape, known);
  const key = [...frame.origin, ...frame.n, radius, angle].map((value) => value.toFixed(9)).join();
  const remembered = known.get(key);
  if (remembered) return remembered;

  const middle = vecDot(vecSub(vecMidpoint(...boundsOf(shape)), frame.origin), frame.n);
  const length = diagonalOf(shape) + 2;
  const heightAt = (share: number): number => middle + (share - 0.5) * length;
  const [cos, sin] = directionAt(angle);
  const pointAt = (share: number) => framePoint(frame, radius * cos, radius * sin, heightAt(share));
  const intervals = crossingSegments(oc, shape, pointAt(0), pointAt(1)).map(([from, to]): Interval => [
    heightAt(from),
    heightAt(to),
  ]);
  known.set(key, intervals);
  return intervals;
}
