import type { Velocity } from "./touch-gesture.ts";

const HALF_LIFE_MS = 120;
const STOP_SPEED = 0.02;
/** A slower release, in pixels for a millisecond, doesn't set the view gliding. */
export const GLIDE_START_SPEED = 0.25;

/** How far a glide carries the view within so many milliseconds, and how it goes on; null at its end. */
export function glideStep(
  { vx, vy }: Velocity,
  dt: number,
): { readonly dx: number; readonly dy: number; readonly next: Velocity | null } {
  const left = 0.5 ** (dt / HALF_LIFE_MS);
  const duration = (HALF_LIFE_MS / Math.LN2) * (1 - left);
  const next = { vx: vx * left, vy: vy * left };
  return { dx: vx * duration, dy: vy * duration, next: Math.hypot(next.vx, next.vy) < STOP_SPEED ? null : next };
}
