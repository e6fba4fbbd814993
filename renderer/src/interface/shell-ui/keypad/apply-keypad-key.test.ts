/*
 * Checks the keypad's edits as pure text changes, with value and selection written as one string.
 * The result must always have a collapsed selection, which is tested apart from the text.
 */
import { expect, it } from "vitest";

import { applyKeypadKey, type KeypadKey } from "./apply-keypad-key.ts";

// Bars mark the caret, or both ends of the selection.
it.each<[string, KeypadKey, string]>([
  ["|12.5|", { kind: "insert", text: "7" }, "7|"],
  ["4|3", { kind: "insert", text: " * " }, "4 * |3"],
  ["12.5|", { kind: "backspace" }, "12.|"],
  ["1|23|4", { kind: "backspace" }, "1|4"],
  ["|12", { kind: "backspace" }, "|12"],
  ["1|2", { kind: "clear" }, "|"],
  ["  5|", { kind: "sign" }, "  -5|"],
  ["  -5|", { kind: "sign" }, "  5|"],
  ["|-5", { kind: "sign" }, "|5"],
  ["3|0 MM ", { kind: "unit", unit: "in" }, "30 in|"],
  ["45 deg|", { kind: "unit", unit: "°" }, "45°|"],
  ["2 cm|", { kind: "unit", unit: "mm" }, "2 mm|"],
  ["5ft|", { kind: "unit", unit: "ft" }, "5 ft|"],
  ["margin|", { kind: "unit", unit: "mm" }, "margin mm|"],
])("turns %j with %j into %j", (before, key, after) => {
  // "1|23|4" splits into "1", "23" and "4": the value is "1234", start is 1 and end is 4 - 1 = 3.
  // With one bar, start and end are equal.
  const [head = "", ...rest] = before.split("|");
  const value = head + rest.join("");
  const next = applyKeypadKey({ value, start: head.length, end: value.length - (rest.at(-1) ?? "").length }, key);
  expect(`${next.value.slice(0, next.start)}|${next.value.slice(next.end)}`).toBe(after);
  expect(next.end).toBe(next.start);
});
