/*
 * Turns the typed fields of a parameter edit into what a parameter stores: a plain number, or a
 * formula with a number standing beside it. Both exported functions lay the edit over the existing
 * parameter, and a field left undefined keeps what was there. Formulas are not evaluated here, so
 * the number beside one is the former value, or 0 for lack of one.
 */
import { isString } from "#foundation/basics/values/value-tests.ts";
import { readPlainNumber } from "#foundation/model/expressions/plain-number.ts";
import { typedFormula } from "#foundation/model/expressions/typed-formula.ts";
import type { Parameter } from "#foundation/model/parameters/parameter.ts";
import { RANGE_FIELDS } from "#foundation/model/parameters/ranges.ts";

import type { ParameterEdit, RangeInput } from "./parameter-change.ts";

type Source = Pick<Parameter, "value" | "expression">;
type RangeFields = Pick<Parameter, "min" | "minExpression" | "max" | "maxExpression" | "step" | "stepExpression">;

/** Where the parameter's value comes from after the edit; a formula is yet to be evaluated. */
export function editedSource({ value, expression }: ParameterEdit, existing: Source | undefined): Source {
  const text = isString(expression) ? typedFormula(expression.trim()) : "";
  if (text !== "") {
    // A text that is just a number is stored without a formula, so "12" typed over "a * 2" leaves
    // { value: 12 }.
    const plain = readPlainNumber(text);
    return plain === undefined ? { value: existing?.value ?? 0, expression: text } : { value: plain };
  }
  // Reached with no usable text. Null drops the formula and keeps its last number; a blank text
  // without a value falls through and leaves the existing formula alone.
  if (expression === null || value !== undefined) return { value: value ?? existing?.value ?? 0 };
  return {
    value: existing?.value ?? 0,
    ...(existing?.expression !== undefined && { expression: existing.expression }),
  };
}

/** The range after the edit, or what is wrong with it. */
export function parseRangeFields(existing: RangeFields | undefined, edit: ParameterEdit): RangeFields | string {
  const range: Record<string, number | string> = {};
  for (const field of RANGE_FIELDS) {
    const formula = `${field}Expression` as const;
    const input = edit[field];
    const next =
      input === undefined ? [existing?.[field], existing?.[formula]] : readRangeInput(input, existing?.[field]);
    const [value, text] = next;
    if (value !== undefined && !Number.isFinite(value)) return `${field} must be a finite number`;
    if (value !== undefined) range[field] = value;
    if (text !== undefined) range[formula] = text;
  }
  return range;
}

function readRangeInput(
  input: RangeInput,
  former = 0,
): readonly [value: number | undefined, formula?: string | undefined] {
  // Null becomes undefined here, so neither the number nor the formula is set and the field is
  // gone from the range.
  if (!isString(input)) return [input ?? undefined];
  const text = typedFormula(input.trim());
  if (text === "") return [undefined];
  // The sign is read apart from the digits: "- 5" is read as 5 and returned as -5, while "-a"
  // stays a formula beside the former number.
  const unsigned = readPlainNumber(text.replace(/^-\s*/u, ""));
  if (unsigned === undefined) return [former, text];
  return [text.startsWith("-") ? -unsigned : unsigned];
}
