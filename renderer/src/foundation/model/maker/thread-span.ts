import type { Vec3 } from "#foundation/basics/math/vec3.ts";

/** A stretch of a thread's axis. At a free end the thread runs out of the material; at any other it stops short. */
export interface ThreadSpan {
  readonly lo: number;
  readonly hi: number;
  readonly loFree: boolean;
  readonly hiFree: boolean;
}

/** A thread starts at the free end of its face, or else at the upper one. */
export const startsAbove = ({ loFree, hiFree }: ThreadSpan, flip = false): boolean => (hiFree || !loFree) !== flip;

/** The part of a cylindrical face that a thread of that length takes. */
export function threadSpan(face: ThreadSpan, length: number, flip = false): ThreadSpan {
  const [lo, hi] = startsAbove(face, flip) ? [face.hi - length, face.hi] : [face.lo, face.lo + length];
  return { lo, hi, loFree: face.loFree && lo - face.lo <= 1e-6, hiFree: face.hiFree && face.hi - hi <= 1e-6 };
}

/** By z, then y, then x. */
const pointsUp = (direction: Vec3): boolean => (direction.findLast((component) => Math.abs(component) > 1e-6) ?? 1) > 0;

/** A part is screwed on from the thread's free end; where that doesn't decide, from the upper one. */
export const entersAtHighEnd = ({ loFree, hiFree }: ThreadSpan, axis: Vec3, otherEnd: boolean): boolean =>
  (loFree === hiFree ? pointsUp(axis) : hiFree) !== otherEnd;
