import { nearestBetweenTrees } from "#foundation/geometry/triangles/tree/tree-distance.ts";
import { buildTriangleTree, type TriangleTree } from "#foundation/geometry/triangles/tree/triangle-tree.ts";
import type { TriangleMesh } from "#foundation/geometry/triangles/weld-mesh.ts";

import type { MeasuredItem } from "./measured-item.ts";
import type { PairDistance } from "./measurement.ts";

/** The panel measures anew with every click, so both are kept for as long as their meshes live. */
const trees = new WeakMap<object, TriangleTree>();
const estimates = new WeakMap<TriangleTree, WeakMap<TriangleTree, PairDistance | null>>();

function kept<Key extends object, Value>(cache: WeakMap<Key, Value>, key: Key, make: () => Value): Value {
  const value = cache.get(key) ?? make();
  cache.set(key, value);
  return value;
}

/** The pieces of a polyline, as triangles without an area. */
const piecesOf = (segments: Float32Array): TriangleMesh => ({
  positions: segments,
  indices: Uint32Array.from({ length: segments.length / 2 }, (_, at) => 2 * Math.floor(at / 3) + Math.min(1, at % 3)),
});

const over = (source: object, triangles: () => TriangleMesh): TriangleTree =>
  kept(trees, source, () => buildTriangleTree(triangles()));

function treeOf(item: MeasuredItem): TriangleTree {
  if (item.kind === "point") {
    return over(item.point, () => ({ positions: Float64Array.from(item.point), indices: new Uint32Array(3) }));
  }
  if (item.kind === "edge") return over(item.edge.segments, () => piecesOf(item.edge.segments));
  const { mesh } = item.body;
  if (item.kind !== "face") return over(mesh, () => mesh);
  const { triangleStart: start, triangleCount: count } = item.face;
  return over(item.face, () => ({ ...mesh, indices: mesh.indices.subarray(3 * start, 3 * (start + count)) }));
}

/** From the triangles and polylines that are drawn; null when one of the two has none. */
export function approximateTargetDistance(a: MeasuredItem, b: MeasuredItem): PairDistance | null {
  const [first, second] = [treeOf(a), treeOf(b)];
  const fromFirst = kept(estimates, first, () => new WeakMap());
  return kept(fromFirst, second, () => {
    const nearest = nearestBetweenTrees(first, second);
    return nearest && { ...nearest, approx: true };
  });
}
