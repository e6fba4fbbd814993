import { meshBodyId } from "#foundation/model/reference-mesh/display-body.ts";
import type { ReferenceMesh } from "#foundation/model/reference-mesh/reference-mesh.ts";

import { documentStore } from "./document-store.ts";

/** By its id, or by that of the body that shows it. */
export const referenceMeshById = (
  meshId: string,
  { referenceMeshes }: { readonly referenceMeshes: readonly ReferenceMesh[] } = documentStore.getState(),
): ReferenceMesh | undefined => referenceMeshes.find(({ id }) => meshBodyId(id) === meshBodyId(meshId));
