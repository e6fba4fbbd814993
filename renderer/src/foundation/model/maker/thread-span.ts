/** A stretch of a thread's axis. At a free end the thread runs out of the material; at any other it stops short. */
export interface ThreadSpan {
  readonly lo: number;
  readonly hi: number;
  readonly loFree: boolean;
  readonly hiFree: boolean;
}

/** The part of a cylindrical face that a thread of that length takes: from its free end, or else from the upper one. */
export function threadSpan(face: ThreadSpan, length: number, flip = false): ThreadSpan {
  const fromAbove = (face.hiFree || !face.loFree) !== flip;
  const [lo, hi] = fromAbove ? [face.hi - length, face.hi] : [face.lo, face.lo + length];
  return { lo, hi, loFree: face.loFree && lo - face.lo <= 1e-6, hiFree: face.hiFree && face.hi - hi <= 1e-6 };
}
