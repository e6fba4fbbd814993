/*
 * Picks the bodies and reference meshes to draw from the parameters of an agent's request. A list
 * of ids is checked in full before anything is picked, and an unknown id ends the request with the
 * valid ones as candidates. Meshes come out as bodies, so the renderer can treat both alike.
 */
import { isBoolean } from "#foundation/basics/values/value-tests.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { meshBodyId, meshBodyOf } from "#foundation/model/reference-mesh/display-body.ts";
import type { ReferenceMesh } from "#foundation/model/reference-mesh/reference-mesh.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import type { ApiParams } from "#interface/agent-api/session/handler-context.ts";

export const namesOf = (items: readonly { readonly id: string; readonly name: string }[]) =>
  items.map(({ id, name }) => ({ id, name }));

/** Those of the parameter `bodyIds`, in the order of the model; without it all, whatever the user has hidden. */
export function chosenBodies(bodies: readonly ResultBody[], { bodyIds }: ApiParams): readonly ResultBody[] {
  if (!Array.isArray(bodyIds)) return bodies;
  // Finds the first unknown id, so one wrong id fails the request even if the others exist.
  const missing = bodyIds.find((id) => bodies.every((body) => body.id !== id));
  if (missing !== undefined) {
    throw new ApiError("notFound", `No body "${missing}"`, {
      hint: "bodies.list returns the body ids.",
      details: { candidates: namesOf(bodies) },
    });
  }
  // Filtering the model's list, not the given one, keeps its order and drops repeats: of a, b and
  // c, the ids [c, a, a] give a and c. An empty list gives no bodies.
  return bodies.filter(({ id }) => bodyIds.includes(id));
}

/** Those of the parameter `meshIds`, hidden or not; else the visible ones, unless only some bodies are drawn. */
export function chosenMeshes(
  meshes: readonly ReferenceMesh[],
  { meshIds, includeReferenceMeshes, bodyIds }: ApiParams,
): readonly ResultBody[] {
  if (Array.isArray(meshIds)) {
    // Both sides are compared in the form meshBodyId gives them. The set also drops repeated ids.
    const wanted = new Set(meshIds.map((id) => meshBodyId(String(id))));
    const missing = [...wanted].find((id) => meshes.every((mesh) => meshBodyId(mesh.id) !== id));
    if (missing === undefined) return meshes.filter(({ id }) => wanted.has(meshBodyId(id))).map(meshBodyOf);
    // `missing` is in the converted form, so the id is looked up again as the caller wrote it.
    throw new ApiError("notFound", `No reference mesh "${meshIds.find((id) => meshBodyId(String(id)) === missing)}"`, {
      hint: "mesh.list returns the imported reference mesh ids.",
      details: { candidates: namesOf(meshes) },
    });
  }
  // An explicit true or false decides. Otherwise a request that names bodies gets no meshes, and
  // one without `bodyIds` gets those not hidden.
  const isIncluded = isBoolean(includeReferenceMeshes) ? includeReferenceMeshes : !Array.isArray(bodyIds);
  return isIncluded ? meshes.filter(({ hidden }) => !hidden).map(meshBodyOf) : [];
}
