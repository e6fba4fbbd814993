import type { BodyMesh, ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { markStatic } from "#view/render/frame.ts";

import { deliverFaceIndex, hasFaceIndex, vertexFaceIndex } from "./display-mesh.ts";
import { curvedFaceFlags, silhouetteCandidates } from "./silhouette-candidates.ts";

/** Up to here all new meshes of a frame together are prepared at once; beyond it the worker does it. */
export const MESH_PREP_MIN_TRIANGLES = 20_000;

/** What takes long to derive from a large mesh. */
export interface PreparedMesh {
  readonly faceIndex: Float32Array;
  readonly silhouettes: Float32Array;
}

export type MeshBody = Pick<ResultBody, "mesh" | "faces">;

export const triangleCountOf = ({ mesh }: Pick<ResultBody, "mesh">): number => mesh.indices.length / 3;

const silhouettes = new WeakMap<BodyMesh, Float32Array>();

/** The same function runs in the worker and, without one, here. */
export const prepareMesh = (mesh: BodyMesh, curved: Uint8Array): PreparedMesh => ({
  faceIndex: vertexFaceIndex(mesh),
  silhouettes: silhouetteCandidates(mesh, curved),
});

export const isMeshPrepared = (mesh: BodyMesh): boolean => silhouettes.has(mesh) && hasFaceIndex(mesh);

let revision = 0;

/** Grows when a mesh is prepared: pictures from before may lack its silhouettes. */
export const meshPrepRevision = (): number => revision;

/** Takes over what isn't known yet. */
export function adoptPreparedMesh(mesh: BodyMesh, prepared: PreparedMesh): void {
  revision += 1;
  if (!silhouettes.has(mesh)) silhouettes.set(mesh, markStatic(prepared.silhouettes));
  deliverFaceIndex(mesh, prepared.faceIndex);
}

export const prepareMeshHere = (body: MeshBody): void =>
  adoptPreparedMesh(body.mesh, prepareMesh(body.mesh, curvedFaceFlags(body)));

/** Where the body's silhouette may run, see `silhouetteCandidates`; computed when nobody has yet. */
export function meshSilhouettes(body: MeshBody): Float32Array {
  const known = silhouettes.get(body.mesh);
  if (known) return known;
  const found = markStatic(silhouetteCandidates(body.mesh, curvedFaceFlags(body)));
  silhouettes.set(body.mesh, found);
  return found;
}

let awaited: ReadonlySet<BodyMesh> = new Set();

/** Leaves just these meshes to the worker. */
export function awaitMeshes(meshes: readonly BodyMesh[]): void {
  awaited = new Set(meshes);
}

/** The same, but null while they would take long or the worker sees to them: no frame waits for silhouettes. */
export function silhouettesIfCheap(body: MeshBody): Float32Array | null {
  const isSlow = awaited.has(body.mesh) || triangleCountOf(body) > MESH_PREP_MIN_TRIANGLES;
  return silhouettes.get(body.mesh) ?? (isSlow ? null : meshSilhouettes(body));
}
