import { dot2, type Box2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { curveParameterOf } from "#foundation/geometry/curves/closest-point.ts";
import { curvePoint, curveTangent } from "#foundation/geometry/curves/curve.ts";
import { pointInPolygon } from "#foundation/geometry/curves/polygon.ts";

import { regionPolygon } from "../loop-polygon.ts";
import type { SketchProfile } from "../sketch-profile.ts";

import type { Drawing } from "./region-changes.ts";

/**
 * Undefined for regions without a common curve. Where a hole moves over the edge of its plate, what lies in the hole is
 * on the other side of its curve than the plate.
 */
export function isOnSameSide(
  old: SketchProfile,
  before: Drawing,
  region: SketchProfile,
  after: Drawing,
): boolean | undefined {
  const oldSides = sidesOf(old, before);
  const common = [...sidesOf(region, after)].filter(([id]) => oldSides.has(id));
  return common.length === 0 ? undefined : common.every(([id, side]) => side * (oldSides.get(id) ?? 0) >= 0);
}

const knownSides = new WeakMap<SketchProfile, ReadonlyMap<string, number>>();

/** For each curve around the region and its holes 1 if the region lies to its left, -1 to its right, 0 on both sides. */
function sidesOf(region: SketchProfile, { curves }: Drawing): ReadonlyMap<string, number> {
  const known = knownSides.get(region);
  if (known) return known;
  const sides = new Map<string, number>();
  for (const { entityId, curve } of [region.outer, ...region.holes].flatMap(({ pieces }) => pieces)) {
    const whole = curves.get(entityId);
    if (!whole) continue;
    const along = curveTangent(whole, curveParameterOf(whole, curvePoint(curve, 0.5)));
    const side = Math.sign(dot2(along, curveTangent(curve, 0.5)));
    sides.set(entityId, (sides.get(entityId) ?? side) === side ? side : 0);
  }
  knownSides.set(region, sides);
  return sides;
}

/** Looks a little inside the region's edge, which may touch the other's. */
export const reachesInto = ({ outer }: SketchProfile, other: SketchProfile): boolean =>
  regionPolygon(outer).some(([x, y], place, corners) => {
    const [u, v] = corners[(place + 1) % corners.length] ?? [x, y];
    return contains(other, [(x + u) / 2 - 0.05 * (v - y), (y + v) / 2 + 0.05 * (u - x)]);
  });

export const contains = (region: SketchProfile, point: Vec2): boolean =>
  isAround(region, point) && !region.holes.some((hole) => pointInPolygon(point, regionPolygon(hole)));

/** Also where it has a hole, which may have moved there. */
export const isAround = ({ outer }: SketchProfile, point: Vec2): boolean => pointInPolygon(point, regionPolygon(outer));

export const isInSamePlace = (a: Box2 | undefined, b: Box2 | undefined): boolean =>
  a !== undefined && b !== undefined && a.every((value, i) => Math.abs(value - (b[i] ?? Number.NaN)) < 1e-6);

export const regionAround = (region: SketchProfile, { regions }: Drawing): SketchProfile | undefined =>
  [...regions.values()]
    .filter((other) => other !== region && isAround(other, region.sample))
    .toSorted((a, b) => a.outer.area - b.outer.area)[0];
