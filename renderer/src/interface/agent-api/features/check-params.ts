import { validateSchema } from "#foundation/basics/json-schema/validate-schema.ts";
import { apiFeatureKindSchemas, apiSchemaDefs } from "#store/api/api-registry.ts";

import { ApiError } from "../errors/api-error.ts";

import type { FeatureParams } from "./feature-params.ts";
import { kindHint } from "./validate-stored.ts";

const MANAGED_FIELDS = ["id", "name", "kind", "suppressed"];

/** A face or edge that was given as a text. */
const MISSING_REFERENCE = /\.(?:faces?|edges?|opposite)(?:\[\d+\])?: expected object/u;
const REFERENCE_HINT =
  'Faces and edges are objects: {"bodyId": "body:…", "key": "…"} with a key from faces.list / edges.list, or {"bodyId": "body:…", "select": ">Z"}.';

/** What a client gives must suit the schema of the kind, together with what the step holds already. */
export function checkFeatureParams(kind: string, params: FeatureParams, stored: FeatureParams = {}): void {
  const managed = MANAGED_FIELDS.find((field) => Object.hasOwn(params, field));
  if (managed !== undefined) {
    throw new ApiError("invalidParams", `params.${managed} is not a parameter`, {
      hint: "id/kind/suppressed are managed by the document; use feature.rename for the name.",
    });
  }
  const schema = apiFeatureKindSchemas()[kind]?.params;
  const found = schema ? validateSchema({ ...stored, ...params }, schema, { $defs: apiSchemaDefs() }) : [];
  // The window stores more than clients may give, such as centred text; that must not bar them from the rest.
  const problems = found.filter((problem) => {
    const field = /^params\.(\w+)/u.exec(problem)?.[1];
    return field === undefined || !Object.hasOwn(stored, field) || Object.hasOwn(params, field);
  });
  if (problems.length === 0) return;
  throw new ApiError("invalidParams", `Invalid ${kind} params: ${problems[0]}`, {
    hint: problems.some((problem) => MISSING_REFERENCE.test(problem)) ? REFERENCE_HINT : kindHint(kind),
    details: { problems },
  });
}
