import type { IndexedMesh } from "#foundation/geometry/triangles/indexed-mesh.ts";
import type { AxisDefinition } from "#foundation/model/feature-kinds/construction/construction-axis.ts";
import type { PlaneDefinition } from "#foundation/model/feature-kinds/construction/construction-plane.ts";
import { placedMesh } from "#foundation/model/reference-mesh/display-body.ts";
import type { ReferenceMesh } from "#foundation/model/reference-mesh/reference-mesh.ts";

import { findingAt, surveyMesh, type FindingKind, type Findings } from "./survey-mesh.ts";

export type MeshFacet = Extract<PlaneDefinition, { readonly kind: "meshFacet" }>;
export type MeshCylinder = Extract<AxisDefinition, { readonly kind: "meshCylinder" }>;

interface Known extends Partial<Record<FindingKind, Findings>> {
  survey?: ReturnType<typeof surveyMesh>;
}

const knownOfMeshes = new WeakMap<IndexedMesh, Known>();

/** What has been worked out of a mesh so far, here or in a worker. */
export function knownOf(triangles: IndexedMesh): Known {
  const known = knownOfMeshes.get(triangles) ?? {};
  knownOfMeshes.set(triangles, known);
  return known;
}

function findingsOf(mesh: ReferenceMesh, kind: FindingKind): Findings {
  const triangles = placedMesh(mesh);
  const known = knownOf(triangles);
  known[kind] ??= (known.survey ??= surveyMesh(triangles))[kind]();
  return known[kind];
}

/** The plane of the flat region around a triangle; null for one without area. */
export function meshFacetDatum(mesh: ReferenceMesh, triangle: number): MeshFacet | null {
  const found = findingAt(findingsOf(mesh, "facets"), triangle);
  if (!found) return null;
  const { point, direction: normal, size } = found;
  return { kind: "meshFacet", mesh: { meshId: mesh.id, triangle }, point, normal, size };
}

/** The axis of the round hole or shaft that a triangle belongs to. */
export function meshCylinderDatum(mesh: ReferenceMesh, triangle: number): MeshCylinder | null {
  const found = findingAt(findingsOf(mesh, "cylinders"), triangle);
  if (!found) return null;
  const { point, direction: dir, size } = found;
  return { kind: "meshCylinder", mesh: { meshId: mesh.id, triangle }, point, dir, size };
}
