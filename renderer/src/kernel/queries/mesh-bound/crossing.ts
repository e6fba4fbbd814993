/*
 * Tells whether two facets truly pass through each other, and then whether the bodies share at
 * least a given volume near that place. The point from `crossingPoint` is the start from which
 * `probeOverlap` steps inwards. Both work in the coordinates of B, so facets of A must already be
 * posed.
 */
import {
  vecAdd,
  vecCross,
  vecDot,
  vecLength,
  vecMix,
  vecNormalize,
  vecScale,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { transformPointBy } from "#foundation/geometry/placement.ts";
import { isInsideByRays } from "#foundation/geometry/triangles/tree/inside-by-rays.ts";
import { isNearTree } from "#foundation/geometry/triangles/tree/tree-closest.ts";
import { sidesOfTriangle } from "#foundation/geometry/triangles/tree/triangle-distance.ts";

import type { ClearanceMesh } from "./clearance-mesh.ts";
import { heightOver, spanOver, straddles } from "./facet-sides.ts";
import type { Facet } from "./facets.ts";
import type { MeshPair } from "./mesh-pair.ts";

/** In radii of the probe. */
const PROBE_DISTANCES = [1.2, 2, 3, 5, 8];

/** The middle of the line along which two facets pass through each other. */
export function crossingPoint(a: Facet, b: Facet, epsilon: number): Vec3 | null {
  // Each facet must reach beyond epsilon on both sides of the other's plane. This also rules out
  // parallel planes, for which the cross product below would have no direction.
  if (!straddles(spanOver(b, a), epsilon) || !straddles(spanOver(a, b), epsilon)) return null;
  const direction = vecNormalize(vecCross(a.normal, b.normal));
  const [onA, onB] = [pointsInPlane(a, b, epsilon), pointsInPlane(b, a, epsilon)];
  const [alongA, alongB] = [onA.map((point) => vecDot(point, direction)), onB.map((point) => vecDot(point, direction))];
  // Both facets cut a stretch out of the line shared by their planes. Stretches 0 to 4 and 3 to 9
  // have 3 to 4 in common, with the middle at 3.5; if `to` isn't beyond `from` by more than
  // epsilon, the facets miss each other or only touch.
  const from = Math.max(Math.min(...alongA), Math.min(...alongB));
  const to = Math.min(Math.max(...alongA), Math.max(...alongB));
  const [point] = onA;
  return point && to - from > epsilon
    ? vecAdd(point, vecScale(direction, (from + to) / 2 - vecDot(point, direction)))
    : null;
}

const pointsInPlane = ({ corners }: Facet, plane: Facet, epsilon: number): readonly Vec3[] =>
  sidesOfTriangle(corners).flatMap(([from, to]) => {
    const [here, there] = [heightOver(plane, from), heightOver(plane, to)];
    // A corner within epsilon of the plane is taken as it is, so that a side which starts there
    // needs no change of sign.
    if (Math.abs(here) <= epsilon) return [from];
    return here * there < 0 ? [vecMix(from, to, here / (here - there))] : [];
  });

/** Looks behind both facets for a ball of a little more than that volume which both bodies hold. */
export function probeOverlap(
  { a, b, bInA, epsilon }: MeshPair,
  crossing: Vec3,
  [facetA, facetB]: readonly [Facet, Facet],
  volume: number,
): { readonly volumeLower: number; readonly point: Vec3 } | null {
  // The 1 percent on the radius makes the ball about 3 percent larger than `volume`, so a ball
  // that fits proves more than was asked for.
  const radius = Math.cbrt((3 * volume) / (4 * Math.PI)) * 1.01;
  const outwards = vecAdd(facetA.normal, facetB.normal);
  // The normals are nearly opposite, by more than about 168 degrees, so there is no clear
  // direction that leads behind both facets.
  if (vecLength(outwards) < 0.2) return null;
  // The ball must keep clear of the mesh by the largest deviation as well, so that it lies in the
  // real body and not only in its mesh. The ray test then tells inside from outside.
  const holdsBall = ({ root, tree }: ClearanceMesh, centre: Vec3): boolean =>
    !isNearTree(tree, ...centre, radius + root.dev + 2 * epsilon) && isInsideByRays(tree, ...centre);
  // Nearer centres are tried first. They are in the coordinates of B, hence the move before A is
  // asked.
  const point = PROBE_DISTANCES.map((distance) =>
    vecAdd(crossing, vecScale(vecNormalize(outwards), -distance * (radius + epsilon))),
  ).find((centre) => holdsBall(b, centre) && holdsBall(a, transformPointBy(bInA, centre)));
  return point ? { volumeLower: (4 / 3) * Math.PI * radius ** 3, point } : null;
}
