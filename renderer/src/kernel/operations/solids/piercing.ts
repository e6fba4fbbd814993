import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { anyPerpendicular, vecCross, vecDistance, vecDot, vecMix, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { pointInPolygon } from "#foundation/geometry/curves/polygon.ts";

/** A profile as a polygon in space. */
export interface Section {
  readonly outline: readonly Vec3[];
  readonly normal: Vec3;
  readonly center: Vec3;
}

/** Faces that only touch are no fault: what counts as inside stays away from the outline by this share of its reach. */
const MARGIN = 0.02;

/** How far the outline gets from the centre. */
export const reachOf = ({ outline, center }: Section): number =>
  Math.max(...outline.map((point) => vecDistance(point, center)));

/** Answers where a straight piece passes through the inside of the section, or null. */
export function piercing(section: Section): (from: Vec3, to: Vec3) => Vec3 | null {
  const { outline, normal, center } = section;
  const u = anyPerpendicular(normal);
  const v = vecCross(normal, u);
  const flat = (point: Vec3): Vec2 => [vecDot(point, u), vecDot(point, v)];
  const polygon = outline.map(flat);
  const margin = MARGIN * reachOf(section);
  const level = vecDot(center, normal);
  return (from, to) => {
    const [before, after] = [vecDot(from, normal) - level, vecDot(to, normal) - level];
    if (before > 0 === after > 0 || Math.abs(before - after) < 1e-9) return null;
    const hit = vecMix(from, to, before / (before - after));
    const [x, y] = flat(hit);
    const isInside = [-margin, margin].every((dx) =>
      [-margin, margin].every((dy) => pointInPolygon([x + dx, y + dy], polygon)),
    );
    return isInside ? hit : null;
  };
}
