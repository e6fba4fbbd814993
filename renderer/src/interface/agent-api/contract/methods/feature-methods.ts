/*
 * Describes the methods that change the steps of the History: create, edit, delete, suppress and
 * rename. `write` gives them the same kind, capability, transactional mark and optional revision
 * check, so each entry states only its own fields and result.
 */
import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";
import {
  expectedRevisionSchema,
  nonEmptyStringSchema,
  objectSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import type { ApiMethodSpec } from "#store/api/api-contribution.ts";

/**
 * `expectedRevision` is added to the properties but not to `required`, so a caller may leave the
 * check out. It comes after the spread and would replace a property of the same name.
 */
const write = (
  summary: string,
  properties: Readonly<Record<string, JsonSchema>>,
  required: readonly string[],
  result: string,
): ApiMethodSpec => ({
  kind: "command",
  capability: "document.write",
  transactional: true,
  summary,
  params: objectSchema({ ...properties, expectedRevision: expectedRevisionSchema }, required),
  result,
});

const featureId = nonEmptyStringSchema;
/**
 * Checked only for being an object, because its fields depend on the kind: for a fillet they are
 * those of the fillet spec.
 */
const params: JsonSchema = { type: "object", description: "See featureKinds.<kind> in api.describe." };

/**
 * An edit is partial: for a fillet whose radius is a formula, sending only `radius` 3 drops the
 * formula and keeps the edges. `suppressed` is the state to reach, not a toggle, so sending the
 * same value twice changes nothing more.
 */
export const FEATURE_METHODS: Readonly<Record<string, ApiMethodSpec>> = {
  "feature.create": write(
    "Appends a step to the History. It is one step of undo, unless a transaction is open.",
    { kind: nonEmptyStringSchema, params, name: nonEmptyStringSchema },
    ["kind", "params"],
    "{featureId, name, kind, createdBodyIds, revision, committed, errors, warnings, bodies}",
  ),
  "feature.edit": write(
    "Changes parameters of a step; those that are left out stay. A number given for a formula replaces it. The later steps follow. `name` renames the step too.",
    { featureId, params, name: nonEmptyStringSchema },
    ["featureId", "params"],
    "{featureId, revision, committed, errors, warnings, bodies}",
  ),
  "feature.delete": write(
    "Removes a step from the History.",
    { featureId },
    ["featureId"],
    "{featureId, revision, committed, errors}",
  ),
  "feature.suppress": write(
    "Leaves a step out of the model, or takes it in again.",
    { featureId, suppressed: { type: "boolean" } },
    ["featureId", "suppressed"],
    "{featureId, revision, committed, errors}",
  ),
  "feature.rename": write(
    "Renames a step of the History.",
    { featureId, name: nonEmptyStringSchema },
    ["featureId", "name"],
    "{featureId, revision, committed}",
  ),
};
