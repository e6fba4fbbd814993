/*
 * Describes the parameter methods to API clients: the JSON schemas of their params, the shape of a
 * parameter and the texts on results and refusals. Small schemas for units and range entries are
 * shared, so create and edit accept the same range inputs. The specs are plain data; the behaviour
 * they promise lives in the planning and applying code, and the two must be changed together.
 */
import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";
import {
  expectedRevisionSchema,
  nonEmptyStringSchema,
  numberSchema,
  objectSchema,
  positiveNumberSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import type { ApiMethodSpec } from "#store/api/api-contribution.ts";
import { COMMAND } from "#store/api/method-kinds.ts";

/**
 * Starts with a letter or underscore, so wall_2 passes and 2wall does not.
 */
const identifier: JsonSchema = { type: "string", pattern: "^[A-Za-z_][A-Za-z0-9_]*$" };
/**
 * The empty string is a choice of its own, not the same as leaving the field out.
 */
const unit: JsonSchema = { enum: ["mm", "deg", ""] };

/**
 * A oneOf needs exactly one match; number, string and null never overlap, so 5, "5 mm" and null
 * each pass, while "" fails.
 */
const rangeValue: JsonSchema = {
  oneOf: [numberSchema, nonEmptyStringSchema, { type: "null" }],
  description: 'A number, a formula or text with a unit ("wall * 2", "5 mm"), or null to remove.',
};
const range = { min: rangeValue, max: rangeValue, step: rangeValue };

/**
 * Bounds here are resolved numbers with the formula in a separate field, whereas the inputs take
 * both in one: min sent as "wall * 2" with wall at 3 reads back as min 6 and minExpression "wall *
 * 2".
 */
export const PARAMETER_DEF: JsonSchema = objectSchema(
  {
    id: nonEmptyStringSchema,
    name: identifier,
    unit,
    value: numberSchema,
    expression: nonEmptyStringSchema,
    min: numberSchema,
    max: numberSchema,
    step: positiveNumberSchema,
    minExpression: nonEmptyStringSchema,
    maxExpression: nonEmptyStringSchema,
    stepExpression: nonEmptyStringSchema,
  },
  ["id", "name", "unit", "value"],
  'Document parameter ("variable"): `value` is always the last resolved value; `expression` (e.g. "wall * 2") is the source formula when the value is computed from other parameters. Usable from sketch dimension expressions and the numeric fields of extrude (distance), fillet (radius, radius2), chamfer (distance, distance2), shell/rib/thicken (thickness), hole (diameter) and draft (angle) via `<field>Expression`. Optional range: `min`/`max` bound the value (an edit outside them is refused, never clamped), `step` is the slider increment (not a constraint); each may come from a formula (`minExpression`, …) and is then its last resolved value.',
);

const CHANGED =
  "{parameter: Parameter, revision, committed, resolvedSketchIds (sketches re-solved), changedFeatureIds, errors, warnings, bodies}";

export const LIST_SPEC: ApiMethodSpec = {
  kind: "query",
  capability: "document.read",
  summary: 'Document parameters ("variables"), in creation order.',
  params: objectSchema({}),
  result: "[Parameter]",
};

/**
 * Only name is required. The unit default sits on a copy of the shared schema, which keeps it out
 * of parameter.edit, where a missing unit means no change.
 */
export const CREATE_SPEC: ApiMethodSpec = {
  ...COMMAND,
  summary:
    "Adds a document parameter (one undo step; not inside a transaction). Exactly one of `value`/`expression` is normally given; `expression` is resolved immediately (cycle/unknown-name errors reject with nothing changed).",
  params: objectSchema(
    {
      name: identifier,
      unit: { ...unit, default: "mm" },
      value: numberSchema,
      expression: nonEmptyStringSchema,
      ...range,
      expectedRevision: expectedRevisionSchema,
    },
    ["name"],
  ),
  result: CHANGED,
};

/**
 * Fields left out stay as they are; null is the way to remove a formula or bound. The minLength
 * applies to strings only, so expression accepts null but not "".
 */
export const EDIT_SPEC: ApiMethodSpec = {
  ...COMMAND,
  summary:
    "Changes a parameter's name, unit, value, expression and/or range as ONE undo step (not inside a transaction). A new value re-solves every sketch whose dimensions use the parameter (directly or through other parameters) and re-resolves every feature `*Expression` field; dependent features re-evaluate. All-or-nothing: a sketch the solver cannot satisfy rejects with `sketchConflict` (details.conflicts), a feature that newly fails in the kernel with `featureFailed`, a value outside the parameter's `min`/`max` (its own or a dependent one) with `invalidParams` (details.outOfRange) — nothing changes, nothing is clamped. `value` alone replaces a formula; `expression: null` removes it; `min`/`max`/`step: null` removes that bound. Renaming rewrites every expression that references it.",
  params: objectSchema(
    {
      parameterId: nonEmptyStringSchema,
      name: nonEmptyStringSchema,
      unit,
      value: numberSchema,
      expression: { type: ["string", "null"], minLength: 1 },
      ...range,
      expectedRevision: expectedRevisionSchema,
    },
    ["parameterId"],
  ),
  result: CHANGED,
};

/**
 * The result gives the id alone, as there is no parameter left to show.
 */
export const DELETE_SPEC: ApiMethodSpec = {
  ...COMMAND,
  summary:
    "Removes a parameter. Refused with `conflict` and the list of users when a sketch dimension or feature field still references it by name.",
  params: objectSchema({ parameterId: nonEmptyStringSchema, expectedRevision: expectedRevisionSchema }, [
    "parameterId",
  ]),
  result: "{parameterId, revision, committed, errors, warnings, bodies}",
};
