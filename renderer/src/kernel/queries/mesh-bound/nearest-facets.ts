import { boxDistance } from "#foundation/geometry/box3.ts";
import { triangleDistance, type NearestPoints } from "#foundation/geometry/triangles/triangle-distance.ts";

import type { FacetNode } from "./facet-node.ts";
import { gapOf, spanOver } from "./facet-sides.ts";
import type { Facet } from "./facets.ts";
import type { MeshPair } from "./mesh-pair.ts";
import { girth } from "./search.ts";

export interface NearFaces extends NearestPoints {
  /** Both are flat, so that the distance is exact. */
  readonly isExact: boolean;
  readonly faceA: number;
  readonly faceB: number;
}

interface NearFacesOptions {
  /** Only pairs that may be nearer are answered. */
  readonly limit: number;
  /** Whether pairs of flat faces count too. */
  readonly withFlat: boolean;
}

/** Where the meshes of two faces are nearest; nearest first. */
export function nearestFacets(
  { a, b, posedBox, posedFacet }: MeshPair,
  { limit, withFlat }: NearFacesOptions,
): readonly NearFaces[] {
  const byFaces = new Map<string, NearFaces>();
  let least = limit;

  function meet(facetA: Facet, facetB: Facet): void {
    const band = facetA.dev + facetB.dev;
    const key = `${facetA.face}:${facetB.face}`;
    const toBeat = Math.min(least + band, byFaces.get(key)?.distance ?? Infinity);
    if ((band === 0 && !withFlat) || boxDistance(facetA.box, facetB.box) >= toBeat) return;
    if (Math.max(gapOf(spanOver(facetB, facetA)), gapOf(spanOver(facetA, facetB))) >= toBeat) return;
    const nearest = triangleDistance(facetA.corners, facetB.corners);
    if (nearest.distance >= toBeat) return;
    byFaces.set(key, { ...nearest, isExact: band === 0, faceA: facetA.face, faceB: facetB.face });
    least = Math.min(least, nearest.distance + band);
  }

  const paired = (nodeA: FacetNode, nodeB: FacetNode) => ({
    nodeA,
    nodeB,
    gap: boxDistance(posedBox(nodeA.box), nodeB.box),
  });
  const stack = [paired(a.root, b.root)];
  for (let next = stack.pop(); next; next = stack.pop()) {
    const { nodeA, nodeB, gap } = next;
    const band = nodeA.dev + nodeB.dev;
    if ((band === 0 && !withFlat) || gap >= least + band) continue;
    for (const facetA of nodeA.items) for (const facetB of nodeB.items) meet(posedFacet(facetA), facetB);
    const halves =
      girth(nodeA) >= girth(nodeB)
        ? nodeA.children.map((child) => paired(child, nodeB))
        : nodeB.children.map((child) => paired(nodeA, child));
    stack.push(...halves.toSorted((first, second) => second.gap - first.gap));
  }
  return [...byFaces.values()].toSorted((first, second) => first.distance - second.distance);
}
