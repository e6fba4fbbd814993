/*
 * Converts stored check parameters to field text, and typed text back to parameters. Both
 * directions use the same rounded text, which is how an unchanged number is recognised. The first
 * field that is wrong ends the parsing, and its message is returned in place of the record.
 */
import { formatRounded, readTypedNumber } from "#interface/kit/fields/number-text.ts";
import type { CheckKindField, CheckParams } from "#store/checks/check-kinds.ts";

export function checkFieldText(params: CheckParams, { key }: CheckKindField): string {
  const value = params[key];
  return typeof value === "number" ? formatRounded(value, 6) : "";
}

/** The parameters with what was typed, by key; or what is wrong with that. Untouched numbers keep all their digits. */
export function parseCheckFields(
  fields: readonly CheckKindField[],
  typed: ReadonlyMap<string, string>,
  params: CheckParams,
): CheckParams | string {
  // Works on a copy, so parameters without a field pass through.
  const parsed = new Map(Object.entries(params));
  for (const field of fields) {
    const { key, label, optional, min = -Infinity, integer } = field;
    const shown = checkFieldText(params, field);
    // Only a key missing from `typed` falls back to the shown text; a cleared field stays empty.
    const text = typed.get(key)?.trim() ?? shown;
    if (text === "") {
      if (!optional) return `${label}: enter a value.`;
      parsed.delete(key);
    } else if (text !== shown) {
      const value = readTypedNumber(text);
      if (value === undefined || !Number.isFinite(value)) return `${label}: not a number.`;
      // Tested before rounding: with a minimum of 1, an integer field refuses 0.6 although it
      // would round to 1.
      if (value < min) return `${label}: at least ${min}.`;
      parsed.set(key, integer ? Math.round(value) : value);
    }
  }
  return Object.fromEntries(parsed);
}
