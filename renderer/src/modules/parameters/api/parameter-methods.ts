/*
 * Turns API calls into parameter edits and answers with the stored parameter. Loose params are
 * narrowed field by field to a ParameterEdit, an id or name is resolved to an id, and create, edit
 * and delete then run through applyParameterEdit. The list is read straight from the state, and
 * the sweep brings its own handler.
 */
import { byIdOrName } from "#foundation/basics/values/by-id-or-name.ts";
import { isFiniteNumber, isString } from "#foundation/basics/values/value-tests.ts";
import type { Parameter, ParameterUnit } from "#foundation/model/parameters/parameter.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import type { ApiHandlerContext, ApiParams } from "#interface/agent-api/session/handler-context.ts";
import type { ApiMethod } from "#store/api/api-contribution.ts";

import type { ParameterEdit, RangeInput } from "../planning/parameter-change.ts";

import { applyParameterEdit, PARAMETERS_HINT } from "./apply-parameter-edit.ts";
import { CREATE_SPEC, DELETE_SPEC, EDIT_SPEC, LIST_SPEC } from "./parameter-specs.ts";
import { SWEEP_METHOD } from "./sweep-method.ts";

/** The parameter as clients see it, its fields in a fixed order. */
function parameterPayload(parameter: Parameter): Parameter {
  const { id, name, unit, value } = parameter;
  const optional = ["expression", "min", "max", "step", "minExpression", "maxExpression", "stepExpression"] as const;
  // Undefined fields are dropped: a parameter with only min 2 yields id, name, unit, value and
  // min.
  const present = optional.flatMap((field) => (parameter[field] === undefined ? [] : [[field, parameter[field]]]));
  return { id, name, unit, value, ...Object.fromEntries(present) };
}

const isUnit = (value: unknown): value is ParameterUnit => value === "mm" || value === "deg" || value === "";

/**
 * Null passes because it asks for the bound to be removed; undefined does not, so a missing field
 * stays out of the edit.
 */
const isRangeInput = (value: unknown): value is RangeInput =>
  value === null || isFiniteNumber(value) || isString(value);

/**
 * A field of the wrong type is left out here, not refused. The tests look at types, not truth, so
 * value 0 and unit "" survive.
 */
const readEdit = ({ name, unit, value, expression, min, max, step }: ApiParams): ParameterEdit => ({
  ...(isString(name) && { name }),
  ...(isUnit(unit) && { unit }),
  ...(isFiniteNumber(value) && { value }),
  ...((isString(expression) || expression === null) && { expression }),
  ...(isRangeInput(min) && { min }),
  ...(isRangeInput(max) && { max }),
  ...(isRangeInput(step) && { step }),
});

function requireParameter({ state }: ApiHandlerContext, idOrName: string): Parameter {
  const parameter = byIdOrName(state().parameters, idOrName);
  if (parameter) return parameter;
  throw new ApiError("notFound", `No parameter "${idOrName}"`, { hint: PARAMETERS_HINT });
}

/**
 * The id comes from the applied plan, as a create has none in its edit, and the state is read
 * again so that the answer shows the new values.
 */
async function change(context: ApiHandlerContext, edit: ParameterEdit) {
  const { id, result } = await applyParameterEdit(context, edit);
  return { parameter: parameterPayload(requireParameter(context, id)), ...result };
}

export const PARAMETER_METHODS: Readonly<Record<string, ApiMethod>> = {
  "parameters.list": {
    spec: LIST_SPEC,
    handler: ({ state }: ApiHandlerContext) => state().parameters.map(parameterPayload),
  },
  "parameter.create": {
    spec: CREATE_SPEC,
    handler: (context: ApiHandlerContext, params) => change(context, readEdit(params)),
  },
  "parameter.edit": {
    spec: EDIT_SPEC,
    handler: (context: ApiHandlerContext, params) =>
      change(context, { ...readEdit(params), id: requireParameter(context, String(params.parameterId)).id }),
  },
  "parameter.delete": {
    spec: DELETE_SPEC,
    async handler(context: ApiHandlerContext, { parameterId }) {
      // Resolved before the delete, since afterwards the name would find nothing; the client gets
      // the id back even if it sent a name.
      const { id } = requireParameter(context, String(parameterId));
      const { result } = await applyParameterEdit(context, { delete: id });
      return { parameterId: id, ...result };
    },
  },
  "parameters.sweep": SWEEP_METHOD,
};
