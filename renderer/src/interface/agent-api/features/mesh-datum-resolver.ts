/** Completes a reference to a vertex, facet or cylinder of a reference mesh; fails with the reason as its message. */
export type MeshDatumResolver = (reference: Readonly<Record<string, unknown>>) => object;

let resolver: MeshDatumResolver | null = null;

/** The construction module brings it. */
export function setMeshDatumResolver(resolve: MeshDatumResolver | null): void {
  resolver = resolve;
}

export const resolveMeshDatumRef: MeshDatumResolver = (reference) => {
  if (!resolver) throw new Error("Reference meshes can't be referred to in this build");
  return resolver(reference);
};
