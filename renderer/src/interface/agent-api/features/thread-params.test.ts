/*
 * Checks how `threadParams` names custom threads by their measures, and which changes it refuses
 * because the cut thread would stay the same.
 */
import { expect, test } from "vitest";

import { refusalOf } from "#test/support/program/refusal-of.ts";

import type { FeatureParams } from "./feature-params.ts";
import { threadParams } from "./thread-params.ts";

const standard = { family: "metric", size: "M10" };
const custom = { family: "custom", size: "40x2", diameter: 40, pitch: 2 };

test.each<[stored: FeatureParams, change: FeatureParams, changed: FeatureParams]>([
  [custom, { pitch: 3 }, { pitch: 3, size: "40x3" }],
  [custom, { ...custom, diameter: 38 }, { ...custom, diameter: 38, size: "38x2" }],
  [custom, standard, standard],
  [standard, { family: "custom", diameter: 10, pitch: 1 }, { family: "custom", diameter: 10, pitch: 1, size: "10x1" }],
])("names a thread %j with %j after what is cut", (stored, change, changed) => {
  // `toEqual` passes over undefined members, so the diameter and pitch that a standard thread
  // takes off needn't appear in the table.
  expect(threadParams(change, stored)).toEqual(changed);
});

test.each<[stored: FeatureParams, change: FeatureParams, message: string]>([
  [standard, { pitch: 1.25 }, "diameter and pitch"],
  [custom, { size: "M40x1.5" }, "a custom thread"],
])("refuses what would leave a thread %j as it is: %j", (stored, change, message) => {
  // The function runs inside a closure, so that its error can be caught and compared.
  expect(refusalOf(() => threadParams(change, stored))).toMatchObject({
    code: "invalidParams",
    message: expect.stringContaining(message),
  });
});
