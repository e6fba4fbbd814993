import { vecDistance } from "#foundation/basics/math/vec3.ts";

import { boxAround, boxCentre, boxDistance, type Box3 } from "../box3.ts";

import { closestPointOnTriangle, triangleDistance, type NearestPoints, type Triangle } from "./triangle-distance.ts";
import { boxOfNode, triangleOfTree, type TriangleTree } from "./triangle-tree.ts";

/** Of triangles that are as near as the best but for rounding, as on parallel faces, there may be thousands. */
const TIE = 1e-6;

/** A node of a tree, or one triangle of a leaf. */
interface Branch {
  readonly box: Box3;
  /** Of the ball around the box. */
  readonly radius: number;
  readonly node: number;
  readonly triangle: Triangle | null;
}

const branch = (box: Box3, node: number, triangle: Triangle | null): Branch => ({
  box,
  radius: vecDistance(box[0], box[1]) / 2,
  node,
  triangle,
});

const nodeBranch = (tree: TriangleTree, node: number): Branch => branch(boxOfNode(tree, node), node, null);

function partsOf(tree: TriangleTree, { node }: Branch): readonly Branch[] {
  const [first, count] = [tree.first[node] ?? 0, tree.count[node] ?? 0];
  if (count === 0) return [nodeBranch(tree, first), nodeBranch(tree, first + 1)];
  return Array.from({ length: count }, (_, at) => {
    const triangle = triangleOfTree(tree, first + at);
    return branch(boxAround(triangle), node, triangle);
  });
}

/** Nothing in the two is nearer than this. */
function leastGap(a: Branch, b: Branch): number {
  const plain = boxDistance(a.box, b.box);
  const [{ triangle }, small] = a.radius >= b.radius ? [a, b] : [b, a];
  if (!triangle) return plain;
  // The box of a large, slanted triangle says little about it.
  const centre = boxCentre(small.box);
  return Math.max(plain, vecDistance(centre, closestPointOnTriangle(centre, triangle)) - small.radius);
}

/** Where the triangles of two trees come nearest; null when one has none. */
export function nearestBetweenTrees(first: TriangleTree, second: TriangleTree): NearestPoints | null {
  if (first.triangleCount === 0 || second.triangleCount === 0) return null;
  let best: NearestPoints | null = null;
  const canWin = (gap: number): boolean => gap < (best ? best.distance - TIE : Infinity);

  function visit(a: Branch, b: Branch): void {
    if (a.triangle && b.triangle) {
      const nearest = triangleDistance(a.triangle, b.triangle);
      if (canWin(nearest.distance)) best = nearest;
      return;
    }
    const splitsFirst = b.triangle !== null || (a.triangle === null && a.radius >= b.radius);
    const pairs = splitsFirst
      ? partsOf(first, a).map((part) => ({ a: part, b, gap: leastGap(part, b) }))
      : partsOf(second, b).map((part) => ({ a, b: part, gap: leastGap(a, part) }));
    for (const pair of pairs.toSorted((p, q) => p.gap - q.gap)) if (canWin(pair.gap)) visit(pair.a, pair.b);
  }

  visit(nodeBranch(first, 0), nodeBranch(second, 0));
  return best;
}
