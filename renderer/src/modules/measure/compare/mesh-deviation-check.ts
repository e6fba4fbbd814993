/*
 * Defines the check that measures how far a body strays from a reference mesh. A run looks up the
 * mesh, tessellates the body, hands both to the compare client and turns its result into a pass or
 * fail with a place to look at. A missing mesh or kernel, a body without triangles, a stopped run
 * and a failed comparison are reported as check errors instead. Meshes are numbered by object
 * identity, which lets the fingerprint notice a replaced mesh without reading its vertices.
 */
import { nonEmptyStringSchema, objectSchema } from "#foundation/basics/json-schema/schema-pieces.ts";
import { errorText } from "#foundation/basics/text/error-text.ts";
import type { IndexedMesh } from "#foundation/geometry/triangles/indexed-mesh.ts";
import { placedMesh } from "#foundation/model/reference-mesh/display-body.ts";
import type { CheckKind, CheckParams, CheckRunContext } from "#store/checks/check-kinds.ts";
import { checkError, type CheckOutcome } from "#store/checks/check-outcome.ts";
import { millimetres } from "#store/checks/check-ranges.ts";
import { referenceMeshById } from "#store/document/reference-mesh-by-id.ts";

import { compareClient } from "./client.ts";
import { bareMesh, compareTargetsFromSelection, NOT_TESSELLATED, tessellateToCompare } from "./compared-meshes.ts";
import { DEFAULT_TOLERANCE, LEAST_TOLERANCE } from "./engine/compare-limits.ts";
import type { CompareResult } from "./engine/compare-types.ts";
import { meshIdSchema } from "./mesh-id-schema.ts";

/**
 * Weak keys, so that having a number does not keep a mesh in memory.
 */
const meshNumbers = new WeakMap<IndexedMesh, number>();
let lastMeshNumber = 0;

/** Meshes are replaced, never changed, so one number stands for one shape in one place. */
function numberOf(mesh: IndexedMesh): number {
  // The counter moves on only for a mesh not seen before; the first one gets 1, and asking again
  // gives the same number.
  const number = meshNumbers.get(mesh) ?? (lastMeshNumber += 1);
  meshNumbers.set(mesh, number);
  return number;
}

export const meshDeviationCheck: CheckKind = {
  kind: "meshDeviation",
  module: "measure",
  label: "Deviation from mesh",
  hint: "A body stays within a distance of an imported mesh (remix, rebuild).",
  summary:
    "A body may deviate from a reference mesh by at most `max` mm anywhere (both ways, sampled surfaces plus every vertex; the body tessellated at 0.025 mm): the remix / rebuild requirement. Fails above `max`; `details` carries the score, IoU and both directions' statistics (measure.compareMesh).",
  paramsSchema: objectSchema(
    {
      bodyId: nonEmptyStringSchema,
      meshId: meshIdSchema,
      max: { type: "number", exclusiveMinimum: 0, description: "Largest allowed deviation, mm." },
    },
    ["bodyId", "meshId", "max"],
  ),
  cost: "worker",
  fields: [{ key: "max", label: "Max. deviation", unit: "mm", min: LEAST_TOLERANCE }],
  describe: ({ bodyId, meshId, max }, bodyName) =>
    `${bodyName(String(bodyId))} ≈ ${referenceMeshById(String(meshId))?.name ?? "mesh"} within ${millimetres(Number(max))}`,
  // Only the body is named here; a change of the mesh shows in the fingerprint.
  dependsOn: ({ bodyId }) => [String(bodyId)],
  // Rests on placedMesh handing back the same object while nothing has changed, as a new object
  // gets a new number. A deleted mesh has a fingerprint of its own, so deletion is noticed too.
  fingerprint({ meshId }) {
    const mesh = referenceMeshById(String(meshId));
    return mesh ? `mesh:${mesh.id}:${numberOf(placedMesh(mesh))}` : "mesh:missing";
  },
  // Gives either complete parameters or a sentence telling what to select.
  fromSelection(selection) {
    const { bodyId, meshId } = compareTargetsFromSelection(selection);
    return bodyId === null || meshId === null
      ? "Select a body and a reference mesh."
      : { bodyId, meshId, max: DEFAULT_TOLERANCE };
  },
  evaluate,
};

async function evaluate(params: CheckParams, { kernel, features, cancelled }: CheckRunContext): Promise<CheckOutcome> {
  const bodyId = String(params.bodyId);
  const reference = referenceMeshById(String(params.meshId));
  if (!reference) return checkError("The reference mesh is not in the document any more.");
  if (!kernel) return checkError("Needs the CAD kernel.");
  const body = await tessellateToCompare(kernel, features, bodyId);
  if (!body) return checkError(NOT_TESSELLATED);
  const mesh = bareMesh(placedMesh(reference));
  // The check's limit goes in as the tolerance, and outcomeOf reads it back from the result as the
  // expected maximum.
  const work = { body: bareMesh(body), mesh, options: { tolerance: Number(params.max) } };
  try {
    // The background run, agents and sweeps all come here.
    const result = await compareClient("check").compareInTurn(work, cancelled);
    return result ? outcomeOf(result, bodyId) : checkError("Stopped.");
  } catch (error) {
    return checkError(errorText(error));
  }
}

function outcomeOf(result: CompareResult, bodyId: string): CheckOutcome {
  const { pass, hausdorff, tolerance: max, score, iou, bodyToMesh, meshToBody } = result;
  // The location marks the direction with the larger maximum: with 0.12 and 0.3 it is the point of
  // the 0.3. A tie goes to body to mesh.
  const worse = bodyToMesh.max >= meshToBody.max ? bodyToMesh : meshToBody;
  const measured = `${millimetres(hausdorff)} (score ${score})`;
  // The plain mean of two shares, whatever the number of samples: 0.9 and 0.8 give 0.85.
  const within = (bodyToMesh.within + meshToBody.within) / 2;
  return {
    status: pass ? "pass" : "fail",
    value: hausdorff,
    unit: "mm",
    expected: { max },
    message: pass ? `Within ${measured}` : `Off by up to ${measured} — allowed ${millimetres(max)}`,
    locations: [{ bodyIds: [bodyId], point: worse.maxAt, label: millimetres(worse.max) }],
    details: { score, iou, bodyToMeshMax: bodyToMesh.max, meshToBodyMax: meshToBody.max, within },
  };
}
