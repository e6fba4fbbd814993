/*
 * Tells whether a point is inside a body: the bounding box rules out far points cheaply, then a
 * ray grid of the triangles decides.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { boxDistance } from "#foundation/geometry/box3.ts";
import { buildRayGrid, isInsideGrid, type RayGrid } from "#foundation/geometry/triangles/ray-grid.ts";

import type { BodyMesh, ResultBody } from "./result-body.ts";

/**
 * Keyed by the mesh object, so a mesh changed in place would keep its old grid.
 */
const grids = new WeakMap<BodyMesh, RayGrid>();

/** Judged by the body's triangles; a point on its surface is outside. */
export function pointInBody({ mesh, min, max }: Pick<ResultBody, "mesh" | "min" | "max">, point: Vec3): boolean {
  if (boxDistance([min, max], [point, point]) > 0) return false;
  let grid = grids.get(mesh);
  if (!grid) {
    grid = buildRayGrid(mesh);
    grids.set(mesh, grid);
  }
  return isInsideGrid(grid, point);
}
