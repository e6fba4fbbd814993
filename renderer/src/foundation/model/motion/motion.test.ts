/*
 * Checks motion studies from single key tracks up to whole studies. Key tracks are read at times
 * before, between and after their keys; formula tracks go through a study, where looping and the
 * joint's limits also count. A formula without a value must give no pose and be reported as a
 * problem of the study, while a malformed study must be refused with the path of the bad field.
 */
import { expect, it } from "vitest";

import { assemblyOf, jointOf } from "#test/support/values/assemblies.ts";
import { studyOf } from "#test/support/values/mechanisms.ts";

import { FEATURE_CONTEXT } from "../document/validation-contexts.ts";

import { studyPoseValues, studyProblems } from "./evaluate-study.ts";
import { evaluateKeyTrack } from "./key-track.ts";
import { validateMotionStudies } from "./validate-studies.ts";

/**
 * The limits 0 to 100 are what cuts the formula values below.
 */
const assembly = assemblyOf([jointOf("j", "base", "a", { limits: { value: [0, 100] } })]);
const parameters = new Map([["speed", 45]]);

// At 1.5 s a quarter of the way from 1 s to 3 s is done. Of 90, linear gives 0.25, easeIn 0.25² =
// 0.0625, easeOut 1 − 0.75² = 0.4375, and easeInOut 3 · 0.25² − 2 · 0.25³ = 0.15625. A step holds
// 0 until the next key.
it.each([
  ["linear", 22.5],
  ["easeIn", 5.625],
  ["easeOut", 39.375],
  ["easeInOut", 14.0625],
  ["step", 0],
] as const)("is a quarter through %s at %d, and holds its ends", (ease, value) => {
  const keys = [
    { t: 1, value: 0, ease },
    { t: 3, value: 90 },
  ];
  expect([0, 1.5, 3, 9].map((t) => evaluateKeyTrack(keys, t))).toEqual([0, value, 90, 90]);
});

it("runs to the first of two keys at one time, and goes on from the second", () => {
  // The keys are 0 → 0, 1 → 5, 1 → 10 and 2 → 20. At 1 s exactly the second of the pair counts, so
  // the value is 10 and not 5.
  const keys = [0, 1, 1, 2].map((t, index) => ({ t, value: [0, 5, 10, 20][index] ?? 0 }));
  expect([0.5, 1, 1.5].map((t) => evaluateKeyTrack(keys, t))).toEqual([2.5, 10, 15]);
});

// With the loop, 9 s gives 45 · 1, so the time has wrapped to 1 s; without it the value stops at
// the limit of 100. At 4 s, 45 · 4 = 180 is cut to 100.
it.each([
  [true, 9, 45],
  [true, 4, 100],
  [false, 9, 100],
  [true, -1, 0],
])("with loop %s gives at %d s the value %d, within the limits", (loop, t, j) => {
  const study = studyOf([{ dof: "j", expr: "speed * t" }], { loop });
  // The study replaces the 7 given for j, and the value of "other", which no track drives, passes
  // through.
  expect(studyPoseValues(study, t, parameters, assembly, { j: 7, other: 3 })).toEqual({ values: { j, other: 3 } });
});

it.each([
  ["1 / (t - 4)", "The formula has no value at t = 4 s"],
  ["t +", 'The formula "t +" is not valid'],
  ["a * speed", 'The formula reads "a", which is neither t nor a parameter'],
  ["a + b", 'The formula reads "a", "b", which are neither t nor a parameter'],
])("gives no pose for %s", (expr, message) => {
  const study = studyOf([{ dof: "j", expr }]);
  expect(studyPoseValues(study, 4, parameters, assembly)).toEqual({ problem: `j: ${message}` });
  expect(studyProblems(study, parameters)).toEqual([{ dof: "j", message }]);
});

const key = { t: 1, value: 0 };
const formula = { dof: "j", expr: "t" };

it.each([
  [{ duration: 0 }, "duration: expected a time > 0"],
  [{ loop: 1 }, "loop: expected a boolean"],
  [{ tracks: [{ ...formula, keys: [key] }] }, 'tracks[0]: expected either "keys" or "expr"'],
  [{ tracks: [{ dof: "j", expr: " " }] }, "tracks[0].expr: expected a formula of at most 2000 characters"],
  [{ tracks: [{ dof: "j", keys: [key, { t: 0, value: 0 }] }] }, "tracks[0].keys[1].t: expected keys sorted by time"],
  [{ tracks: [{ dof: "j", keys: [{ ...key, ease: "bounce" }] }] }, 'tracks[0].keys[0].ease: expected "linear", '],
  [{ tracks: [formula, formula] }, 'tracks[1].dof: second track of "j"'],
])("refuses a study with %j", (fields, message) => {
  // The fields replace those of a valid study, so each row breaks one thing. `toThrow` looks for a
  // part of the message, which lets the ease row stop after the first kind.
  const studies = [{ ...studyOf([]), ...fields }];
  expect(() => validateMotionStudies(studies, FEATURE_CONTEXT)).toThrow(`motionStudies[0].${message}`);
});
