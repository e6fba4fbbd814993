/*
 * Writes tiny DXF texts out of blank-separated codes and values, runs them through readDxfDrawing
 * and checks both the entities and the tally of what was skipped. One table covers geometry that
 * must be mapped, the next what must be left out and under which label, and the rest cover
 * recursion and refused input. Rows are matched with toMatchObject, so each names just the fields
 * it is about.
 */
import { expect, it } from "vitest";

import { rounded } from "#test/support/values/rounded.ts";

import { readDxfDrawing } from "./read-dxf.ts";

const { PI } = Math;

/** Codes and values parted by blanks. */
const dxf = (entities: string, blocks = ""): string =>
  `0 SECTION 2 BLOCKS ${blocks} 0 ENDSEC 0 SECTION 2 ENTITIES ${entities} 0 ENDSEC 0 EOF`.replaceAll(/ +/gu, "\r\n");
const block = (name: string, entities: string): string => `0 BLOCK 2 ${name} 10 0 20 0 ${entities} 0 ENDBLK `;
/**
 * Puts the entities in a block B with its base point at the origin and inserts it once; `how` adds
 * codes to the INSERT, such as "41 -1" to mirror x.
 */
const inserted = (entities: string, how: string): string => dxf(`0 INSERT 2 B ${how}`, block("B", entities));

const FROM_BELOW = "210 0 220 0 230 -1";
/**
 * Flag 1 closes it, and the bulge of 1 makes a half circle from (1, 0) to (3, 0).
 */
const BULGED = "0 LWPOLYLINE 70 1 10 1 20 0 42 1 10 3 20 0";
/**
 * The vertex at (9, 9) carries flag 16, so it belongs to the spline frame and must not turn up
 * among the points.
 */
const OLD_BULGED = "0 POLYLINE 70 0 0 VERTEX 10 1 20 0 42 1 0 VERTEX 10 9 20 9 70 16 0 VERTEX 10 3 20 0 0 SEQEND";

// oxfmt-ignore
it.each<[what: string, text: string, entity: object]>([
  ["a line on its layer", dxf("0 line 8 Cut 10 1 20 2 30 5 11 3 21 4 31 5"), { kind: "line", a: [1, 2], b: [3, 4], layer: "Cut" }],
  ["a circle seen from below", dxf(`0 CIRCLE 10 10 20 1 40 2 ${FROM_BELOW}`), { center: [-10, 1], radius: 2 }],
  ["a spline seen from below", dxf(`0 SPLINE 70 2 71 1 10 1 20 2 10 3 20 4 11 5 21 6 41 1 41 1 ${FROM_BELOW}`), { controlPoints: [[1, 2], [3, 4]], fitPoints: [[5, 6]], weights: null, closed: true }],
  ["an ellipse seen from below", dxf(`0 ELLIPSE 10 1 20 0 11 2 21 0 40 0.5 41 0 42 1 ${FROM_BELOW}`), { center: [1, 0], major: [2, 0], start: -1, end: 0 }],
  ["the same in a mirrored block", inserted(`0 ELLIPSE 10 1 20 0 11 2 21 0 41 0 42 1 ${FROM_BELOW}`, "41 -1"), { center: [-1, 0], major: [-2, 0], start: 0, end: 1 }],
  ["a mirrored arc", inserted("0 ARC 10 1 20 0 40 1 50 0 51 90", "41 -2 42 2"), { center: [-2, 0], radius: 2, start: PI / 2, end: PI }],
  ["a mirrored polyline", inserted(BULGED, "42 -1"), { points: [[1, 0], [3, 0]], bulges: [-1, 0], closed: true }],
  ["an old polyline without its frame", dxf(OLD_BULGED), { points: [[1, 0], [3, 0]], bulges: [1, 0], closed: false }],
  ["a stretched line", inserted("0 LINE 10 1 20 1 11 2 21 1", "41 2"), { a: [2, 1], b: [4, 1] }],
  ["blocks within blocks, around their base points", dxf("0 INSERT 2 __proto__ 10 100 20 0 50 90", `${block("__proto__", "0 INSERT 2 B 10 10 20 0 41 2 42 2")} 0 BLOCK 2 B 10 1 20 1 0 POINT 10 2 20 4 0 ENDBLK`), { p: [94, 12] }],
])("reads %s", (_what, text, entity) => {
  // In the nested case the point (2, 4) less the base (1, 1) is (1, 3), doubled and moved to (12,
  // 6), then turned by 90° to (-6, 12) and moved by 100 to (94, 12).
  const { entities, skipped } = readDxfDrawing(text);
  expect([rounded(entities), skipped]).toMatchObject([[rounded(entity)], new Map()]);
});

// Each label is a key of `skipped`: the type, then the reason in brackets if there is one. A block
// named "constructor" must count as missing, which a lookup on a plain object would get wrong.
it.each([
  ["LINE (not in the XY plane)", dxf("0 LINE 30 0 31 5")],
  ["SPLINE (not in the XY plane)", dxf("0 SPLINE 10 0 30 0 10 1 30 1")],
  ["INSERT (not in the XY plane)", inserted("0 POINT", "210 1 230 0")],
  ["INSERT (missing block)", dxf("0 INSERT 2 constructor")],
  ["CIRCLE", dxf("0 CIRCLE 40 0")],
  ["CIRCLE (non-uniformly scaled block)", inserted("0 CIRCLE 40 1", "41 2")],
  ["LWPOLYLINE (arc segments in a non-uniformly scaled block)", inserted(BULGED, "41 2")],
  ["POLYLINE (arc segments in a non-uniformly scaled block)", inserted(OLD_BULGED, "41 2")],
  ["POLYLINE (3D)", dxf("0 POLYLINE 70 8 0 VERTEX 0 SEQEND")],
  ["LINE (paper space)", dxf("0 LINE 67 1 11 5")],
  ["MTEXT", dxf("0 MTEXT 1 Note")],
])("leaves out and counts %s", (label, text) => {
  expect(readDxfDrawing(text)).toMatchObject({ entities: [], skipped: new Map([[label, 1]]) });
});

it("stops in a block that holds itself, and tells of an array once", () => {
  const { entities, ...rest } = readDxfDrawing(inserted("0 POINT 0 INSERT 2 B 10 1 70 3", ""));
  // Each level of B gives one point, so eight points mean that the ninth INSERT was refused.
  expect(entities).toHaveLength(8);
  expect(rest).toEqual({
    insunits: null,
    version: null,
    skipped: new Map([["INSERT (nested too deeply)", 1]]),
    warnings: ['Block "B" is inserted as an array; only the first copy is imported'],
  });
});

// A block with sixty inserts of itself grows by powers of 60, to 216,000 at the third and
// 12,960,000 at the fourth, so a limit on depth alone would not bound the work. The message about
// a bad group code quotes its first 20 characters.
it.each([
  ["AutoCAD Binary DXF\r\n", "Binary DXF is not supported; save it as ASCII DXF"],
  ["0\nSECTION\nthis is not a group code at all\n1", 'Line 3: expected a group code, got "this is not a group "'],
  ["1\n2\n", "This is not a DXF file (no SECTION found)"],
  [inserted("0 INSERT 2 B ".repeat(60), ""), "The drawing's blocks expand to more than a million entities"],
])("refuses case %#", (text, message) => {
  expect(() => readDxfDrawing(text)).toThrow(message);
});
