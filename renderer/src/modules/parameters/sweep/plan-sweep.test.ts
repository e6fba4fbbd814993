/*
 * Runs the sweep planner over one table of requests, each paired with the text it should lead to.
 * A plan is flattened into a string of rows and a refusal is reduced to its message, so both
 * outcomes go through the same assertion.
 */
import { expect, it } from "vitest";

import type { Parameter } from "#foundation/model/parameters/parameter.ts";

import { planParameterSweep, type SweepRequest } from "./plan-sweep.ts";

/**
 * The name __proto__ shows that rows hold any parameter name as a key of their own; a plain
 * assignment to that key would lose the value.
 */
const PARAMETERS: readonly Parameter[] = [
  { id: "p1", name: "a", unit: "mm", value: 20, min: 10, max: 30 },
  { id: "p2", name: "__proto__", unit: "", value: 0, min: 0, max: 10 },
  { id: "p3", name: "free", unit: "mm", value: 1 },
  { id: "p4", name: "twice", unit: "mm", value: 40, expression: "a * 2" },
];
/**
 * One is addressed by name and the other by id, so both ways of lookup are used.
 */
const [a, odd] = [{ parameter: "a" }, { parameter: "p2" }];

it.each<[SweepRequest, string]>([
  [{ parameters: [a] }, "20 10 30"],
  [{ parameters: [a], combine: "all" }, "10 20 30"],
  [{ parameters: [odd], mode: "samples" }, "0 2.5 5 7.5 10"],
  [{ parameters: [a, odd] }, "20,0 10,0 30,0 20,10"],
  [{ parameters: [a, odd], combine: "all" }, "10,0 10,10 20,0 20,10 30,0 30,10"],
  [{ parameters: [{ parameter: "free", values: [3, 2, 3] }] }, "1 2 3"],
  [{ parameters: [a, { parameter: "p1" }] }, "a is listed twice."],
  [{ parameters: [{ ...a, max: 31 }] }, "a = 31 lies outside its range 10–30 mm."],
  [{ parameters: [{ ...a, min: 25, max: 15 }] }, "a: the test range 25…15 is empty."],
  [
    { parameters: [{ parameter: "free" }] },
    "free has no range: set its min and max first (or give them for this test).",
  ],
  [
    { parameters: [{ parameter: "twice" }] },
    "twice is computed from a formula (a * 2); test the parameters it reads instead.",
  ],
  [{ parameters: [a], mode: "samples", samples: 17 }, "samples must be a whole number from 2 to 16."],
  [
    { parameters: [a, odd], mode: "samples", samples: 9, combine: "all" },
    "Every combination would be 81 samples; at most 64. Use fewer values or test one parameter at a time.",
  ],
])("plans %j", (request, expected) => {
  const plan = planParameterSweep(PARAMETERS, request);
  // Commas join the values of a row and blanks part the rows. For a and p2 the nominal row "20,0"
  // leads, and p2 adds only "20,10" because its min equals its nominal 0.
  expect(plan.ok ? plan.samples.map((row) => Object.values(row).join()).join(" ") : plan.message).toBe(expected);
});
