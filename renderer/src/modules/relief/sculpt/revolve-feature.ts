/*
 * Visits the samples around an ellipse, turns each into the ellipse's own axes and reads the
 * profile at its relative radius. Beyond the rim the profile's last height fades into the surface
 * across `blend`.
 */
import { toRadians } from "#foundation/basics/math/angles.ts";
import { smoothstep } from "#foundation/basics/math/smoothstep.ts";
import type { Vec2 } from "#foundation/basics/math/vec2.ts";

import { forSamplesIn } from "../grid/grid-extent.ts";
import type { HeightGrid } from "../relief.ts";

import { piecewiseLinear } from "./profiles.ts";

export interface RevolvedFeature {
  readonly centre: Vec2;
  readonly semiAxes: Vec2;
  /** In degrees. */
  readonly rotation: number;
  /** Heights in mm, from 0 at the centre to 1 at the rim. */
  readonly profile: readonly Vec2[];
  /**
   * Lifts the profile in the modes "replace" and "max"; "add" ignores it.
   */
  readonly zOffset: number;
  /** How far beyond the rim it fades into the surface. */
  readonly blend: number;
  readonly mode: "replace" | "max" | "add";
}

/** Puts in an exact round or elliptic element, and counts its samples. */
export function revolveFeature(grid: HeightGrid, feature: RevolvedFeature): number {
  const { centre, semiAxes, rotation, zOffset, blend, mode } = feature;
  const { heights } = grid;
  const curve = piecewiseLinear(feature.profile);
  const [cos, sin] = [Math.cos(toRadians(rotation)), Math.sin(toRadians(rotation))];
  let changed = 0;
  // The larger semi-axis is used both ways, so the box holds the ellipse at any rotation.
  forSamplesIn(grid, [...centre, ...centre], Math.max(...semiAxes) + blend, (k, u, v) => {
    const x = (u - centre[0]) * cos + (v - centre[1]) * sin;
    const y = (v - centre[1]) * cos - (u - centre[0]) * sin;
    const radius = Math.hypot(x / semiAxes[0], y / semiAxes[1]);
    // Measured along the ray from the centre, not square to the rim. With a semi-axis of 2, a
    // sample 3 away on it has radius 1.5 and lies 3 · (1 - 1 / 1.5) = 1 beyond.
    const beyondRim = radius > 1 ? Math.hypot(x, y) * (1 - 1 / radius) : 0;
    if (radius > 1 && beyondRim >= blend) return;
    const faded = radius > 1 ? smoothstep(beyondRim / blend) : 0;
    const own = curve(Math.min(1, radius));
    const height = heights[k] ?? NaN;
    // NaN for an unknown sample, which therefore takes the unfaded height below.
    const blended = (own + zOffset) * (1 - faded) + height * faded;
    if (mode === "add") heights[k] = (height || 0) + own * (1 - faded);
    else if (Number.isNaN(height)) heights[k] = own + zOffset;
    else heights[k] = mode === "max" ? Math.max(height, blended) : blended;
    changed++;
  });
  return changed;
}
