/*
 * Walks both trees together and keeps, for each pair of faces, the closest pair of facets it
 * meets. Nodes and facets are dropped by cheap lower bounds before the exact triangle distance is
 * computed. Each find lowers `least` and renews the direction `across`, so early finds near the
 * minimum spare much of the later work.
 */
import { vecDot, vecNormalize, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { boxCentre, boxDistance, boxReach } from "#foundation/geometry/box3.ts";
import { transformDirectionBy, transformPointBy } from "#foundation/geometry/placement.ts";
import { triangleDistance, type NearestPoints } from "#foundation/geometry/triangles/tree/triangle-distance.ts";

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
  { a, b, aInB, bInA, posedBox, posedFacet }: MeshPair,
  { limit, withFlat }: NearFacesOptions,
): readonly NearFaces[] {
  const byFaces = new Map<string, NearFaces>();
  // An upper bound for the real distance: mesh distance plus both deviations. Since the real faces
  // may also be nearer than their meshes, a pair is dropped only from `least + band` on. With
  // `least` 2 and a band of 0.1, a mesh distance of 2.05 is still looked into.
  let least = limit;
  /**
   * From A to B at one of the nearest places so far. What lies far apart along it needs no closer look, while the boxes
   * of long slanted facets reach towards everything.
   */
  let across: Vec3 = [0, 0, 0];
  // The same direction in the coordinates of A, so that its node boxes can be measured unmoved.
  let acrossInA = across;

  // The distance between the centres along `across`, less what each box reaches towards the other.
  // The gap along one direction can't exceed the true distance, so an outdated direction costs
  // time but loses no pair.
  function nodeGapAcross(nodeA: FacetNode, nodeB: FacetNode): number {
    const apart = vecSub(boxCentre(nodeB.box), transformPointBy(aInB, boxCentre(nodeA.box)));
    return vecDot(across, apart) - boxReach(nodeA.box, acrossInA) - boxReach(nodeB.box, across);
  }

  // From the farthest corner of A to the nearest of B along `across`; negative where they overlap.
  // While `across` is still zero this is 0.
  function gapAcross({ corners: [p, q, r] }: Facet, { corners: [s, t, u] }: Facet): number {
    const farthest = Math.max(vecDot(across, p), vecDot(across, q), vecDot(across, r));
    return Math.min(vecDot(across, s), vecDot(across, t), vecDot(across, u)) - farthest;
  }

  // Expects the facet of A already posed. The tests go from cheap to costly, and each may only
  // drop a pair that can't beat `toBeat`.
  function meet(facetA: Facet, facetB: Facet): void {
    const band = facetA.dev + facetB.dev;
    const key = `${facetA.face}:${facetB.face}`;
    // A pair must be able to beat the overall bound and be nearer than what is already known for
    // the same two faces.
    const toBeat = Math.min(least + band, byFaces.get(key)?.distance ?? Infinity);
    if ((band === 0 && !withFlat) || boxDistance(facetA.box, facetB.box) >= toBeat) return;
    if (Math.max(gapOf(spanOver(facetB, facetA)), gapOf(spanOver(facetA, facetB))) >= toBeat) return;
    if (gapAcross(facetA, facetB) >= toBeat) return;
    const nearest = triangleDistance(facetA.corners, facetB.corners);
    if (nearest.distance >= toBeat) return;
    byFaces.set(key, { ...nearest, isExact: band === 0, faceA: facetA.face, faceB: facetB.face });
    least = Math.min(least, nearest.distance + band);
    across = vecNormalize(vecSub(nearest.pointB, nearest.pointA));
    acrossInA = transformDirectionBy(bInA, across);
  }

  const paired = (nodeA: FacetNode, nodeB: FacetNode) => ({
    nodeA,
    nodeB,
    gap: boxDistance(posedBox(nodeA.box), nodeB.box),
  });
  // A stack of its own takes the place of recursion.
  const stack = [paired(a.root, b.root)];
  for (let next = stack.pop(); next; next = stack.pop()) {
    const { nodeA, nodeB, gap } = next;
    const band = nodeA.dev + nodeB.dev;
    // `least` may have sunk since this pair was pushed, so its gap is tested again. The deviations
    // of the nodes are the largest below them, so the band covers every facet pair there.
    if ((band === 0 && !withFlat) || Math.max(gap, nodeGapAcross(nodeA, nodeB)) >= least + band) continue;
    // Only leaves have items, so this does nothing until both nodes are leaves.
    for (const facetA of nodeA.items) for (const facetB of nodeB.items) meet(posedFacet(facetA), facetB);
    // The larger node is split. A leaf has a girth of -1, so the other one gives way, and two
    // leaves yield no halves.
    const halves =
      girth(nodeA) >= girth(nodeB)
        ? nodeA.children.map((child) => paired(child, nodeB))
        : nodeB.children.map((child) => paired(nodeA, child));
    // The nearer half is pushed last and so popped first, which brings `least` down early.
    stack.push(...halves.toSorted((first, second) => second.gap - first.gap));
  }
  // Pairs of faces kept before `least` sank are still among these, so later entries may be farther
  // than the final bound allows.
  return [...byFaces.values()].toSorted((first, second) => first.distance - second.distance);
}
