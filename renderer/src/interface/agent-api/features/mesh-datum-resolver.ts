/** Completes a reference to a vertex, facet or cylinder of a reference mesh; fails with the reason as its message. */
export type MeshDatumResolver = (reference: Readonly<Record<string, unknown>>) => object;

/** Does beforehand, away from this thread, what would take long in completing a plane or axis on a mesh. */
export type MeshDatumPreparation = (definition: unknown) => Promise<void>;

let resolver: MeshDatumResolver | null = null;
let preparation: MeshDatumPreparation | null = null;

/** The construction module brings it. */
export function setMeshDatumResolver(resolve: MeshDatumResolver | null): void {
  resolver = resolve;
}

/** Only where there are workers. */
export function setMeshDatumPreparation(prepare: MeshDatumPreparation | null): void {
  preparation = prepare;
}

export const resolveMeshDatumRef: MeshDatumResolver = (reference) => {
  if (!resolver) throw new Error("Reference meshes can't be referred to in this build");
  return resolver(reference);
};

export const prepareMeshDatum: MeshDatumPreparation = async (definition) => preparation?.(definition);
