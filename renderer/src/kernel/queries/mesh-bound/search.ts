import { vecDot, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { boxDistance, boxSize, type Box3 } from "#foundation/geometry/box3.ts";
import { triangleDistance } from "#foundation/geometry/triangles/tree/triangle-distance.ts";

import type { FacetNode } from "./facet-node.ts";
import { boxSpanOver, gapOf, spanOver, straddles } from "./facet-sides.ts";
import type { Facet } from "./facets.ts";
import type { MeshPair } from "./mesh-pair.ts";
import type { NearPairs } from "./near-pairs.ts";

/** What is farther than this share of the best so far isn't looked into: the answer is a bound, not the distance. */
const PRUNING_FACTOR = 0.3;

export interface SurfaceGap {
  /** The real surfaces are at least this far apart; not above 0 where they may meet. */
  readonly lower: number;
  readonly pointA: Vec3;
  readonly pointB: Vec3;
}

/** Of two nodes the one with more is split. */
export function girth({ box, children }: FacetNode): number {
  const [x, y, z] = boxSize(box);
  return children.length === 0 ? -1 : x + y + z;
}

/** Ends at the first place where the surfaces may meet, unless all such places are to be gathered in `near`. */
export function searchGap({ a, b, epsilon, posedBox, posedFacet }: MeshPair, near: NearPairs | null): SurfaceGap {
  let best: SurfaceGap = { lower: Infinity, pointA: [0, 0, 0], pointB: [0, 0, 0] };
  let pruned = Infinity;

  function isAccepted(bound: number): boolean {
    if ((near && bound <= 0) || bound < PRUNING_FACTOR * best.lower) return true;
    pruned = Math.min(pruned, bound);
    return false;
  }

  function nodeBound(nodeA: FacetNode, nodeB: FacetNode): number {
    const box = posedBox(nodeA.box);
    const gapTo = (facet: Facet): number =>
      Math.max(boxDistance(box, facet.box), gapOf(boxSpanOver(facet, box))) - facet.dev;
    const plain = Math.max(
      boxDistance(box, nodeB.box),
      nodeA.flat ? gapOf(boxSpanOver(posedFacet(nodeA.flat), nodeB.box)) : 0,
      nodeB.flat ? gapOf(boxSpanOver(nodeB.flat, box)) : 0,
    );
    const refined = nodeB.items.length > 0 ? Math.min(...nodeB.items.map(gapTo)) : -Infinity;
    return Math.max(plain - nodeB.dev, refined) - nodeA.dev - epsilon;
  }

  const staysBeside = (plane: Facet, box: Box3): boolean => !straddles(boxSpanOver(plane, box), epsilon);

  /** Flat faces that look at each other and don't cross add nothing once the bodies are known to touch. */
  function onlyRest({ flat: flatA, box: boxA }: FacetNode, { flat: flatB, box: boxB }: FacetNode): boolean {
    if (best.lower > 0 || !flatA || !flatB) return false;
    const posed = posedFacet(flatA);
    return vecDot(posed.normal, flatB.normal) < 0 && (staysBeside(posed, boxB) || staysBeside(flatB, posedBox(boxA)));
  }

  function meet(facetA: Facet, facetB: Facet): void {
    const band = facetA.dev + facetB.dev + epsilon;
    if (!isAccepted(boxDistance(facetA.box, facetB.box) - band)) return;
    if (!isAccepted(Math.max(gapOf(spanOver(facetB, facetA)), gapOf(spanOver(facetA, facetB))) - band)) return;
    if (best.lower > 0) {
      const { distance, pointA, pointB } = triangleDistance(facetA.corners, facetB.corners);
      if (distance - band < best.lower) best = { lower: distance - band, pointA, pointB };
    }
    if (best.lower <= 0) near?.offer(facetA, facetB);
  }

  const stack = [{ nodeA: a.root, nodeB: b.root, bound: -Infinity }];
  for (let next = stack.pop(); next && (near ? !near.isFull : best.lower > 0); next = stack.pop()) {
    const { nodeA, nodeB, bound } = next;
    if (!isAccepted(bound) || onlyRest(nodeA, nodeB)) continue;
    for (const facetA of nodeA.items) for (const facetB of nodeB.items) meet(posedFacet(facetA), facetB);
    const halves =
      girth(nodeA) >= girth(nodeB)
        ? nodeA.children.map((child) => ({ nodeA: child, nodeB, bound: nodeBound(child, nodeB) }))
        : nodeB.children.map((child) => ({ nodeA, nodeB: child, bound: nodeBound(nodeA, child) }));
    stack.push(...halves.toSorted((first, second) => second.bound - first.bound));
  }
  return { ...best, lower: Math.min(best.lower, pruned) };
}
