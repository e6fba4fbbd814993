import { clamp } from "./clamp.ts";

/** From 0 to 1 with a gentle start and end, for a share from 0 to 1. */
export function smoothstep(share: number): number {
  const t = clamp(share, 0, 1);
  return t * t * (3 - 2 * t);
}
