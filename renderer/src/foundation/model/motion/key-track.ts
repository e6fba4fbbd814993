import { clamp } from "#foundation/basics/math/clamp.ts";

import type { EaseKind, MotionKey } from "./motion-study.ts";

const EASES: Readonly<Record<EaseKind, (u: number) => number>> = {
  linear: (u) => u,
  easeIn: (u) => u * u,
  easeOut: (u) => 1 - (1 - u) ** 2,
  easeInOut: (u) => u * u * (3 - 2 * u),
  step: Math.floor,
};

/** The share of the way that is done when the share `u` of the time has passed. */
export const easeFraction = (ease: EaseKind | undefined, u: number): number => EASES[ease ?? "linear"](clamp(u, 0, 1));

/** The first value holds before the keys, the last after them; of keys at one time the last holds from then on. */
export function evaluateKeyTrack(keys: readonly MotionKey[], time: number): number {
  let [reached, ahead] = [0, keys.length - 1];
  const [first, last] = [keys[reached], keys[ahead]];
  if (!first || !last) return 0;
  if (time <= first.t) return first.value;
  if (time >= last.t) return last.value;
  while (ahead - reached > 1) {
    const middle = (reached + ahead) >> 1;
    if ((keys[middle] ?? last).t <= time) reached = middle;
    else ahead = middle;
  }
  const [from, to] = [keys[reached] ?? first, keys[ahead] ?? last];
  return from.value + (to.value - from.value) * easeFraction(from.ease, (time - from.t) / (to.t - from.t));
}
