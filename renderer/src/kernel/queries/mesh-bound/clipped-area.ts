/*
 * Cuts a triangle by one half-space after another and measures the area of the polygon that
 * remains. The two exported functions differ only in the half-spaces they build: one for each side
 * of the other triangle, or two for the band round a plane and six for the widened box.
 */
import { vecCross, vecDot, vecLength, vecMix, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { Box3 } from "#foundation/geometry/box3.ts";
import { sidesOfTriangle, type Triangle } from "#foundation/geometry/triangles/tree/triangle-distance.ts";

/** Not negative on the side that is kept. */
type HalfSpace = (point: Vec3) => number;

const clipped = (polygon: readonly Vec3[], height: HalfSpace): readonly Vec3[] =>
  polygon.flatMap((point, index) => {
    // The last corner is followed by the first, which closes the outline.
    const next = polygon[(index + 1) % polygon.length] ?? point;
    const [here, there] = [height(point), height(next)];
    // Heights 3 and -1 put the crossing at 3 / (3 + 1) = 0.75 of the way. A corner at height 0
    // makes the product 0, so it is kept once and not doubled by a crossing.
    const crossing = here * there < 0 ? [vecMix(point, next, here / (here - there))] : [];
    return here >= 0 ? [point].concat(crossing) : crossing;
  });

function areaWithin(triangle: Triangle, halfSpaces: readonly HalfSpace[]): number {
  const [first, ...rest] = halfSpaces.reduce(clipped, triangle);
  if (!first) return 0;
  const spokes = rest.map((point) => vecSub(point, first));
  // A fan from the first corner fills the polygon because cutting leaves it convex. The last spoke
  // is crossed with itself and adds 0.
  return spokes.reduce((sum, spoke, index) => sum + vecLength(vecCross(spoke, spokes[index + 1] ?? spoke)) / 2, 0);
}

/** The area of `a` that lies over `b`. */
export const coplanarOverlapArea = (a: Triangle, b: Triangle, normalOfB: Vec3): number =>
  areaWithin(
    a,
    sidesOfTriangle(b).map(
      ([from, to]) =>
        (point) =>
          vecDot(vecSub(point, from), vecCross(normalOfB, vecSub(to, from))),
    ),
  );

/** The area of the triangle within `width` of both the plane and the box. */
export function bandArea(triangle: Triangle, heightOverPlane: HalfSpace, width: number, [min, max]: Box3): number {
  return areaWithin(triangle, [
    (point) => width - heightOverPlane(point),
    (point) => width + heightOverPlane(point),
    ...([0, 1, 2] as const).flatMap((axis): HalfSpace[] => [
      (point) => point[axis] - min[axis] + width,
      (point) => max[axis] - point[axis] + width,
    ]),
  ]);
}
