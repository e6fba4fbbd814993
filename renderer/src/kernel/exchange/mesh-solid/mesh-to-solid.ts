/*
 * Builds a solid from a triangle mesh, with true cylinders in place of faceted ones where asked.
 * Nested cylinders are tried first, layer by layer; if that gives null, all single ones are
 * replaced at once, and if that fails too, the mesh is built as it is. Both ways work in passes
 * that start again from the full mesh, leaving out the cylinders that failed before.
 */
import { vecDistance } from "#foundation/basics/math/vec3.ts";
import { extractCylinderLayers } from "#foundation/geometry/triangles/cylinders/cylinder-layers.ts";
import type { DetectedCylinder } from "#foundation/geometry/triangles/cylinders/find-cylinders.ts";
import { extractCylinders, removeCylinders } from "#foundation/geometry/triangles/cylinders/remove-cylinders.ts";
import type { IndexedMesh } from "#foundation/geometry/triangles/indexed-mesh.ts";
import { planarFaceRegions, type PlanarRegion } from "#foundation/geometry/triangles/planar-regions.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";

import { applyExactCylinders, cylinderSolid } from "./exact-cylinders.ts";
import { solidFromMesh } from "./solid-from-mesh.ts";

const MOST_PASSES = 3;

export interface MeshSolid {
  readonly shape: TopoDS_Shape;
  /** How many of the cylinders that were found stay faceted. */
  readonly kept: number;
}

/** Round holes and bosses are taken out of the mesh and made anew; those that fail stay in it on the next pass. */
export function meshToSolid(
  context: KernelContext,
  mesh: IndexedMesh,
  options: { readonly tolerant: boolean; readonly cylinders: boolean; readonly nested: boolean },
): MeshSolid {
  const regions = planarFaceRegions(mesh, options.tolerant);
  const layered =
    options.cylinders && options.nested ? solidFromLayers(context, mesh, regions, options.tolerant) : null;
  if (layered) return layered;
  let plain = options.cylinders ? extractCylinders(mesh, regions) : { mesh, cylinders: [] };
  const found = plain.cylinders.length;

  const [pin] = plain.cylinders;
  // Without triangles left there is no base to add to: the lone cylinder is the whole solid.
  if (pin && found === 1 && plain.mesh.indices.length === 0) return { shape: cylinderSolid(context.oc, pin), kept: 0 };

  for (let pass = 0; pass < MOST_PASSES && plain.cylinders.length > 0; pass++) {
    const base = solidFromMesh(context, plain.mesh, planarFaceRegions(plain.mesh, options.tolerant));
    if (!base) break;
    const { solid, failed } = applyExactCylinders(context, base, plain.cylinders);
    // The solid counts only if a pass had no failure. With 5 found and 1 failed in the first pass,
    // the second applies 4 and reports 1 kept.
    if (failed.length === 0) return { shape: solid, kept: found - plain.cylinders.length };
    const others = plain.cylinders.filter((cylinder) => !failed.includes(cylinder));
    // Starts from the full mesh again, so that the facets of failed cylinders come back. If all
    // failed, the loop ends and everything stays faceted.
    plain = removeCylinders(mesh, regions, others);
  }
  const shape = solidFromMesh(context, mesh, regions);
  if (!shape) throw new Error("OCCT could not build a valid solid from this mesh (BRepCheck failed)");
  return { shape, kept: found };
}

/** Null where single holes and bosses are all there is, or too many fail. */
function solidFromLayers(
  context: KernelContext,
  mesh: IndexedMesh,
  regions: readonly PlanarRegion[],
  tolerant: boolean,
): MeshSolid | null {
  const kept: DetectedCylinder[] = [];
  // Layers are extracted anew in each pass, so a failed cylinder is recognised by its radius and
  // origin, not by identity.
  const isWanted = ({ origin, radius }: DetectedCylinder): boolean =>
    !kept.some((ring) => ring.radius === radius && vecDistance(ring.origin, origin) < 1e-6);
  for (let pass = 0; pass < MOST_PASSES; pass++) {
    const { mesh: core, layers } = extractCylinderLayers(mesh, regions, tolerant, isWanted);
    if (layers.length < 2) return null;
    const [pin, ...others] = layers.at(-1) ?? [];
    const isTurned = core.indices.length === 0;
    if (isTurned && (!pin || others.length > 0)) return null;
    let solid =
      isTurned && pin
        ? cylinderSolid(context.oc, pin)
        : solidFromMesh(context, core, planarFaceRegions(core, tolerant));
    const failures = kept.length;
    // Built from the last layer to the first. A turned part has its last layer as the starting
    // solid already, so that one is skipped.
    for (const layer of isTurned ? layers.slice(0, -1).toReversed() : layers.toReversed()) {
      if (!solid) return null;
      const applied = applyExactCylinders(context, solid, layer);
      kept.push(...applied.failed);
      solid = applied.solid;
    }
    // A pass that added failures is thrown away; the next extracts layers without them.
    if (solid && kept.length === failures) return { shape: solid, kept: kept.length };
  }
  return null;
}
