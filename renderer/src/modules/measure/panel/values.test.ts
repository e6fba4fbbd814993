/*
 * Checks how values are written and which checks they turn into. The tables pair refs and a value
 * with the expected result, and the ranges are compared as rounded numbers.
 */
import { expect, it } from "vitest";

import type { MeasureRef } from "../measurement/measure-ref.ts";
import type { MeasurementValue } from "../measurement/measurement.ts";
import { angleValue, areaValue, lengthValue, massValue, secondary, volumeValue } from "../measurement/values.ts";

import { measureAsCheck } from "./as-check.ts";
import { formatMeasurementValue } from "./format-value.ts";

const a = { kind: "body", bodyId: "a" } as const;
const b = { kind: "body", bodyId: "b" } as const;
const face = { kind: "face", bodyId: "a", faceKey: "top" } as const;
const point: MeasureRef = { kind: "point", point: [1, 2, 3], label: "Vertex" };
/**
 * Not a whole number of hundredths, so that rounding down to 2.34 shows.
 */
const gap = lengthValue("Minimum distance", 2.349);

// 999.96 covers the edge where grams round up to 1000 without turning into kilograms.
it.each<[MeasurementValue, string]>([
  [massValue("", 999.96), "1000 g"],
  [massValue("", 1500), "1.5 kg"],
  [massValue("", 7.256), "7.26 g"],
  [angleValue("", 90.004), "90°"],
  [{ ...lengthValue("", 12.3456), approx: true }, "≈ 12.35 mm"],
])("writes %j as %s", (value, text) => {
  expect(formatMeasurementValue(value, "mm")).toBe(text);
});

// Only the listed fields are compared. For the mass of 0.0124, two percent would be about 0.00025,
// so the least spread of 0.001 applies: 0.0114 to 0.0134, rounded to 0.011 and 0.013. The
// secondary surface area shows that a detail of a single item is accepted.
it.each<[MeasureRef[], MeasurementValue, string, object]>([
  [[a, b], gap, "clearance", { a: "a", b: "b", min: 2.34 }],
  [[a, b], volumeValue("Overlap volume", 12), "clearance", { min: 0 }],
  [[face, point], lengthValue("Distance", 10), "distance", { a: { face: { key: "top" } }, min: 9.95, max: 10.05 }],
  [[face, face], angleValue("Angle", 30), "angle", { min: 29.5, max: 30.5 }],
  [[a], volumeValue("Volume", 1000), "volume", { bodies: ["a"], min: 980, max: 1020 }],
  [[a], massValue("Mass (PLA, solid)", 0.0124), "mass", { min: 0.011, max: 0.013 }],
  [[a], secondary(areaValue("Surface area", 600)), "length", { quantity: "area", min: 594, max: 606 }],
])("proposes a check that holds the value (%#)", (refs, value, kind, params) => {
  expect(measureAsCheck(refs, value)).toMatchObject({ kind, params });
});

// Each case stops at a different condition. The last passes three refs, so it is not treated as a
// pair, and its length fits no single target.
it.each<[string, MeasureRef[], MeasurementValue]>([
  ["an estimate", [a, b], { ...gap, approx: true }],
  ["two points", [point, point], gap],
  ["a mesh", [a, { kind: "mesh", meshId: "m" }], gap],
  ["a detail of a pair", [a, b], secondary(lengthValue("ΔX", 1))],
  ["the box around several", [a, b, a], lengthValue("Width (X)", 1)],
])("proposes none for %s", (_, refs, value) => {
  expect(measureAsCheck(refs, value)).toBeNull();
});
