import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { boxAround } from "#foundation/geometry/box3.ts";
import { nearestBetweenTrees } from "#foundation/geometry/triangles/tree-distance.ts";
import {
  boxedTriangles,
  buildTriangleTree,
  type BoxedTriangle,
  type TriangleTree,
} from "#foundation/geometry/triangles/triangle-tree.ts";
import { edgePoint } from "#foundation/model/evaluation/edge-points.ts";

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

/** A triangle without an area. */
const piece = (from: Vec3, to: Vec3): BoxedTriangle => ({ corners: [from, to, to], box: boxAround([from, to]) });

function treeOf(item: MeasuredItem): TriangleTree {
  const over = (source: object, triangles: () => readonly BoxedTriangle[]): TriangleTree =>
    kept(trees, source, () => buildTriangleTree(triangles()));
  switch (item.kind) {
    case "point":
      return over(item.point, () => [piece(item.point, item.point)]);
    case "edge": {
      const { segments } = item.edge;
      const pieceAt = (at: number) => piece(edgePoint(segments, 2 * at), edgePoint(segments, 2 * at + 1));
      return over(segments, () => Array.from({ length: segments.length / 6 }, (_, at) => pieceAt(at)));
    }
    case "face": {
      const { positions, indices } = item.body.mesh;
      const { triangleStart: start, triangleCount: count } = item.face;
      return over(item.face, () =>
        boxedTriangles({ positions, indices: indices.subarray(3 * start, 3 * (start + count)) }),
      );
    }
    case "body":
    case "mesh":
      return over(item.body.mesh, () => boxedTriangles(item.body.mesh));
  }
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
