/*
 * Describes the check methods to clients of the agent API: whether each is a query or a command,
 * what it takes and what it answers. Parameters are JSON schemas, while the results are plain text
 * put together from a few shared strings. The handlers are paired with these specs in
 * `CHECK_METHODS`. The commands accept an `expectedRevision`; the queries don't.
 */
import {
  expectedRevisionSchema as expectedRevision,
  idListSchema,
  nonEmptyStringSchema,
  objectSchema,
  readScopeSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import type { ApiMethodSpec } from "#store/api/api-contribution.ts";
import { QUERY, COMMAND } from "#store/api/method-kinds.ts";

import { CHECK_BUDGET_MS } from "../check-context.ts";

/**
 * A question mark means that the field may be missing. This is the shape that `checkSummary`
 * builds; as mere text it has to be changed by hand along with that function.
 */
const CHECK = "{id, kind, name?, displayName, params, enabled, supported?}";
/**
 * Mirrors `checkResultPayload` in the same way, where the run's `state` is sent under the name
 * `status`.
 */
const RESULT =
  '{id, kind, name, status: "pass" | "fail" | "error" | "disabled" | "unsupported", value?, unit?, expected?: {min?, max?}, message, locations?: [{bodyIds, faces?: [{bodyId, faceKey}], edges?: [{bodyId, edgeKey}], segment?, point?, label?}], details?, ms}';
/**
 * Adding and changing share this answer, since both end in `describeEdited`.
 */
const EDITED = `{check: ${CHECK}, revision, result: ${RESULT}}`;

/**
 * The `params` of a listed kind are the schema that `checks.add` expects its own `params` to
 * follow.
 */
export const KINDS_SPEC: ApiMethodSpec = {
  ...QUERY,
  summary:
    "The check kinds this build evaluates (distance, angle, length, clearance, volume, mass, bodyCount, printable, wallThickness, buildVolume …), each with its parameter schema.",
  params: objectSchema({}),
  result: '[{kind, label, summary, module, cost: "instant" | "kernel" | "worker", params (JSON schema)}]',
};

/**
 * `lastResult` is missing from all entries as long as the stored results are out of date.
 */
export const LIST_SPEC: ApiMethodSpec = {
  ...QUERY,
  summary:
    "The document's stored checks (requirements evaluated after every rebuild) with the app's latest background result when it is current (`checks.run` evaluates afresh).",
  params: objectSchema({}),
  result: `{revision, checks: [${CHECK} with lastResult?: ${RESULT}]}`,
};

/**
 * `params` is declared as just an object, because its fields depend on the kind. The default of
 * `enabled` agrees with the handler, which passes on nothing but false.
 */
export const ADD_SPEC: ApiMethodSpec = {
  ...COMMAND,
  summary:
    "Adds a stored check (one undo step; not inside a transaction) and evaluates it at once on the committed document. `params` follow the kind’s schema (checks.kinds); body ids from bodies.list, faces/edges as FaceInput/EdgeInput inside MeasureTarget.",
  params: objectSchema(
    {
      kind: nonEmptyStringSchema,
      params: { type: "object", description: "The kind’s parameters (checks.kinds)." },
      name: { ...nonEmptyStringSchema, description: "Label (default: described from the parameters)." },
      enabled: { type: "boolean", default: true },
      expectedRevision,
    },
    ["kind", "params"],
  ),
  result: EDITED,
};

/**
 * Only `checkId` is required, and what is left out stays as it is. The minimum length binds
 * strings alone, so null gets through to clear the label while an empty string doesn't.
 */
export const UPDATE_SPEC: ApiMethodSpec = {
  ...COMMAND,
  summary:
    "Changes a check’s parameters (replaced as a whole), label (`name: null` clears it) or enabled flag: one undo step, then evaluates it.",
  params: objectSchema(
    {
      checkId: nonEmptyStringSchema,
      params: { type: "object" },
      name: { type: ["string", "null"], minLength: 1 },
      enabled: { type: "boolean" },
      expectedRevision,
    },
    ["checkId"],
  ),
  result: EDITED,
};

/**
 * `checkId` may also be a label, as the handlers look for either; the answer holds the real id.
 */
export const REMOVE_SPEC: ApiMethodSpec = {
  ...COMMAND,
  summary: "Removes a check (one undo step).",
  params: objectSchema({ checkId: nonEmptyStringSchema, expectedRevision }, ["checkId"]),
  result: "{checkId, revision}",
};

/**
 * The default budget is the constant that `checkContext` fills in, so the stated default and the
 * one in use can't drift apart.
 */
export const RUN_SPEC: ApiMethodSpec = {
  ...QUERY,
  summary:
    "Evaluates the document's checks (or `ids`) now on the committed document or, with `scope: \"staged\"`, on the open transaction's state, and returns structured results: status, measured value, unit, expected range, message and locations (body ids, face/edge keys, closest points). `passed` is true when no check fails or errs.",
  params: objectSchema({
    ids: idListSchema,
    budgetMs: {
      type: "integer",
      minimum: 1,
      default: CHECK_BUDGET_MS,
      description: "Kernel/worker time per check, ms.",
    },
    scope: readScopeSchema,
  }),
  result: `{revision, scope, passed, summary: {total, passed, failed, errors, disabled}, results: [${RESULT}]}`,
};
