import { vecDistance, vecLength } from "#foundation/basics/math/vec3.ts";

import { boxCentre, boxDistance, boxSize, type Box3 } from "../box3.ts";

import { closestPointOnTriangle, triangleDistance, type NearestPoints } from "./triangle-distance.ts";
import type { BoxedTriangle, TriangleTree } from "./triangle-tree.ts";

/** Of triangles that are as near as the best but for rounding, as on parallel faces, there may be thousands. */
const TIE = 1e-6;

const isLeaf = ({ items }: TriangleTree): boolean => items.length > 0;
const radiusOf = (box: Box3): number => vecLength(boxSize(box)) / 2;

/** The box of a large, slanted triangle says little about it; the ball around the other box says more. */
function gapToTriangles(items: readonly BoxedTriangle[], box: Box3): number {
  const centre = boxCentre(box);
  const distances = items.map(({ corners }) => vecDistance(centre, closestPointOnTriangle(centre, corners)));
  return Math.min(...distances) - radiusOf(box);
}

/** No two triangles of the two are nearer than this. */
function leastGap(a: TriangleTree, b: TriangleTree): number {
  const plain = boxDistance(a.box, b.box);
  const [large, small] = radiusOf(a.box) >= radiusOf(b.box) ? [a, b] : [b, a];
  return isLeaf(large) ? Math.max(plain, gapToTriangles(large.items, small.box)) : plain;
}

/** Where the triangles of two trees come nearest; null when one has none. */
export function nearestBetweenTrees(first: TriangleTree, second: TriangleTree): NearestPoints | null {
  let best: NearestPoints | null = null;
  const canWin = (gap: number): boolean => gap < (best ? best.distance - TIE : Infinity);

  function meet({ items }: TriangleTree, { items: others }: TriangleTree): void {
    for (const a of items) {
      for (const b of others) {
        if (!canWin(boxDistance(a.box, b.box))) continue;
        const nearest = triangleDistance(a.corners, b.corners);
        if (canWin(nearest.distance)) best = nearest;
      }
    }
  }

  function visit(a: TriangleTree, b: TriangleTree): void {
    if (isLeaf(a) && isLeaf(b)) return meet(a, b);
    const splitsFirst = isLeaf(b) || (!isLeaf(a) && radiusOf(a.box) >= radiusOf(b.box));
    const halves = splitsFirst ? a.children.map((half) => ({ a: half, b })) : b.children.map((half) => ({ a, b: half }));
    const ranked = halves.map((pair) => ({ pair, gap: leastGap(pair.a, pair.b) })).toSorted((p, q) => p.gap - q.gap);
    for (const { pair, gap } of ranked) if (canWin(gap)) visit(pair.a, pair.b);
  }

  visit(first, second);
  return best;
}
