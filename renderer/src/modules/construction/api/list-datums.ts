/*
 * Answers an API query for the construction planes and axes of a document. The steps are read
 * first and lead the listing; the evaluation then supplies geometry and errors, matched by the id
 * of the step. Steps therefore keep their order, and one without a datum still gets an entry.
 */
import { objectSchema, readScopeSchema } from "#foundation/basics/json-schema/schema-pieces.ts";
import type { ApiHandler } from "#interface/agent-api/session/handler-context.ts";
import type { ApiMethod } from "#store/api/api-contribution.ts";

/**
 * Steps of a kind that is missing here are left out of the listing.
 */
const DATUM_OF_STEP: ReadonlyMap<string, "plane" | "axis"> = new Map([
  ["constructionPlane", "plane"],
  ["constructionAxis", "axis"],
]);

/** Also the steps that failed or were not evaluated. */
const listDatums: ApiHandler = async (context, params) => {
  const features = context.readFeatures(params);
  // An evaluation without `datums` is read as an empty list, so every listed step then has null
  // geometry.
  const { datums = [], errors } = await context.readEvaluation(params);
  return features.flatMap((step) => {
    const { id: featureId, name } = step;
    const kind = DATUM_OF_STEP.get(step.kind);
    if (!kind) return [];
    const { frame = null, center = null, size = null } = datums.find((datum) => datum.featureId === featureId) ?? {};
    const error = errors[featureId];
    const datum = { featureId, name, kind, frame, center, size };
    // The `error` key exists only on steps that have one; it is never null or undefined.
    return error === undefined ? datum : Object.assign(datum, { error });
  });
};

export const LIST_DATUMS: ApiMethod = {
  spec: {
    kind: "query",
    capability: "document.read",
    summary:
      "Construction planes and axes (constructionPlane/constructionAxis steps) as evaluated: plane frame / axis point + direction, and the drawn centre and size.",
    params: objectSchema({ scope: readScopeSchema }),
    result:
      '[{featureId, name, kind: "plane"|"axis", frame: {origin,u,v,normal}, center, size, error}] (axis: origin = a point on it, normal = its direction)',
  },
  handler: listDatums,
};
