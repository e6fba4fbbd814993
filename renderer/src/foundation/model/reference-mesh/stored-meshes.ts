import { decodeReferenceMesh, encodeReferenceMesh } from "./mesh-payload.ts";
import type { PackedReferenceMesh, StoredReferenceMesh } from "./reference-mesh-field.ts";
import { sameArrays, type MeshArrays, type ReferenceMesh } from "./reference-mesh.ts";

/** By the positions: renaming or moving a mesh makes a new record with the same arrays, and packing them takes long. */
const packed = new WeakMap<Float32Array, { readonly mesh: MeshArrays; readonly data: Promise<readonly string[]> }>();

function packedArrays(mesh: ReferenceMesh): Promise<readonly string[]> {
  const known = packed.get(mesh.positions);
  if (known && sameArrays(known.mesh, mesh)) return known.data;
  const data = encodeReferenceMesh(mesh);
  packed.set(mesh.positions, { mesh, data });
  return data;
}

async function packedMesh(mesh: ReferenceMesh): Promise<PackedReferenceMesh> {
  const { id, name, fileName, min, max, transform, hidden, color, provenance } = mesh;
  return {
    id,
    name,
    fileName,
    data: await packedArrays(mesh),
    min,
    max,
    transform,
    hidden,
    ...(color === undefined ? {} : { color }),
    ...(provenance === undefined ? {} : { provenance }),
  };
}

/** Leaves out the meshes that steps generate. */
export async function saveReferenceMeshes(meshes: readonly ReferenceMesh[]): Promise<readonly PackedReferenceMesh[]> {
  const saved: PackedReferenceMesh[] = [];
  // oxlint-disable-next-line no-await-in-loop -- beginning a thousand at once would hold up the window
  for (const mesh of meshes) if (mesh.derivedFrom === undefined) saved.push(await packedMesh(mesh));
  return saved;
}

/** Fails with the first mesh that can't be read. */
export const loadReferenceMeshes = (stored: readonly StoredReferenceMesh[]): Promise<readonly ReferenceMesh[]> =>
  Promise.all(
    stored.map(async ({ data, ...fields }) => {
      const mesh = { ...fields, ...(await decodeReferenceMesh(data)) };
      packed.set(mesh.positions, { mesh, data: Promise.resolve([data]) });
      return mesh;
    }),
  );
