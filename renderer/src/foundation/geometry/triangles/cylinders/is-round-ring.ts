import { vecCross, vecDot } from "#foundation/basics/math/vec3.ts";

import { cornersOf, pointOf, type IndexedMesh } from "../indexed-mesh.ts";
import type { PlanarRegion } from "../planar-regions.ts";

import type { DetectedCylinder } from "./find-cylinders.ts";

/** In radii: as wide as a facet of 25°. */
const WIDE_FACET = 0.43;
/** From this share of the widest on, facets count as equal. Where something cuts into a ring, some are narrower. */
const EQUAL_WIDTH = 0.8;
const FEWEST_EQUAL = 0.6;

/**
 * Whether the ring stands for a round wall. The corners of a square post with bevelled edges lie on a circle too, and so
 * do those of a shaft with a flat: there a few facets are much wider than the others. Equal wide ones are taken for a
 * coarse circle, unless they are to be fine.
 */
export function isRoundRing(
  mesh: IndexedMesh,
  regions: readonly PlanarRegion[],
  { triangles, axis, radius }: DetectedCylinder,
  isFine = false,
): boolean {
  const ring = new Set(triangles);
  const widthOf = ({ normal, triangles: facet }: PlanarRegion): number => {
    const across = vecCross(axis, normal);
    const places = facet
      .flatMap((triangle) => cornersOf(mesh, triangle))
      .map((corner) => vecDot(pointOf(mesh, corner), across))
      .toSorted((a, b) => a - b);
    return (places.at(-1) ?? 0) - (places[0] ?? 0);
  };
  const widths = regions
    .filter((region) => ring.has(region.triangles[0] ?? -1))
    .map(widthOf)
    .toSorted((a, b) => b - a);
  const [widest = 0] = widths;
  const equal = widths.filter((width) => width >= EQUAL_WIDTH * widest);
  return widest <= WIDE_FACET * radius || (!isFine && equal.length >= FEWEST_EQUAL * widths.length);
}
