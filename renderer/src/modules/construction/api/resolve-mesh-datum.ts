/*
 * Completes a reference to a mesh vertex or triangle that came in through the API with geometry
 * measured on the mesh. The mesh is found by id and the index is tested before anything is
 * measured; a wrong id, a wrong index or an unsuitable triangle throws an error with a message for
 * the caller.
 */
import { isRecord } from "#foundation/basics/values/value-tests.ts";
import { pointOf, triangleCount } from "#foundation/geometry/triangles/indexed-mesh.ts";
import { placedMesh } from "#foundation/model/reference-mesh/display-body.ts";
import type { ReferenceMesh } from "#foundation/model/reference-mesh/reference-mesh.ts";

import { meshCylinderDatum, meshFacetDatum } from "../mesh-datums/mesh-datums.ts";

/** Fills in what a click on the same vertex or triangle would have measured; hidden meshes serve too. */
export function resolveMeshDatumRef(
  reference: Readonly<Record<string, unknown>>,
  meshes: readonly ReferenceMesh[],
): object {
  const meshOf = (meshId: unknown): ReferenceMesh =>
    meshes.find(({ id }) => id === meshId) ??
    fail(`No reference mesh "${String(meshId)}" (import.mesh returns meshIds)`);

  const { kind } = reference;
  if (kind === "meshVertex") {
    const mesh = meshOf(reference.meshId);
    // `positions` holds three numbers per vertex: 24 of them make 8 vertices, so 0 to 7 are
    // accepted.
    const vertex = indexIn(mesh, "vertex", reference.vertex, mesh.positions.length / 3);
    // The point is spread last, so it replaces one that the caller sent.
    return { ...reference, point: pointOf(placedMesh(mesh), vertex) };
  }
  // Other kinds need nothing from a mesh and come back as the same object.
  if (kind !== "meshFacet" && kind !== "meshCylinder") return reference;
  // `mesh` is unknown input; anything but a record is treated as empty, so that it ends in a
  // readable error below.
  const given = isRecord(reference.mesh) ? reference.mesh : {};
  const mesh = meshOf(given.meshId ?? "");
  const triangle = indexIn(mesh, "triangle", given.triangle, triangleCount(mesh));
  const subject = `Triangle ${triangle} of "${mesh.name}"`;
  return kind === "meshFacet"
    ? (meshFacetDatum(mesh, triangle) ?? fail(`${subject} is degenerate`))
    : (meshCylinderDatum(mesh, triangle) ??
        fail(`${subject} is not on a full faceted cylinder (a round hole or shaft)`));
}

/**
 * Refuses strings, fractions, NaN and negative numbers as well as an index equal to `count`.
 */
function indexIn(mesh: ReferenceMesh, element: string, index: unknown, count: number): number {
  const exists = typeof index === "number" && Number.isInteger(index) && index >= 0 && index < count;
  return exists ? index : fail(`Mesh "${mesh.id}" has no ${element} ${String(index)}`);
}

/**
 * Returning `never` lets it stand after `??` in an expression without widening the type.
 */
function fail(message: string): never {
  throw new Error(message);
}
