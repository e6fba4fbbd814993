/*
 * Tells and changes the records of source, author and licence that reference meshes and import
 * steps carry. The list brings both kinds of carrier into one shape and keeps those that have a
 * record. Setting a record goes one of two ways: a mesh is changed directly in the document state,
 * whereas a step is replaced in the feature list through `context.write`.
 */
import {
  expectedRevisionSchema,
  nonEmptyStringSchema,
  objectSchema,
  readScopeSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import { isString } from "#foundation/basics/values/value-tests.ts";
import { isImportFeature } from "#foundation/model/provenance/body-credits.ts";
import { mergeCatalogProvenance, needsAttribution } from "#foundation/model/provenance/provenance.ts";
import { meshBodyId } from "#foundation/model/reference-mesh/display-body.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import { parseProvenanceParam } from "#interface/agent-api/references/provenance-param.ts";
import { requireMesh } from "#interface/agent-api/references/require-mesh.ts";
import type { ApiHandlerContext, ApiParams } from "#interface/agent-api/session/handler-context.ts";
import type { ApiMethod } from "#store/api/api-contribution.ts";

import { withStepProvenance } from "../source-and-licence/sources.ts";

import { provenanceSchema } from "./import-schemas.ts";

export const PROVENANCE_LIST_METHOD: ApiMethod = {
  spec: {
    kind: "query",
    capability: "document.read",
    summary:
      "Source, author and licence records of imported models: every reference mesh and every Import / Mesh to Solid step that has one, with the bodies it covers (`attribution`: the licence asks for credit, CC BY family). Passive metadata; nothing is enforced.",
    params: objectSchema({ scope: readScopeSchema }),
    result:
      "{records: [{meshId?, featureId?, name, bodyIds, provenance: {title?, author?, sourceUrl?, license?, spdx?, origin}, attribution}]}",
  },
  handler: listProvenance,
};

/**
 * `oneOf` refuses a call that names both a mesh and a step as well as one that names neither.
 * `provenance` is required, so a record is cleared only by an explicit null and not by leaving the
 * field out.
 */
export const PROVENANCE_SET_METHOD: ApiMethod = {
  spec: {
    kind: "command",
    capability: "document.write",
    transactional: true,
    summary:
      "Sets (or clears with `provenance: null`) the source/author/licence record of a reference mesh (`meshId`, document metadata like its name) or of an Import / Mesh to Solid step (`featureId`, one undo step; no geometry change, no re-evaluation). The SPDX id is derived from the licence text when recognised.",
    params: {
      ...objectSchema(
        {
          meshId: nonEmptyStringSchema,
          featureId: nonEmptyStringSchema,
          provenance: { anyOf: [provenanceSchema, { type: "null" }] },
          expectedRevision: expectedRevisionSchema,
        },
        ["provenance"],
      ),
      oneOf: [{ required: ["meshId"] }, { required: ["featureId"] }],
    },
    result: "{meshId?, featureId?, provenance|null, revision?, committed?}",
  },
  handler: setProvenance,
};

async function listProvenance(context: ApiHandlerContext, params: ApiParams): Promise<object> {
  // The evaluation and the features below are read with the same parameters, so that bodies and
  // steps belong to the same scope.
  const { bodies } = await context.readEvaluation(params);
  // A mesh covers just the one body that it is shown as.
  const meshes = context
    .state()
    .referenceMeshes.map(({ id, name, provenance }) => ({ meshId: id, name, bodyIds: [meshBodyId(id)], provenance }));
  const steps = context
    .readFeatures(params)
    .filter(isImportFeature)
    .map(({ id, name, provenance }) => {
      // A step may have created several bodies, as an assembly does, or none, which leaves the
      // list empty.
      const bodyIds = bodies.filter(({ createdBy }) => createdBy === id).map((body) => body.id);
      return { featureId: id, name, bodyIds, provenance };
    });
  // Drops the carriers without a record and adds `attribution` to the rest: of three meshes and
  // two steps with one record each, two entries remain, the mesh first.
  const records = [...meshes, ...steps].flatMap((record) =>
    record.provenance ? [{ ...record, attribution: needsAttribution(record.provenance) }] : [],
  );
  return { records };
}

function setProvenance(context: ApiHandlerContext, params: ApiParams): object {
  const given = parseProvenanceParam(params.provenance);
  if (isString(params.meshId)) {
    // A mesh doesn't go through `context.write`, so whether the document may be changed has to be
    // asked here, before anything is touched.
    context.ensureWritable();
    const mesh = requireMesh(context, params.meshId, "provenance.list and mesh.list show the mesh ids (mesh:<id>).");
    // The merge sees the present record beside the given one. A result of undefined becomes null,
    // which is how the store and the answer state a cleared record.
    const provenance = mergeCatalogProvenance(given, mesh.provenance) ?? null;
    context.state().setReferenceMeshProvenance(mesh.id, provenance);
    return { meshId: mesh.id, provenance };
  }

  // The schema demands one of the two ids, so without a `meshId` this one is there.
  const featureId = String(params.featureId);
  return context.write("provenance.set", (features) => {
    const step = features.find(({ id }) => id === featureId);
    // Both refusals are thrown before the callback answers a new list, so a wrong id changes no
    // feature.
    if (!step) throw new ApiError("notFound", `No step "${featureId}"`, { hint: "features.list gives the step ids." });
    if (!isImportFeature(step)) {
      throw new ApiError(
        "invalidParams",
        `featureId: "${step.name}" is a ${step.kind} step; only Import and Mesh to Solid steps carry a source and licence`,
      );
    }
    const provenance = mergeCatalogProvenance(given, step.provenance);
    // The answer says null for a cleared record, since JSON would drop a field that is undefined.
    return {
      features: withStepProvenance(features, featureId, provenance),
      touched: [featureId],
      result: { featureId, provenance: provenance ?? null },
    };
  });
}
