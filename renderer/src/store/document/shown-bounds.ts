import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { visibleBodiesBounds, type Bounds } from "#foundation/model/evaluation/visible-bounds.ts";
import { meshBodyId } from "#foundation/model/reference-mesh/display-body.ts";
import { referenceMeshBounds, type ReferenceMesh } from "#foundation/model/reference-mesh/reference-mesh.ts";

import type { DocumentFields } from "./document-state.ts";

type BodyBox = Bounds & { readonly id: string };
type BoundsSource = (document: DocumentFields) => Bounds | null;

/** Of the bodies and of the meshes that are shown beside them. */
export const bodyBoxes = (bodies: readonly ResultBody[], meshes: readonly ReferenceMesh[]): readonly BodyBox[] => [
  ...bodies,
  ...meshes
    .filter(({ hidden }) => !hidden)
    .map((mesh) => {
      const { min, max } = referenceMeshBounds(mesh);
      return { id: meshBodyId(mesh.id), min, max };
    }),
];

let source: BoundsSource = ({ evaluation, referenceMeshes, hiddenBodyIds, isolatedBodyIds }) =>
  visibleBodiesBounds(bodyBoxes(evaluation.bodies, referenceMeshes), hiddenBodyIds, isolatedBodyIds);

/** Set by the 3D view, which knows where a pose has put the bodies. */
export function setShownBoundsSource(boundsInView: BoundsSource): void {
  source = boundsInView;
}

/** The box around all of the model that can be seen; null when there is nothing to see. */
export const shownBounds: BoundsSource = (document) => source(document);
