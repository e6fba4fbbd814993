/*
 * Settles which bodies go into a file and describes them in the answer afterwards. `chooseBodies`
 * reads the evaluation, takes solids from it and reference meshes from the document's state, and
 * puts the user's names on both. Ids that a client names are checked before anything is chosen,
 * and a choice that comes out empty is an error, so callers have at least one body.
 */
import { isString } from "#foundation/basics/values/value-tests.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { withItemNames } from "#foundation/model/items/items-meta.ts";
import { isMeshBodyId, meshBodyId, meshBodyOf } from "#foundation/model/reference-mesh/display-body.ts";
import type { ReferenceMesh } from "#foundation/model/reference-mesh/reference-mesh.ts";
import { itemsStore } from "#store/items-store.ts";

import { ApiError } from "../errors/api-error.ts";
import { nothingToExportError } from "../errors/error-makers.ts";
import { requireBody } from "../references/resolve-reference.ts";
import type { ApiHandlerContext, ApiParams } from "../session/handler-context.ts";

import { failedSteps, type FailedSteps } from "./failed-steps.ts";

export interface ChosenBodies {
  /** In the order of the model. */
  readonly solids: readonly ResultBody[];
  /**
   * Those named in `bodyIds` in the order of the request, or else the shown ones in the order of
   * the document.
   */
  readonly meshes: readonly ResultBody[];
  readonly failed: FailedSteps;
}

/** The bodies that a client wants in a file, under the names that the user gave them. */
export async function chooseBodies(context: ApiHandlerContext, params: ApiParams): Promise<ChosenBodies> {
  const evaluation = await context.readEvaluation(params);
  const { referenceMeshes, hiddenBodyIds } = context.state();
  const { bodyIds, includeMeshes, visibleOnly } = params;
  // Null means that no list was given and all solids qualify. An empty list is something else: it
  // chooses nothing and ends in the error below.
  const asked = Array.isArray(bodyIds) ? new Set(bodyIds.filter(isString)) : null;

  // `visibleOnly` also holds for named solids: with "a" and "b" asked for and "b" hidden, "a"
  // alone is left.
  const isWanted = ({ id }: ResultBody): boolean =>
    (asked?.has(id) ?? true) && !(visibleOnly === true && hiddenBodyIds.includes(id));
  // A mesh that is named is taken even if it is hidden.
  const askedMeshes = [...(asked ?? [])].filter(isMeshBodyId).map((id) => requireMesh(referenceMeshes, id));
  // The filter of the solids would pass over an unknown id in silence, so each is put to
  // `requireBody` first; its result is not needed.
  for (const id of asked ?? []) if (!isMeshBodyId(id)) requireBody({ evaluation }, id);
  // `includeMeshes` counts only where no `bodyIds` are given.
  const shownMeshes = asked || includeMeshes !== true ? [] : referenceMeshes.filter(({ hidden }) => !hidden);

  const items = itemsStore.getState();
  const chosen = {
    solids: withItemNames(evaluation.bodies.filter(isWanted), items),
    meshes: withItemNames([...askedMeshes, ...shownMeshes].map(meshBodyOf), items),
    failed: failedSteps(evaluation),
  };
  if (chosen.solids.length + chosen.meshes.length > 0) return chosen;
  throw nothingToExportError();
}

function requireMesh(meshes: readonly ReferenceMesh[], bodyId: string): ReferenceMesh {
  const mesh = meshes.find(({ id }) => meshBodyId(id) === bodyId);
  if (mesh) return mesh;
  throw new ApiError("notFound", `No mesh body "${bodyId}"`, {
    hint: "mesh.list returns the reference mesh ids (relief.list the reliefs).",
    details: { candidates: meshes.map(({ id }) => meshBodyId(id)) },
  });
}

/** What the answer tells of the bodies in a file. The kernel doubts some, but they are in it all the same. */
export function writtenBodies(bodies: readonly ResultBody[]) {
  const invalidBodyIds = bodies.filter(({ valid }) => !valid).map(({ id }) => id);
  return { bodyIds: bodies.map(({ id }) => id), ...(invalidBodyIds.length > 0 && { invalidBodyIds }) };
}
