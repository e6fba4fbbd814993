/*
 * Table test of reading typed field text over stored parameters: good input gives the whole
 * record, bad input a message.
 */
import { expect, it } from "vitest";

import { parseCheckFields } from "./parse-check-fields.ts";

const FIELDS = [
  { key: "min", label: "Min", unit: "mm", min: 0 },
  { key: "max", label: "Max", unit: "", optional: true, integer: true },
];
/**
 * 1 / 3 is shown as 0.333333, so typing that back must keep the unrounded number; `a` has no field
 * and must survive.
 */
const STORED = { a: "body", min: 1 / 3, max: 7 };

it.each([
  [{ min: "0.333333 " }, STORED],
  [
    { min: "2,5", max: "10/4" },
    { a: "body", min: 2.5, max: 3 },
  ],
  [{ max: " " }, { a: "body", min: 1 / 3 }],
  [{ min: "" }, "Min: enter a value."],
  [{ min: "wall" }, "Min: not a number."],
  [{ min: "-1" }, "Min: at least 0."],
])("reads %j", (typed, expected) => {
  expect(parseCheckFields(FIELDS, new Map(Object.entries(typed)), STORED)).toEqual(expected);
});
