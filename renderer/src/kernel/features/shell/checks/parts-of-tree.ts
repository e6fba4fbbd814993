/*
 * Cuts the triangles of a tree into small parts and gives them all at once as a list.
 */
import { vecDistance } from "#foundation/basics/math/vec3.ts";
import { halvesOfTriangle } from "#foundation/geometry/triangles/tree/halves-of-triangle.ts";
import type { Triangle } from "#foundation/geometry/triangles/tree/triangle-distance.ts";
import { triangleOfTree, type TriangleTree } from "#foundation/geometry/triangles/tree/triangle-tree.ts";

/**
 * A tree that already has that many triangles gets none of them halved.
 */
const MOST_PARTS = 20_000;

/** Its triangles, halved until none is longer than that, as long as they don't get too many. */
export function partsOfTree(tree: TriangleTree, longest: number): readonly Triangle[] {
  const waiting = Array.from({ length: tree.triangleCount }, (_, at) => triangleOfTree(tree, at));
  const parts: Triangle[] = [];
  while (waiting.length > 0) {
    // Taken from the end, so the parts don't come in the order of the tree.
    const part = waiting.pop();
    if (!part) break;
    // The part in hand is in neither list, so the sum leaves it out. At the limit the remaining
    // parts are kept however long they are.
    if (waiting.length + parts.length < MOST_PARTS && lengthOf(part) > longest) waiting.push(...halvesOfTriangle(part));
    else parts.push(part);
  }
  return parts;
}

const lengthOf = ([a, b, c]: Triangle): number => Math.max(vecDistance(a, b), vecDistance(b, c), vecDistance(c, a));
