import type { IndexedMesh } from "#foundation/geometry/triangles/indexed-mesh.ts";
import type { PlanarRegion } from "#foundation/geometry/triangles/planar-regions.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import { isValidShape } from "#kernel/library/valid-shape.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";

import { buildMeshSolidFaces } from "./build-faces.ts";

const MAX_UNIFY_FACES = 3000;

/** With a face for each region, or failing that for each triangle; null when neither is a valid solid. */
export function solidFromMesh(
  context: KernelContext,
  mesh: IndexedMesh,
  regions: readonly PlanarRegion[],
): TopoDS_Shape | null {
  const { oc, isSolidValid } = context;
  const build = (merged: readonly PlanarRegion[] | null): TopoDS_Shape | undefined => {
    const { solid, faces } = buildMeshSolidFaces(oc, mesh, merged);
    return faces <= MAX_UNIFY_FACES ? [unifyFaces(oc, solid), solid].find(isSolidValid) : [solid].find(isSolidValid);
  };
  return build(regions) ?? build(withoutSpoiltLoops(context, mesh, regions)) ?? build(null) ?? null;
}

/** The outline of a region may run back over itself by a hair: such a one is left to its triangles. */
const withoutSpoiltLoops = (
  { oc, facesOf }: KernelContext,
  mesh: IndexedMesh,
  regions: readonly PlanarRegion[],
): readonly PlanarRegion[] =>
  regions.map((region) => {
    if (region.triangles.length === 1 || !region.loops) return region;
    const isSound = facesOf(buildMeshSolidFaces(oc, mesh, [region]).solid).every((face) => isValidShape(oc, face));
    return isSound ? region : { ...region, loops: null };
  });

/** Joins neighbouring faces on one surface, and edges on one curve. */
export function unifyFaces(oc: Oc, shape: TopoDS_Shape): TopoDS_Shape {
  const unifier = new oc.ShapeUpgrade_UnifySameDomain(shape, true, true, false);
  unifier.Build();
  return unifier.Shape();
}
