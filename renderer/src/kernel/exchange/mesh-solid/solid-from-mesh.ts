import type { IndexedMesh } from "#foundation/geometry/triangles/indexed-mesh.ts";
import type { PlanarRegion } from "#foundation/geometry/triangles/planar-regions.ts";

import type { Oc, TopoDS_Shape } from "../../library/oc.ts";
import type { KernelContext } from "../../model/kernel-context.ts";

import { buildMeshSolidFaces } from "./build-faces.ts";

const MAX_UNIFY_FACES = 3000;

/** With a face for each region, or failing that for each triangle; null when neither is a valid solid. */
export function solidFromMesh(
  context: KernelContext,
  mesh: IndexedMesh,
  regions: readonly PlanarRegion[],
): TopoDS_Shape | null {
  const { oc } = context;
  for (const merged of [regions, null]) {
    const { solid, faces } = buildMeshSolidFaces(oc, mesh, merged);
    const unified = faces <= MAX_UNIFY_FACES ? unifyFaces(oc, solid) : solid;
    if (context.isSolidValid(unified)) return unified;
  }
  return null;
}

/** Joins neighbouring faces on one surface, and edges on one curve. */
export function unifyFaces(oc: Oc, shape: TopoDS_Shape): TopoDS_Shape {
  const unifier = new oc.ShapeUpgrade_UnifySameDomain(shape, true, true, false);
  unifier.Build();
  return unifier.Shape();
}
