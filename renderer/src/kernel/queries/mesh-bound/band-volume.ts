/*
 * Adds up, for the curved facets of both meshes, the area near the other body times a thickness.
 * Each pair counts in both directions, and flat facets add nothing.
 */
import type { Box3 } from "#foundation/geometry/box3.ts";

import { bandArea } from "./clipped-area.ts";
import { heightOver } from "./facet-sides.ts";
import type { Facet } from "./facets.ts";
import type { MeshPair } from "./mesh-pair.ts";

/** The most that the bodies can share where their meshes don't cross: what curved faces bulge beyond their facets. */
export function bandVolume({ a, b, epsilon, posedBox }: MeshPair, pairs: readonly (readonly [Facet, Facet])[]): number {
  const areas = new Map<Facet, number>();
  const add = (facet: Facet, other: Facet, otherFace: Box3): void => {
    if (facet.dev === 0) return;
    const box = other.dev === 0 ? otherFace : other.box;
    const area = bandArea(facet.corners, (point) => heightOver(other, point), facet.dev + other.dev + epsilon, box);
    areas.set(facet, (areas.get(facet) ?? 0) + area);
  };
  for (const [facetA, facetB] of pairs) {
    add(facetA, facetB, b.faces.get(facetB.face)?.box ?? b.root.box);
    add(facetB, facetA, posedBox(a.faces.get(facetA.face)?.box ?? a.root.box));
  }
  // Strips from several pairs may cover each other, so their sum is capped: strips of 2 and 2 on a
  // facet of area 3 count as 3. With a `dev` of 0.01 that gives about 0.06.
  return [...areas].reduce((sum, [facet, area]) => sum + Math.min(area, facet.area) * 2 * (facet.dev + epsilon), 0);
}
