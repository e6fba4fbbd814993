/*
 * Puts triangles into a binary tree of boxes and answers two questions with it: how far a point is
 * from the surface, and whether a closed surface holds it. A mesh first becomes triangles with
 * their own boxes, which are split by their centres until the groups are small. Each node's box is
 * made from its parts, so a search can pass over a whole branch by looking at one box. The
 * distance search carries one shrinking best value through the branches, while the inside test
 * adds up ray crossings. Searches keep their state in local variables and leave the tree as it was
 * built.
 */
import { vecAdd, vecDistance, vecLength, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";

import { boxAround, boxDistance, boxOfParts, boxSize, type Box3 } from "../box3.ts";

import { cornersOf, pointOf, triangleCount, type IndexedMesh } from "./indexed-mesh.ts";
import { closestPointOnTriangle, segmentTriangleHit, type Triangle } from "./triangle-distance.ts";

export interface BoxedTriangle {
  readonly corners: Triangle;
  readonly box: Box3;
}

/** Boxes in boxes, so that a search meets only the triangles near its place. Only leaves hold triangles. */
export interface TriangleTree<Item extends BoxedTriangle = BoxedTriangle> {
  readonly box: Box3;
  readonly children: readonly TriangleTree<Item>[];
  readonly items: readonly Item[];
}

const BVH_LEAF_SIZE = 4;
const AXES = [0, 1, 2] as const;
/** Along no axis and no diagonal, where the edges of parts tend to lie. */
const RAY_DIRECTIONS: readonly Vec3[] = [
  [0.5773672, 0.5773402, 0.5773428],
  [-0.7071203, 0.1061322, 0.6990543],
  [0.2671312, -0.9634287, 0.0213342],
];

export function boxedTriangles(mesh: IndexedMesh): BoxedTriangle[] {
  // Each vertex is read once here, so triangles that share a vertex also share its point.
  const points = Array.from({ length: mesh.positions.length / 3 }, (_, vertex) => pointOf(mesh, vertex));
  return Array.from({ length: triangleCount(mesh) }, (_, triangle) => {
    const [a, b, c] = cornersOf(mesh, triangle);
    const corners: Triangle = [points[a] ?? [0, 0, 0], points[b] ?? [0, 0, 0], points[c] ?? [0, 0, 0]];
    return { corners, box: boxAround(corners) };
  });
}

export function buildTriangleTree<Item extends BoxedTriangle>(items: readonly Item[]): TriangleTree<Item> {
  // An empty list ends here too, as a leaf without items.
  if (items.length <= BVH_LEAF_SIZE) return { box: boxOfParts(items), children: [], items };
  const { axis, middle } = widestSpread(items);
  const below: Item[] = [];
  const above: Item[] = [];
  // Both sides of the comparison are doubled centres, which saves halving. Boxes from 0 to 2 and
  // from 4 to 6 give 2 and 10 with a middle of 6, so the first goes below and the second above.
  for (const item of items) (item.box[0][axis] + item.box[1][axis] < middle ? below : above).push(item);
  const half = items.length >> 1;
  // When all centres coincide, none is less than the middle and `below` stays empty. Halving the
  // list by count then still makes both sides smaller, without which the recursion would never
  // end.
  const sides = below.length > 0 ? [below, above] : [items.slice(0, half), items.slice(half)];
  const children = sides.map((side) => buildTriangleTree(side));
  return { box: boxOfParts(children), children, items: [] };
}

/** The axis along which the centres lie farthest apart, and twice their middle. */
function widestSpread(items: readonly BoxedTriangle[]): { readonly axis: 0 | 1 | 2; readonly middle: number } {
  const spreads = AXES.map((axis) => {
    let least = Infinity;
    let most = -Infinity;
    for (const { box } of items) {
      const centre = box[0][axis] + box[1][axis];
      if (centre < least) least = centre;
      if (centre > most) most = centre;
    }
    return { axis, middle: (least + most) / 2, width: most - least };
  });
  // On equal widths the earlier axis stays.
  return spreads.reduce((widest, other) => (other.width > widest.width ? other : widest));
}

/** The distance to the nearest triangle, or `limit` when none is nearer than that. */
export function distanceToTree(tree: TriangleTree, point: Vec3, limit = Infinity): number {
  // A box without size, so that the box distance also serves for a point.
  const place: Box3 = [point, point];
  let best = limit;
  const visit = ({ items, children: [left, right] }: TriangleTree): void => {
    for (const { corners, box } of items) {
      if (boxDistance(place, box) < best)
        best = Math.min(best, vecDistance(point, closestPointOnTriangle(point, corners)));
    }
    if (!left || !right) return;
    // The nearer side goes first, as it is likelier to lower `best`. The second check reads `best`
    // after that visit and can then skip the farther side.
    const [toLeft, toRight] = [boxDistance(place, left.box), boxDistance(place, right.box)];
    if (Math.min(toLeft, toRight) < best) visit(toLeft <= toRight ? left : right);
    if (Math.max(toLeft, toRight) < best) visit(toLeft <= toRight ? right : left);
  };
  visit(tree);
  return best;
}

/**
 * The radius is also the search limit, so branches beyond it are skipped. A triangle at exactly
 * the radius doesn't count as near.
 */
export const isNearTree = (tree: TriangleTree, point: Vec3, radius: number): boolean =>
  distanceToTree(tree, point, radius) < radius;

/** Whether a closed mesh holds a point that isn't on it. A ray through an edge miscounts, so three of them vote. */
export function isInsideByRays(tree: TriangleTree, point: Vec3): boolean {
  if (boxDistance([point, point], tree.box) > 0) return false;
  // The directions have a length of about 1, so twice the box's diagonal takes the ray's end out
  // of the box from any point in it.
  const reach = 2 * vecLength(boxSize(tree.box));
  const votes = RAY_DIRECTIONS.filter((direction) => {
    const ray = [point, vecAdd(point, vecScale(direction, reach))] as const;
    const crossings = ({ box, items, children }: TriangleTree): number =>
      meetsRay(box, point, direction)
        ? children.reduce(
            (sum, child) => sum + crossings(child),
            items.filter(({ corners }) => segmentTriangleHit(ray, corners)).length,
          )
        : 0;
    // Each crossing changes between inside and outside, so an odd count means that the ray began
    // inside.
    return crossings(tree) % 2 === 1;
  });
  return votes.length >= 2;
}

/**
 * Cuts the ray down to the stretch that lies between the box's two planes on each axis. No
 * component of the directions is 0, so the divisions stay finite.
 */
function meetsRay([min, max]: Box3, origin: Vec3, direction: Vec3): boolean {
  // Starting at 0 leaves out boxes that lie wholly behind the origin.
  let [enter, leave] = [0, Infinity];
  for (const axis of AXES) {
    const [a, b] = [(min[axis] - origin[axis]) / direction[axis], (max[axis] - origin[axis]) / direction[axis]];
    enter = Math.max(enter, Math.min(a, b));
    leave = Math.min(leave, Math.max(a, b));
  }
  // In a flat box both ends of the stretch coincide, and the slack keeps rounding from losing it.
  return enter <= leave + 1e-9;
}
