/*
 * Turns the raw `parameters` member of a project file into typed parameters, or refuses the file
 * at the first fault with the path of the member concerned. Each entry is checked by itself and
 * then copied; ids and names are compared across the list afterwards, when every entry is known to
 * have both. Expressions are tested only as text here, not parsed or evaluated.
 */
import { isFiniteNumber, isRecord, isString } from "#foundation/basics/values/value-tests.ts";

import { refuseAt } from "../document/validation-contexts.ts";
import { isIdentifier } from "../expressions/tokens.ts";
import type { Parameter } from "../parameters/parameter.ts";
import { RANGE_FIELDS, RANGE_TOLERANCE } from "../parameters/ranges.ts";

/** Checks the parameters of a file and keeps of each only the members that a parameter has. */
export function validateParameters(value: unknown): readonly Parameter[] {
  // A file without parameters is valid and gives an empty list, as does an explicit null.
  if (value === undefined || value === null) return [];
  if (!Array.isArray(value)) refuseAt("parameters", "expected an array");
  const parameters = value.map((parameter: unknown, index) => {
    // This must precede the copy: the assertion is what turns the unknown value into a
    // `Parameter`.
    checkParameter(parameter, `parameters[${index}]`);
    return knownMembers(parameter);
  });
  const ids = new Set<string>();
  const names = new Set<string>();
  for (const { id, name } of parameters) {
    if (ids.has(id)) refuseAt("parameters", `duplicate parameter id "${id}"`);
    // Names are compared exactly, so "Width" and "width" may stand side by side.
    if (names.has(name)) refuseAt("parameters", `duplicate parameter name "${name}"`);
    ids.add(id);
    names.add(name);
  }
  return parameters;
}

function checkParameter(value: unknown, path: string): asserts value is Parameter {
  if (!isRecord(value)) refuseAt(path, "expected an object");
  const { id, name, unit, expression, min, max, step } = value;
  if (!isString(id) || id === "") refuseAt(`${path}.id`, "expected a non-empty string");
  if (!isString(name) || !isIdentifier(name)) {
    refuseAt(`${path}.name`, "expected an identifier (letters, digits, underscore, not starting with a digit)");
  }
  if (unit !== "mm" && unit !== "deg" && unit !== "") refuseAt(`${path}.unit`, 'expected "mm", "deg" or ""');
  if (!isFiniteNumber(value.value)) refuseAt(`${path}.value`, "expected a number");
  if (expression !== undefined && !isString(expression)) refuseAt(`${path}.expression`, "expected a string");
  for (const field of RANGE_FIELDS) {
    // Only undefined counts as absent; a null is refused.
    const end = value[field];
    if (end !== undefined && !isFiniteNumber(end)) refuseAt(`${path}.${field}`, "expected a number");
  }
  for (const field of RANGE_FIELDS) {
    const text = value[`${field}Expression`];
    // Stricter than `expression` above, which may be empty: a range expression must hold more than
    // spaces.
    if (text !== undefined && !(isString(text) && text.trim() !== "")) {
      refuseAt(`${path}.${field}Expression`, "expected a non-empty string");
    }
  }
  for (const field of RANGE_FIELDS) {
    // A range expression cannot stand alone. With `minExpression` but no `min`, the file is
    // refused at `min`, where the number is missing.
    if (value[field] === undefined && value[`${field}Expression`] !== undefined) {
      refuseAt(`${path}.${field}`, `expected a number with ${field}Expression`);
    }
  }
  if (isFiniteNumber(step) && step <= 0) refuseAt(`${path}.step`, "expected a number > 0");
  // The editor accepts ends that only rounding puts in the wrong order, so a saved project may hold them.
  if (isFiniteNumber(min) && isFiniteNumber(max) && min > max + RANGE_TOLERANCE) {
    // Equal ends pass, and a range with one end only is not compared.
    refuseAt(`${path}.min`, "expected min ≤ max");
  }
}

/**
 * Spreading `false` adds nothing, so an absent optional member gets no key at all instead of an
 * undefined one. A member added to `Parameter` has to be listed here too, or reading a file drops
 * it.
 */
function knownMembers(parameter: Parameter): Parameter {
  const { id, name, unit, value, expression, min, minExpression, max, maxExpression, step, stepExpression } = parameter;
  return {
    id,
    name,
    unit,
    value,
    ...(expression !== undefined && { expression }),
    ...(min !== undefined && { min }),
    ...(minExpression !== undefined && { minExpression }),
    ...(max !== undefined && { max }),
    ...(maxExpression !== undefined && { maxExpression }),
    ...(step !== undefined && { step }),
    ...(stepExpression !== undefined && { stepExpression }),
  };
}
