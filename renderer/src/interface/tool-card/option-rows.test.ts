/*
 * Checks the folding and grouping of options and the reading of stored folds on plain values,
 * without rendering a card.
 */
import { expect, it } from "vitest";

import type { ToolOption } from "#interface/ui-modules/tool-option.ts";

import { groupOptionRows, splitAdvancedOptions } from "./option-rows.ts";
import { createToolCardMoreStore } from "./tool-card-more-store.ts";

const nothing = (): void => undefined;
const depth: ToolOption = {
  kind: "number",
  id: "depth",
  label: "Depth",
  unit: "mm",
  value: 10,
  defaultValue: 5,
  advanced: true,
  onCommit: nothing,
};
const action = (id: string): ToolOption => ({ kind: "action", id, label: "", text: id, onRun: nothing });

it("folds from two advanced options on, and names those that were changed", () => {
  expect(splitAdvancedOptions([depth]).advanced).toEqual([]);
  // The second option stands at its default of 5, so only the first, at 10, is named.
  expect(splitAdvancedOptions([depth, { ...depth, value: 5 }]).changed).toEqual(["Depth 10 mm"]);
});

it("joins only neighbouring actions", () => {
  // The number in a key is the row's index: "b" joins row 0, depth is row 1, and "c" starts row 2.
  expect(groupOptionRows([action("a"), action("b"), depth, action("c")]).map(({ key }) => key)).toEqual([
    "actions:0",
    "depth",
    "actions:2",
  ]);
});

// An entry that is not a boolean is dropped alone; an array or broken JSON gives no folds.
it.each([
  ['{"a":true,"b":1}', { a: true }],
  ["[true]", {}],
  ["{", {}],
])("reads the stored folds %s", (text, open) => {
  expect(createToolCardMoreStore({ read: () => text, write: nothing }).getState().open).toEqual(open);
});
