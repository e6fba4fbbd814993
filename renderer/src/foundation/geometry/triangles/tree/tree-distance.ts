import { leastGap, isTriangle, triangleBranch, girthOf, type Branch } from "./branch-gap.ts";
import { triangleDistance, type NearestPoints } from "./triangle-distance.ts";
import { triangleOfTree, type TriangleTree } from "./triangle-tree.ts";

/** Of triangles that are as near as the best but for rounding, as on parallel faces, there may be thousands. */
const TIE = 1e-6;

/** Where the triangles of two trees come nearest; null when one has none, or when none come nearer than `limit`. */
export function nearestBetweenTrees(first: TriangleTree, second: TriangleTree, limit = Infinity): NearestPoints | null {
  if (first.triangleCount === 0 || second.triangleCount === 0) return null;
  let best: NearestPoints | null = null;
  let toBeat = limit;

  function visit(a: Branch, b: Branch): void {
    if (isTriangle(a) && isTriangle(b)) {
      const nearest = triangleDistance(triangleOfTree(first, ~a), triangleOfTree(second, ~b));
      if (nearest.distance < toBeat) [best, toBeat] = [nearest, nearest.distance - TIE];
    } else if (isTriangle(b) || (!isTriangle(a) && girthOf(first, a) >= girthOf(second, b))) {
      split(first, a, second, b);
    } else {
      split(second, b, first, a);
    }
  }

  function split(tree: TriangleTree, node: Branch, otherTree: TriangleTree, other: Branch): void {
    const start = tree.first[node] ?? 0;
    const count = tree.count[node] ?? 0;
    for (let at = start; at < start + count; at++) {
      if (leastGap(tree, triangleBranch(at), otherTree, other, toBeat) < toBeat) enter(tree, triangleBranch(at), other);
    }
    if (count > 0) return;
    // The nearer child first, since it is the likelier to lower the bound.
    const gap = leastGap(tree, start, otherTree, other, toBeat);
    const nextGap = leastGap(tree, start + 1, otherTree, other, toBeat);
    if (Math.min(gap, nextGap) < toBeat) enter(tree, gap <= nextGap ? start : start + 1, other);
    if (Math.max(gap, nextGap) < toBeat) enter(tree, gap <= nextGap ? start + 1 : start, other);
  }

  const enter = (tree: TriangleTree, part: Branch, other: Branch): void =>
    tree === first ? visit(part, other) : visit(other, part);

  visit(0, 0);
  return best;
}
