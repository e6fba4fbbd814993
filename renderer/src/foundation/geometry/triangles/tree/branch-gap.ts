/** Lower bounds for the search between two trees. It asks for them by the million, so nothing here allocates. */
import type { TriangleTree } from "./triangle-tree.ts";

/** A node by its number, or one triangle by the complement of its place in `tri`. */
export type Branch = number;

export const triangleBranch = (place: number): Branch => ~place;
export const isTriangle = (branch: Branch): boolean => branch < 0;

/** The centres and half sizes of the two branches at hand. */
const boxA = new Float64Array(6);
const boxB = new Float64Array(6);
/** Of length 1, from the large triangle towards the other branch. */
const direction = new Float64Array(3);

/** Answers the sum of its sides. */
function readBox({ bounds, tri }: TriangleTree, branch: Branch, box: Float64Array): number {
  let girth = 0;
  for (let axis = 0; axis < 3; axis++) {
    let least: number;
    let most: number;
    if (branch < 0) {
      const a = tri[9 * ~branch + axis] ?? 0;
      const b = tri[9 * ~branch + axis + 3] ?? 0;
      const c = tri[9 * ~branch + axis + 6] ?? 0;
      least = Math.min(a, b, c);
      most = Math.max(a, b, c);
    } else {
      least = bounds[6 * branch + axis] ?? 0;
      most = bounds[6 * branch + axis + 3] ?? 0;
    }
    box[axis] = (least + most) / 2;
    box[axis + 3] = (most - least) / 2;
    girth += most - least;
  }
  return girth;
}

export const girthOf = (tree: TriangleTree, branch: Branch): number => readBox(tree, branch, boxA);

/** Nothing in the two is nearer than this. No effort is spent on getting beyond `enough`. */
export function leastGap(treeA: TriangleTree, a: Branch, treeB: TriangleTree, b: Branch, enough: number): number {
  const isALarger = readBox(treeA, a, boxA) >= readBox(treeB, b, boxB);
  let squared = 0;
  for (let axis = 0; axis < 3; axis++) {
    const apart = Math.abs((boxA[axis] ?? 0) - (boxB[axis] ?? 0)) - (boxA[axis + 3] ?? 0) - (boxB[axis + 3] ?? 0);
    if (apart > 0) squared += apart * apart;
  }
  const plain = Math.sqrt(squared);
  if (plain >= enough || !isTriangle(isALarger ? a : b)) return plain;
  const slanted = isALarger
    ? gapFromTriangle(treeA.tri, 9 * ~a, treeB, b, boxB, enough)
    : gapFromTriangle(treeB.tri, 9 * ~b, treeA, a, boxA, enough);
  return slanted > plain ? slanted : plain;
}

/** The box of a large, slanted triangle says little. But the gap along any one direction is a lower bound too. */
function gapFromTriangle(
  large: Float64Array,
  at: number,
  tree: TriangleTree,
  other: Branch,
  box: Float64Array,
  enough: number,
): number {
  const reach = aimAt(large, at, box, 0);
  if (!isTriangle(other)) {
    const gap = lowestOfBox(tree.bounds, other) - reach;
    return gap < enough && enough < Infinity && liesAbove(tree, other, reach + enough) ? enough : gap;
  }
  const { tri } = tree;
  const corner = lowestCorner(tri, 9 * ~other);
  const gap = height(tri, corner) - reach;
  if (gap >= enough) return gap;
  // The nearest corner gives a better direction, and the exact distance costs a hundred times as much.
  const nextReach = aimAt(large, at, tri, corner);
  const nextGap = Math.max(gap, height(tri, lowestCorner(tri, 9 * ~other)) - nextReach);
  return nextGap >= enough ? nextGap : Math.max(nextGap, gapAcrossSides(large, at, tri, 9 * ~other, enough));
}

/** Where two sides come nearest, the direction at right angles to both shows the whole gap. */
function gapAcrossSides(one: Float64Array, at: number, other: Float64Array, otherAt: number, enough: number): number {
  let gap = 0;
  for (let pair = 0; pair < 9 && gap < enough; pair++) {
    const side = pair % 3;
    const otherSide = (pair - side) / 3;
    for (let axis = 0; axis < 3; axis++) {
      direction[axis] =
        span(one, at, side, axis + 1) * span(other, otherAt, otherSide, axis + 2) -
        span(one, at, side, axis + 2) * span(other, otherAt, otherSide, axis + 1);
    }
    normalizeDirection();
    const above = height(other, lowestCorner(other, otherAt)) - reachOf(one, at);
    gap = Math.max(gap, above, height(one, lowestCorner(one, at)) - reachOf(other, otherAt));
  }
  return gap;
}

/** Of a triangle's side along an axis; both count round. */
const span = (tri: Float64Array, at: number, side: number, axis: number): number =>
  (tri[at + 3 * ((side + 1) % 3) + (axis % 3)] ?? 0) - (tri[at + 3 * side + (axis % 3)] ?? 0);

const reachOf = (tri: Float64Array, at: number): number =>
  Math.max(height(tri, at), height(tri, at + 3), height(tri, at + 6));

/** None stays none, which shows no gap. */
function normalizeDirection(): void {
  const squared = height(direction, 0);
  const scale = squared > 0 ? 1 / Math.sqrt(squared) : 0;
  for (let axis = 0; axis < 3; axis++) direction[axis] = scale * (direction[axis] ?? 0);
}

/** Of a point, along the direction. */
const height = (values: Float64Array, at: number): number =>
  (direction[0] ?? 0) * (values[at] ?? 0) +
  (direction[1] ?? 0) * (values[at + 1] ?? 0) +
  (direction[2] ?? 0) * (values[at + 2] ?? 0);

function lowestOfBox(bounds: Float64Array, node: number): number {
  const x = direction[0] ?? 0;
  const y = direction[1] ?? 0;
  const z = direction[2] ?? 0;
  const at = 6 * node;
  return (
    x * (bounds[x < 0 ? at + 3 : at] ?? 0) +
    y * (bounds[y < 0 ? at + 4 : at + 1] ?? 0) +
    z * (bounds[z < 0 ? at + 5 : at + 2] ?? 0)
  );
}

/** A box juts out far beyond a slanted surface, and asking its contents is cheaper than aiming at each part anew. */
function liesAbove(tree: TriangleTree, node: number, level: number): boolean {
  const start = tree.first[node] ?? 0;
  const count = tree.count[node] ?? 0;
  if (count > 0) {
    for (let at = 9 * start; at < 9 * (start + count); at += 3) if (height(tree.tri, at) < level) return false;
    return true;
  }
  const one = lowestOfBox(tree.bounds, start);
  const next = lowestOfBox(tree.bounds, start + 1);
  // The lower first: one corner below the level ends it.
  const lower = one <= next ? 0 : 1;
  return (
    (Math.min(one, next) >= level || liesAbove(tree, start + lower, level)) &&
    (Math.max(one, next) >= level || liesAbove(tree, start + 1 - lower, level))
  );
}

function lowestCorner(tri: Float64Array, at: number): number {
  const lower = height(tri, at) <= height(tri, at + 3) ? at : at + 3;
  return height(tri, lower) <= height(tri, at + 6) ? lower : at + 6;
}

const shareOf = (part: number, whole: number): number => (part <= 0 ? 0 : part >= whole ? 1 : part / whole);

/** Turns the direction from the triangle's nearest place to a point, and answers how far the triangle reaches along it. */
function aimAt(tri: Float64Array, at: number, points: Float64Array, point: number): number {
  let uu = 0;
  let uv = 0;
  let vv = 0;
  let up = 0;
  let vp = 0;
  for (let axis = 0; axis < 3; axis++) {
    const origin = tri[at + axis] ?? 0;
    const u = (tri[at + axis + 3] ?? 0) - origin;
    const v = (tri[at + axis + 6] ?? 0) - origin;
    const p = (points[point + axis] ?? 0) - origin;
    uu += u * u;
    uv += u * v;
    vv += v * v;
    up += u * p;
    vp += v * p;
  }
  // The nearest place is origin + s·u + t·v: inside, or else on the best of the three sides.
  const area = uu * vv - uv * uv;
  let s = (vv * up - uv * vp) / area;
  let t = (uu * vp - uv * up) / area;
  if (!(s >= 0 && t >= 0 && s + t <= 1)) {
    const onU = shareOf(up, uu);
    const onV = shareOf(vp, vv);
    const across = shareOf(vp - up + uu - uv, uu + vv - 2 * uv);
    const back = 1 - across;
    const costU = onU * (onU * uu - 2 * up);
    const costV = onV * (onV * vv - 2 * vp);
    const isAcross =
      back * (back * uu - 2 * up) + across * (across * vv - 2 * vp) + 2 * back * across * uv < Math.min(costU, costV);
    s = isAcross ? back : costU <= costV ? onU : 0;
    t = isAcross ? across : costU <= costV ? 0 : onV;
  }
  for (let axis = 0; axis < 3; axis++) {
    const foot = (1 - s - t) * (tri[at + axis] ?? 0) + s * (tri[at + axis + 3] ?? 0) + t * (tri[at + axis + 6] ?? 0);
    direction[axis] = (points[point + axis] ?? 0) - foot;
  }
  normalizeDirection();
  return reachOf(tri, at);
}
