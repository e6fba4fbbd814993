import { smoothstep } from "#foundation/basics/math/smoothstep.ts";

import { distanceTransform, nearestSeedIndex } from "../grid/distances.ts";
import { reliefMask } from "../grid/inside-mask.ts";
import type { Relief } from "../relief.ts";

import { discExtreme } from "./disc-extreme.ts";

export interface Limits {
  /** Clefts that are narrower than the cutter are filled up to this depth. */
  readonly clefts?: { readonly width: number; readonly depth: number } | undefined;
  /** A ramp up to the top of a neighbour, whose heights are NaN where it is absent. */
  readonly foot?: { readonly heights: Float32Array; readonly distance: number } | undefined;
  readonly minThickness?: number | undefined;
}

const NOTICEABLE = 1e-6;

/** Makes a carving fit to be milled. Material is only added; answers how many samples each limit raised. */
export function limitRelief(relief: Relief, { clefts, foot, minThickness }: Limits) {
  const { nx, ny, px, base, heights } = relief;
  const mask = reliefMask(relief);
  /** `raised` gives a sample's new height, or NaN to leave it. */
  const raiseInside = (raised: (height: number, k: number) => number): number => {
    let count = 0;
    for (let k = 0; k < heights.length; k++) {
      const height = mask[k] ? raised(heights[k] ?? NaN, k) : NaN;
      if (Number.isNaN(height)) continue;
      heights[k] = height;
      count++;
    }
    return count;
  };

  const counts = { lifted: 0, cleftsFilled: 0, footRaised: 0 };
  if (clefts) {
    const radius = clefts.width / 2 / px;
    const closed = discExtreme(relief, discExtreme(relief, heights, radius, "max"), radius, "min");
    counts.cleftsFilled = raiseInside((height, k) => {
      const floor = (closed[k] ?? NaN) - clefts.depth;
      return height < floor - NOTICEABLE ? floor : NaN;
    });
  }
  if (foot) {
    const seeds = new Uint8Array(heights.length).map((_, k) => (Number.isNaN(foot.heights[k]) ? 0 : 1));
    const [nearest, distances] = [nearestSeedIndex(nx, ny, seeds), distanceTransform(nx, ny, seeds)];
    counts.footRaised = raiseInside((height, k) => {
      const own = Number.isNaN(height) ? -base : height;
      const top = foot.heights[nearest[k] ?? -1] ?? NaN;
      const ramp = top + (own - top) * smoothstep(((distances[k] ?? 0) * px) / foot.distance);
      return ramp > own + NOTICEABLE ? ramp : NaN;
    });
  }
  if (minThickness !== undefined) {
    const floor = Math.fround(minThickness - base);
    counts.lifted = raiseInside((height) => (height >= floor ? NaN : floor));
  }
  return counts;
}
