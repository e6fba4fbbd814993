import type { MakerFrame } from "#foundation/model/maker/generator-frame.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";

import { FIRST_ANGLE, probeThreadLine, type MeasuredThread } from "./measure-thread.ts";
import type { Interval } from "./thread-teeth.ts";

/** Flanks without any play touch. */
const TOUCHING = 0.01;

/** A tooth of each shares every turn. */
export const doTeethCollide = (part: MeasuredThread, target: MeasuredThread): boolean =>
  part.width + target.width > target.pitch + TOUCHING;

const sharedLength = ([from, to]: Interval, [otherFrom, otherTo]: Interval): number =>
  Math.min(to, otherTo) - Math.max(from, otherFrom);

/** Whether the thread of one reaches further than a turn into the head, the shank or the floor of the other. */
export function doEndsCollide(
  part: MeasuredThread,
  target: MeasuredThread,
  heightOf: (height: number) => number,
): boolean {
  const moved = ([from, to]: Interval): Interval => {
    const [a, b] = [heightOf(from), heightOf(to)];
    return [Math.min(a, b), Math.max(a, b)];
  };
  const reach = (solids: readonly Interval[], thread: Interval): boolean =>
    solids.some((solid) => sharedLength(solid, thread) > target.pitch);
  return reach(part.solids.map(moved), [target.lo, target.hi]) || reach(target.solids, moved([part.lo, part.hi]));
}

/** Whether they share material along the axis, at that radius. */
export const doMeetAtRadius = (
  context: KernelContext,
  shapes: readonly [TopoDS_Shape, TopoDS_Shape],
  frame: MakerFrame,
  radius: number,
): boolean => {
  const [own, others] = shapes.map((shape) => probeThreadLine(context, shape, frame, radius, FIRST_ANGLE));
  return !!own?.some((interval) => others?.some((other) => sharedLength(interval, other) > TOUCHING));
};
