import { vecAdd, vecDot, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { normalOf, type IndexedMesh } from "#foundation/geometry/triangles/indexed-mesh.ts";
import { nearestHitOnTree } from "#foundation/geometry/triangles/tree/tree-ray.ts";
import type { TriangleTree } from "#foundation/geometry/triangles/tree/triangle-tree.ts";
import type { HoleFeature } from "#foundation/model/feature-kinds/modeling/hole.ts";

import type { HoleData } from "../finders/recognized-feature.ts";
import { perpendicularBasis } from "../geometry/axes.ts";
import { stepSize } from "../new-steps.ts";

/** The imported body, for rays. */
export interface Obstacles {
  readonly mesh: IndexedMesh;
  readonly tree: TriangleTree;
}

/** The way from the entry to the wall that a drill would meet behind the hole, or beside another hole in line with it. */
function wayToNextWall({ mesh, tree }: Obstacles, { entry, axis, diameter, depth }: HoleData): number {
  const { u, v } = perpendicularBasis(axis);
  const starts = Array.from({ length: 8 }, (_, at): Vec3 => {
    const angle = (at * Math.PI) / 4;
    const across = vecAdd(vecScale(u, Math.cos(angle)), vecScale(v, Math.sin(angle)));
    return vecAdd(entry, vecScale(across, 0.55 * diameter));
  });
  const ways = [entry, ...starts].map((start) => {
    let hit = nearestHitOnTree(tree, start, axis, depth);
    // Those that start beside the hole leave its own wall first.
    while (hit && vecDot(normalOf(mesh, hit.triangle), axis) > -1e-6) hit = nearestHitOnTree(tree, start, axis, hit.t);
    return hit?.t ?? Infinity;
  });
  return Math.min(...ways);
}

/** Drilled through all, a hole in one wall would go on into the next. */
export function holeExtent(holes: readonly HoleData[], imported: Obstacles): HoleFeature["extent"] {
  const depth = Math.max(...holes.map((hole) => hole.depth));
  if (!holes.every(({ through }) => through)) return { kind: "blind", depth: stepSize(depth) };
  const nextWall = Math.min(...holes.map((hole) => wayToNextWall(imported, hole)));
  if (nextWall === Infinity) return { kind: "through" };
  return { kind: "blind", depth: stepSize((depth + nextWall) / 2), throughWall: true };
}
