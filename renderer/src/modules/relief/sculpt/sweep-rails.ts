import { clamp } from "#foundation/basics/math/clamp.ts";
import { add2, cross2, dist2, normalize2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { polylineLength } from "#foundation/geometry/curves/polyline.ts";

import { boxOf, forSamplesIn } from "../grid/grid-extent.ts";
import type { HeightGrid } from "../relief.ts";

import { combineHeight, piecewiseLinear, type CombineMode, type StandingBase } from "./profiles.ts";

type Rail = readonly Vec2[];

export interface RailSweep {
  readonly rails: readonly [Rail, Rail];
  /** Shares of the height, from 0 on the first rail to 1 on the second. */
  readonly crossSection: readonly Vec2[];
  readonly heights: readonly [start: number, end: number];
  readonly base: StandingBase;
  readonly mode: CombineMode;
}

/** One for each sample along the longer rail. */
export const stationCount = (rails: readonly Rail[], px: number): number =>
  Math.max(2, Math.ceil(Math.max(...rails.map(polylineLength)) / px) + 1);

/** Draws a cross-section along two rails, and counts the samples between them. */
export function sweepRails(
  grid: HeightGrid,
  { rails, crossSection, heights: [start, end], base, mode }: RailSweep,
): number {
  const stations = stationCount(rails, grid.px);
  const [nextOnA, nextOnB] = [railWalker(rails[0], stations), railWalker(rails[1], stations)];
  const curve = piecewiseLinear(crossSection);
  const values = new Float64Array(grid.heights.length).fill(-Infinity);
  let [fromA, fromB] = [nextOnA(), nextOnB()];
  for (let station = 0; station < stations - 1; station++) {
    const quad = [fromA, nextOnA(), nextOnB(), fromB] as const;
    const placeOf = inverseBilinear(...quad);
    forSamplesIn(grid, boxOf(quad), 0, (k, u, v) => {
      const place = placeOf([u, v]);
      if (!place) return;
      const height = start + ((end - start) * (station + place[0])) / (stations - 1);
      values[k] = Math.max(values[k] ?? 0, curve(place[1]) * height);
    });
    [, fromA, fromB] = quad;
  }
  let changed = 0;
  values.forEach((value, k) => {
    if (value === -Infinity) return;
    grid.heights[k] = combineHeight(mode, base, grid.heights[k] ?? NaN, value);
    changed++;
  });
  return changed;
}

/** Each call gives the next of `count` points that are evenly spaced along the rail. */
function railWalker(rail: Rail, count: number): () => Vec2 {
  const total = polylineLength(rail);
  const point = (at: number): Vec2 => rail[at] ?? [0, 0];
  let [station, segment, before] = [0, 0, 0];
  const length = (): number => dist2(point(segment), point(segment + 1));
  return () => {
    const target = (total * station++) / (count - 1);
    for (; segment < rail.length - 2 && before + length() < target; segment++) before += length();
    const share = clamp((target - before) / length() || 0, 0, 1);
    return add2(point(segment), scale2(sub2(point(segment + 1), point(segment)), share));
  };
}

const isShare = (value: number): boolean => value >= -1e-7 && value <= 1 + 1e-7;

/** Makes a function that finds a point in the quad: how far from p0 towards p1, and how far towards p3. */
function inverseBilinear(p0: Vec2, p1: Vec2, p2: Vec2, p3: Vec2): (point: Vec2) => Vec2 | undefined {
  const [e, f] = [sub2(p1, p0), sub2(p3, p0)];
  const g = sub2(sub2(p2, p3), e);
  const a = cross2(g, f);
  return (point) => {
    const q = sub2(point, p0);
    const b = cross2(e, f) + cross2(q, g);
    const c = cross2(q, e);
    // This form of the roots stays exact where the rails are nearly parallel, and `a` is next to nothing.
    const half = -(b + (b < 0 ? -1 : 1) * Math.sqrt(b * b - 4 * a * c)) / 2;
    for (const t of b < 0 ? [c / half, half / a] : [half / a, c / half]) {
      if (!isShare(t)) continue;
      const along = add2(e, scale2(g, t));
      const axis = Math.abs(along[0]) > Math.abs(along[1]) ? 0 : 1;
      const s = (q[axis] - f[axis] * t) / along[axis];
      if (isShare(s)) return [clamp(s, 0, 1), clamp(t, 0, 1)];
    }
    return undefined;
  };
}

/** Moved to the left of its direction. */
export const offsetPolyline = (points: Rail, distance: number): Rail =>
  points.map((point, at) => {
    const [du, dv] = normalize2(sub2(points[at + 1] ?? point, points[at - 1] ?? point));
    return add2(point, scale2([-dv, du], distance));
  });
