import { vecDot, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";

import { boxAround, boxCentre, boxDistance, boxReach, boxSize, type Box3 } from "../box3.ts";

import { closestPointOnTriangle, triangleDistance, type NearestPoints, type Triangle } from "./triangle-distance.ts";
import { boxOfNode, triangleOfTree, type TriangleTree } from "./triangle-tree.ts";

/** Of triangles that are as near as the best but for rounding, as on parallel faces, there may be thousands. */
const TIE = 1e-6;

/** A node of a tree, or one triangle of a leaf. */
interface Branch {
  readonly box: Box3;
  /** Of two branches the one with more is split. */
  readonly girth: number;
  readonly node: number;
  readonly triangle: Triangle | null;
}

function branch(box: Box3, node: number, triangle: Triangle | null): Branch {
  const size = boxSize(box);
  return { box, girth: size[0] + size[1] + size[2], node, triangle };
}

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
  const [{ triangle }, small] = a.girth >= b.girth ? [a, b] : [b, a];
  if (!triangle) return plain;
  // The box of a large, slanted triangle says little. But all of it lies behind the plane through its nearest point.
  const centre = boxCentre(small.box);
  const foot = closestPointOnTriangle(centre, triangle);
  const away = vecSub(centre, foot);
  const length = Math.sqrt(vecDot(away, away));
  if (length < TIE) return plain;
  const height = (point: Vec3): number => vecDot(vecSub(point, foot), away);
  const lowest = small.triangle ? Math.min(...small.triangle.map(height)) : height(centre) - boxReach(small.box, away);
  return Math.max(plain, lowest / length);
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
    const splitsFirst = b.triangle !== null || (a.triangle === null && a.girth >= b.girth);
    const pairs = splitsFirst
      ? partsOf(first, a).map((part) => ({ a: part, b, gap: leastGap(part, b) }))
      : partsOf(second, b).map((part) => ({ a, b: part, gap: leastGap(a, part) }));
    for (const pair of pairs.toSorted((p, q) => p.gap - q.gap)) if (canWin(pair.gap)) visit(pair.a, pair.b);
  }

  visit(nodeBranch(first, 0), nodeBranch(second, 0));
  return best;
}
