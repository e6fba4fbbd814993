import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import { boxAround, boxCentre, boxDistance, boxSize, type Box3 } from "../box3.ts";

import {
  closestPointOnTriangle,
  dotOfSpans,
  triangleDistance,
  type NearestPoints,
  type Triangle,
} from "./triangle-distance.ts";
import { boxOfNode, triangleOfTree, type TriangleTree } from "./triangle-tree.ts";

/** Of triangles that are as near as the best but for rounding, as on parallel faces, there may be thousands. */
const TIE = 1e-6;

/** A node of a tree, or one triangle of a leaf. */
interface Branch {
  readonly box: Box3;
  readonly centre: Vec3;
  readonly size: Vec3;
  /** Of two branches the one with more is split. */
  readonly girth: number;
  readonly node: number;
  readonly triangle: Triangle | null;
  /** Made when it is first split: a search comes to it with many others. */
  parts: readonly Branch[] | null;
}

function branch(box: Box3, node: number, triangle: Triangle | null): Branch {
  const size = boxSize(box);
  return { box, centre: boxCentre(box), size, girth: size[0] + size[1] + size[2], node, triangle, parts: null };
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

/** The box of a large, slanted triangle says little. But all of it lies behind the plane through its nearest point. */
function gapFromTriangle(large: Triangle, { centre, size, triangle }: Branch): number {
  const foot = closestPointOnTriangle(centre, large);
  const squared = dotOfSpans(foot, centre, foot, centre);
  if (squared < TIE) return 0;
  let lowest = squared;
  for (let at = 0; at < 3; at++) {
    if (triangle) lowest = Math.min(lowest, dotOfSpans(foot, centre, foot, triangle[at] ?? foot));
    else lowest -= (Math.abs((centre[at] ?? 0) - (foot[at] ?? 0)) * (size[at] ?? 0)) / 2;
  }
  return lowest / Math.sqrt(squared);
}

/** Nothing in the two is nearer than this. */
function leastGap(a: Branch, b: Branch): number {
  const plain = boxDistance(a.box, b.box);
  const large = a.girth >= b.girth ? a : b;
  return large.triangle ? Math.max(plain, gapFromTriangle(large.triangle, large === a ? b : a)) : plain;
}

/** Where the triangles of two trees come nearest; null when one has none. */
export function nearestBetweenTrees(first: TriangleTree, second: TriangleTree): NearestPoints | null {
  if (first.triangleCount === 0 || second.triangleCount === 0) return null;
  let best: NearestPoints | null = null;
  let toBeat = Infinity;
  const waiting = [{ a: nodeBranch(first, 0), b: nodeBranch(second, 0), gap: 0 }];

  /** The nearest of the pairs from `start` on stays last, since it is the likeliest to lower the bound. */
  function offer(a: Branch, b: Branch, start: number): void {
    const gap = leastGap(a, b);
    if (gap >= toBeat) return;
    const last = waiting.length > start ? waiting.at(-1) : undefined;
    waiting.push(last && last.gap < gap ? last : { a, b, gap });
    if (last && last.gap < gap) waiting[waiting.length - 2] = { a, b, gap };
  }

  for (let next = waiting.pop(); next; next = waiting.pop()) {
    const { a, b, gap } = next;
    const start = waiting.length;
    if (gap >= toBeat) continue;
    if (a.triangle && b.triangle) {
      const nearest = triangleDistance(a.triangle, b.triangle);
      if (nearest.distance < toBeat) [best, toBeat] = [nearest, nearest.distance - TIE];
    } else if (b.triangle || (!a.triangle && a.girth >= b.girth)) {
      for (const part of (a.parts ??= partsOf(first, a))) offer(part, b, start);
    } else {
      for (const part of (b.parts ??= partsOf(second, b))) offer(a, part, start);
    }
  }
  return best;
}
