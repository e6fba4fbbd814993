/*
 * Turns a reference mesh into a solid body as one history step. The mesh is looked up and prepared
 * in a worker before the write begins, so a mesh that doesn't convert is refused while the
 * document is still untouched. The prepared result then serves twice, for the new step and for the
 * report in the answer. The mesh is hidden at the end, and only if the step was committed.
 */
import {
  expectedRevisionSchema,
  nonEmptyStringSchema,
  objectSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import { errorText } from "#foundation/basics/text/error-text.ts";
import { isFiniteNumber, isString } from "#foundation/basics/values/value-tests.ts";
import { featureBodyId } from "#foundation/model/document/project-document.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import { parseProvenanceParam } from "#interface/agent-api/references/provenance-param.ts";
import { requireMesh } from "#interface/agent-api/references/require-mesh.ts";
import type { ApiHandlerContext, ApiParams } from "#interface/agent-api/session/handler-context.ts";
import type { ApiMethod } from "#store/api/api-contribution.ts";
import { nextFeatureName } from "#store/document/feature-ids.ts";

import { importWorkerClient } from "../import-worker/client.ts";
import { createMeshSolidFeature, meshTriangleSoup } from "../mesh-to-solid/mesh-solid-step.ts";
import type { MeshSolidRequest } from "../mesh-to-solid/preparation/mesh-solid-preparation.ts";
import { hideReplacedMesh } from "../mesh-to-solid/replaced-meshes.ts";
import { describeMeshSolidResult } from "../mesh-to-solid/result-words.ts";

import { onSchema, provenanceSchema } from "./import-schemas.ts";
import { stepWarnings } from "./step-warnings.ts";

export const MESH_TO_SOLID_METHOD: ApiMethod = {
  spec: {
    kind: "command",
    capability: "document.write",
    transactional: true,
    summary:
      'Converts a reference mesh into a B-rep solid (one "Mesh to Solid" step) so kernel tools can modify it — the remix path. By default it repairs the mesh (duplicate triangles, zero-thickness fins and loose fragments removed, holes filled; all reported), merges near-coplanar triangles within `planarTolerance` into true planar faces (vertices snapped onto the planes) and makes full faceted cylinders (round holes, bosses) exact cylindrical faces. Refuses edges shared by more than two triangles, several closed parts or too large meshes with the reason. The mesh is hidden, not deleted; its provenance (source, licence) is copied to the step.',
    params: objectSchema(
      {
        meshId: { ...nonEmptyStringSchema, description: "Reference mesh id (or its `mesh:` body id)." },
        name: nonEmptyStringSchema,
        hideMesh: onSchema(),
        repair: onSchema(
          "Remove duplicate triangles, fins and loose fragments, fill holes (false: refuse open meshes as before).",
        ),
        planarTolerance: {
          anyOf: [{ type: "number", exclusiveMinimum: 0, maximum: 1 }, { enum: ["auto", "off"] }],
          default: "auto",
          description:
            "Distance (mm) within which triangles count as one planar face and are snapped onto it; `auto` = 1e-4 of the mesh diagonal (1 um ... 0.01 mm); `off` = exact coplanarity only (as before Block 10).",
        },
        cylinders: onSchema("Make full faceted cylinders (round holes, bosses) exact cylindrical faces."),
        provenance: provenanceSchema,
        expectedRevision: expectedRevisionSchema,
      },
      ["meshId"],
    ),
    result:
      "{featureId, bodyId, check: {triangles, faces, flipped, inverted, volume}, repair: {duplicates, fins, debrisParts, debrisTriangles, holesFilled, largestHole, holesLeft, addedVertices, addedTriangles}|null, snap: {moved, maxMove, kept, tolerance}|null, cylinders: [{kind, radius, length, axis, origin}], warnings?, summary, revision, committed}",
  },
  handler: meshToSolid,
};

/**
 * Turns the parameters into what the worker takes. A switch that is left out counts as on, in line
 * with the defaults of the schema; only an explicit false turns it off.
 */
function requestOf({ repair, planarTolerance, cylinders }: ApiParams): MeshSolidRequest {
  // Used when the tolerance is not a number: `off` becomes null and a missing value becomes
  // `auto`, while 0.05 is passed on as 0.05.
  const named = planarTolerance === "off" ? null : "auto";
  return {
    repair: repair !== false,
    planarTolerance: isFiniteNumber(planarTolerance) ? planarTolerance : named,
    cylinders: cylinders !== false,
  };
}

async function meshToSolid(context: ApiHandlerContext, params: ApiParams): Promise<object> {
  const whereIds = "import.mesh returns meshIds; mesh.list shows them as mesh:<id> bodies.";
  // The parameter may also be the `mesh:` body id, so `mesh.id` is used from here on.
  const mesh = requireMesh(context, String(params.meshId), whereIds);
  // Parsed before the worker starts, so that a record which is refused costs no conversion.
  const provenance = parseProvenanceParam(params.provenance);
  // The catch belongs to the preparation alone: its failures are told as `unsupported` with their
  // own text, whereas errors of the later write keep their kind.
  const prepared = await importWorkerClient("agent")
    .prepareSolid(meshTriangleSoup(mesh), requestOf(params))
    .catch((error: unknown) => {
      throw new ApiError("unsupported", errorText(error), {
        hint: "Meshes with edges shared by more than two triangles, several closed parts or beyond the size limit do not convert; repair them in a mesh tool first.",
      });
    });

  // Id and name are picked inside the callback, against the features that the write hands over,
  // since the history may have changed while the worker ran.
  const outcome = await context.write("mesh.toSolid", (features) => {
    const id = context.allocateFeatureId("meshSolid");
    const name = isString(params.name) ? params.name : nextFeatureName("Mesh to Solid", features);
    // A record given with the call takes the place of the mesh's own as a whole, without merging
    // the two. If none is given, the spread adds nothing and the step gets the record of the mesh.
    const step = createMeshSolidFeature({ id, name }, { ...mesh, ...(provenance && { provenance }) }, prepared);
    // The body id follows from the step id, so the new body can be selected and told before the
    // kernel has built it.
    const bodyId = featureBodyId(id);
    return {
      features: [...features, step],
      touched: [id],
      selection: [{ kind: "body", bodyId }],
      result: { featureId: id, name, kind: step.kind, bodyId },
    };
  });
  // Hiding comes after the write because a step that wasn't committed replaces nothing, and the
  // mesh would vanish without a solid in its place.
  if (outcome.committed && params.hideMesh !== false) hideReplacedMesh(mesh.id, outcome.featureId);

  // Only the fields that the spec names are picked from the check.
  const { triangles, faces, flipped, inverted, volume } = prepared.check;
  // These tell what was done to the mesh; they are not the switches of the same names in the
  // parameters.
  const { repair, snap, cylinders } = prepared.report;
  return {
    ...outcome,
    check: { triangles, faces, flipped, inverted, volume },
    repair,
    snap,
    cylinders,
    warnings: stepWarnings(outcome),
    summary: describeMeshSolidResult(prepared),
  };
}
