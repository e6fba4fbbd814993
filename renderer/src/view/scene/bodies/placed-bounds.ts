/*
 * Finds the box around what is visible, at the places where bodies are shown. boundsInView picks
 * the transforms that fit the state and passes them to placedBounds, which moves each box and then
 * leaves it to the hidden and isolated ids to decide which ones count. Only boxes are moved here,
 * no meshes.
 */
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { visibleBodiesBounds, type Bounds } from "#foundation/model/evaluation/visible-bounds.ts";
import type { ReferenceMesh } from "#foundation/model/reference-mesh/reference-mesh.ts";
import type { DocumentFields } from "#store/document/document-state.ts";
import { bodyBoxes } from "#store/document/shown-bounds.ts";
import { currentBodyTransforms } from "#view/extensions/body-transforms.ts";
import { toolOrMeasureActive } from "#view/extensions/tool-or-measure-active.ts";

import type { BodyTransforms } from "../scene-inputs.ts";

import { transformBounds } from "./shown-bodies.ts";

/** Null while bodies stand where the document has them. */
export const sceneBodyTransforms = (state: Pick<DocumentFields, "activeTool" | "viewState">): BodyTransforms | null =>
  toolOrMeasureActive(state) ? null : currentBodyTransforms();

/** The box around what can be seen, where it is shown. */
export function placedBounds(
  bodies: readonly ResultBody[],
  meshes: readonly ReferenceMesh[],
  hiddenBodyIds: readonly string[],
  isolatedBodyIds: readonly string[] | null,
  transforms: BodyTransforms | null,
): Bounds | null {
  const boxes = bodyBoxes(bodies, meshes).map((body) => {
    const transform = transforms?.get(body.id);
    // A moved box encloses the corners of the old one, so for a turned body it can be larger than
    // the body itself.
    const { min, max } = transform ? transformBounds(transform, body) : body;
    return { id: body.id, min, max };
  });
  return visibleBodiesBounds(boxes, hiddenBodyIds, isolatedBodyIds);
}

export const boundsInView = (state: DocumentFields): Bounds | null => {
  const { evaluation, referenceMeshes, hiddenBodyIds, isolatedBodyIds } = state;
  // With a tool or measuring active this is null, and the boxes stay as the document has them.
  const transforms = sceneBodyTransforms(state);
  return placedBounds(evaluation.bodies, referenceMeshes, hiddenBodyIds, isolatedBodyIds, transforms);
};
