/*
 * Checks the wording and numbers of the selection's measurement and of its summary. A single box
 * with three made-up edges serves the table of single items and pairs; a second test places two
 * boxes with a transform to check the distance in a pose.
 */
import { expect, it } from "vitest";

import type { DisplayUnit } from "#foundation/basics/text/display-units.ts";
import { axisAngleMatrix, columnMatrixOf } from "#foundation/geometry/placement.ts";
import { EMPTY_EVALUATION } from "#foundation/model/evaluation/evaluation-result.ts";
import type { ResultEdge } from "#foundation/model/evaluation/result-body.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import { boxBody } from "#test/support/view/box-body.ts";

import { selectionReadout } from "./selection-readout.ts";
import { summarizeSelection } from "./summarize-selection.ts";

/**
 * The curve follows from the radius: null makes a line, a number a circle. The remaining fields
 * are mere fillers.
 */
const measuredEdge = (key: string, length: number, radius: number | null): ResultEdge => ({
  key,
  length,
  radius,
  curve: radius === null ? "line" : "circle",
  faceIndices: [],
  midpoint: [0, 0, 0],
  direction: null,
  segments: new Float32Array(),
});
/**
 * With radius 3 a full turn is 6π, or 18.85, and a quarter is 1.5π, or 4.71. Only the length sets
 * the ring apart from the arc here. The line is long enough to need a thousands separator.
 */
const edges = [
  measuredEdge("ring", 6 * Math.PI, 3),
  measuredEdge("arc", 1.5 * Math.PI, 3),
  measuredEdge("line", 1234.5, null),
];
/**
 * The box measures 20 × 10 × 5, which matches the volume of 1000. Its top is 200 mm², read as 2
 * cm², and its ends are 20 mm apart, read as 0.787 in.
 */
const evaluation = { ...EMPTY_EVALUATION, bodies: [boxBody("a", [-5, 0, 0], [15, 10, 5], { volume: 1000, edges })] };

const body: SelectionItem = { kind: "body", bodyId: "a" };
const face = (faceKey: string): SelectionItem => ({ kind: "face", bodyId: "a", faceKey });
const edge = (edgeKey: string): SelectionItem => ({ kind: "edge", bodyId: "a", edgeKey });

it.each<[readonly SelectionItem[], DisplayUnit, string | null]>([
  [[body], "mm", "Block: 20 × 10 × 5 mm · 1,000 mm³"],
  [[body], "m", "Block: 0.02 × 0.01 × 0.005 m · 0.000001 m³"],
  [[edge("ring")], "mm", "Circle: Ø 6 mm · length 18.85 mm"],
  [[edge("arc")], "mm", "Arc: R 3 mm · length 4.71 mm"],
  [[edge("line")], "mm", "Edge length: 1,234.5 mm"],
  [[face("+z")], "cm", "Face area: 2 cm²"],
  [[face("+x"), face("-x")], "in", "Distance: 0.787 in"],
  [[face("+x"), face("+z")], "mm", "Distance: faces are not parallel"],
  [[face("gone")], "mm", null],
  [[body, edge("line")], "mm", null],
  [[face("+x"), face("-x"), face("+z")], "mm", null],
])("measures %j in %s", (selection, unit, text) => {
  const model = { evaluation, selection, referenceMeshes: [], names: { a: "Block" }, transforms: null };
  expect(selectionReadout(model, unit)).toBe(text);
});

it("measures from face to face where a pose shows their bodies", () => {
  const bodies = [boxBody("base", [0, 0, 0], [10, 10, 10]), boxBody("jaw", [20, 0, 0], [30, 10, 10])];
  const selection = ["base", "jaw"].map((bodyId) => ({ kind: "face", bodyId, faceKey: "+x" }) as const);
  // The turn about X leaves the +x normal alone but shifts the centroid sideways, which must not
  // count. The shift by 15 takes the jaw's face from x = 30 to 45, and 45 less the 10 of the base
  // gives 35.
  const jaw = columnMatrixOf({ m: axisAngleMatrix([1, 0, 0], 90), t: [15, 0, 0] });
  const transforms = new Map([["jaw", Float32Array.from(jaw)]]);
  const model = { evaluation: { ...EMPTY_EVALUATION, bodies }, selection, referenceMeshes: [], names: {}, transforms };
  expect(selectionReadout(model, "mm")).toBe("Distance: 35 mm");
});

// Items of a kind are gathered even when others lie between them, and the kinds keep the order in
// which they first appear. World axes are named rather than counted.
it.each<[readonly SelectionItem[], string]>([
  [[], ""],
  [[face("1"), edge("1"), face("2"), body], "2 faces, 1 edge & 1 body"],
  [[{ kind: "worldAxis", axis: "X" }, face("1"), { kind: "worldAxis", axis: "Z" }], "X, Z axes & 1 face"],
])("sums up %j", (selection, text) => {
  expect(summarizeSelection(selection)).toBe(text);
});
