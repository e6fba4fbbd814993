import { vecMidpoint } from "#foundation/basics/math/vec3.ts";

import type { BodyMesh, ResultBody } from "../evaluation/result-body.ts";

import { referenceMeshBounds, sameArrays, type ReferenceMesh } from "./reference-mesh.ts";

export const MESH_BODY_PREFIX = "mesh:";
const DEFAULT_COLOUR = "#8890a0";

export const isMeshBodyId = (bodyId: string): boolean => bodyId.startsWith(MESH_BODY_PREFIX);

/** Takes an id that is a body's already as it is. */
export const meshBodyId = (meshId: string): string => (isMeshBodyId(meshId) ? meshId : MESH_BODY_PREFIX + meshId);

export const referenceMeshIdOf = (bodyId: string): string | null =>
  isMeshBodyId(bodyId) ? bodyId.slice(MESH_BODY_PREFIX.length) : null;

const bodies = new WeakMap<ReferenceMesh, ResultBody>();

/** The mesh as a body of one face, so that whatever shows, picks and measures bodies takes it too. */
export function meshBodyOf(mesh: ReferenceMesh): ResultBody {
  const known = bodies.get(mesh);
  if (known) return known;
  const { min, max } = referenceMeshBounds(mesh);
  const body: ResultBody = {
    id: meshBodyId(mesh.id),
    name: mesh.name,
    color: mesh.color ?? DEFAULT_COLOUR,
    createdBy: mesh.id,
    min,
    max,
    volume: 0,
    valid: true,
    mesh: displayMesh(mesh),
    faces: [
      {
        key: `${mesh.id}#mesh`,
        aliases: [],
        surface: "other",
        normal: null,
        centroid: vecMidpoint(min, max),
        area: 0,
        triangleStart: 0,
        triangleCount: mesh.indices.length / 3,
        edgeIndices: [],
        adjacentFaces: 0,
      },
    ],
    edges: [],
  };
  bodies.set(mesh, body);
  return body;
}

/** Its triangles where they stand: the same object until the mesh is moved or reshaped, whatever else changes. */
export const placedMesh = (mesh: ReferenceMesh): BodyMesh => meshBodyOf(mesh).mesh;

/** By the positions, so that a new name or colour leaves all alone that was derived from the mesh. */
const displayMeshes = new WeakMap<Float32Array, { readonly source: ReferenceMesh; readonly mesh: BodyMesh }>();

function displayMesh(source: ReferenceMesh): BodyMesh {
  const { positions, normals, indices, transform } = source;
  const known = displayMeshes.get(positions);
  if (known && sameArrays(known.source, source) && known.source.transform === transform) return known.mesh;
  const mesh: BodyMesh = {
    positions: translated(source),
    normals,
    indices,
    triangleFaces: new Uint32Array(indices.length / 3),
  };
  displayMeshes.set(positions, { source, mesh });
  return mesh;
}

function translated({ positions, transform: { dx, dy, dz } }: ReferenceMesh): Float32Array {
  if (dx === 0 && dy === 0 && dz === 0) return positions;
  const moved = positions.slice();
  for (let at = 0; at < moved.length; at += 3) {
    moved[at] = (moved[at] ?? 0) + dx;
    moved[at + 1] = (moved[at + 1] ?? 0) + dy;
    moved[at + 2] = (moved[at + 2] ?? 0) + dz;
  }
  return moved;
}
