/*
 * Checks sketchProfiles on small sketches whose regions can be worked out by hand. A table of
 * cases compares keys, areas and numbers of holes; the tests after it look at what the table can't
 * show, such as the shared vertices, the untouched coordinates and the number of pieces on a loop.
 * Helpers build each curve with points of its own, so corners meet by position and not by a common
 * point.
 */
import { expect, test } from "vitest";

import type { Vec2 } from "#foundation/basics/math/vec2.ts";

import type { SketchEntity } from "../sketch/sketch.ts";

import { sketchProfiles } from "./sketch-profiles.ts";

/** Points are named after their curve: "l1a", "l1b", "c1m". */
const line = (id: string, a: Vec2, b: Vec2): SketchEntity[] => [
  { id: `${id}a`, kind: "point", x: a[0], y: a[1] },
  { id: `${id}b`, kind: "point", x: b[0], y: b[1] },
  { id, kind: "line", a: `${id}a`, b: `${id}b` },
];
const circle = (id: string, center: Vec2, radius: number): SketchEntity[] => [
  { id: `${id}m`, kind: "point", x: center[0], y: center[1] },
  { id, kind: "circle", center: `${id}m`, radius },
];
const rectangle = (first: number, [x0, y0]: Vec2, [x1, y1]: Vec2): SketchEntity[] => [
  ...line(`l${first}`, [x0, y0], [x1, y0]),
  ...line(`l${first + 1}`, [x1, y0], [x1, y1]),
  ...line(`l${first + 2}`, [x1, y1], [x0, y1]),
  ...line(`l${first + 3}`, [x0, y1], [x0, y0]),
];
const plate = rectangle(1, [0, 0], [10, 5]);
/** Squares and an "o" of them, in units of the cap height. */
const text = (outline: string): SketchEntity[] => [
  { id: "tp", kind: "point", x: 0, y: 0 },
  { id: "t1", kind: "text", anchor: "tp", text: "o", font: "Inter", outline, height: 10, angle: 0 },
];

// Regions are listed in the order of their keys, which is that of text: "l10" comes before "l5".
// Areas follow from the shapes: circles of radius 5 at a distance of 6 share 50 · acos(0.6) - 24 =
// 22.37, which leaves 78.54 - 22.37 = 56.17 of each, and the text covers 10 · 10 - 6 · 6 = 64 at a
// height of 10.
test.each<[name: string, entities: SketchEntity[], regions: Record<string, [area: number, holes: number]>]>([
  ["nothing", [], {}],
  ["construction geometry", plate.map((entity) => ({ ...entity, construction: true })), {}],
  ["a rectangle", plate, { "l1+l2+l3+l4": [50, 0] }],
  ["a hole", [...plate, ...circle("c1", [5, 2.5], 1)], { c1: [Math.PI, 0], "l1+l2+l3+l4": [50 - Math.PI, 1] }],
  [
    "a circle that touches an edge from inside",
    [...plate, ...circle("c1", [5, 1], 1)],
    { c1: [Math.PI, 0], "c1+l1+l2+l3+l4": [50 - Math.PI, 0] },
  ],
  [
    "a circle that touches an edge from outside",
    [...plate, ...circle("c1", [5, -1], 1)],
    { c1: [Math.PI, 0], "l1+l2+l3+l4": [50, 0] },
  ],
  [
    "a circle across an edge",
    [...plate, ...circle("c1", [10, 2.5], 1)],
    { "c1+l1+l2+l3+l4": [50 - Math.PI / 2, 0], "c1+l2@L": [Math.PI / 2, 0], "c1+l2@R": [Math.PI / 2, 0] },
  ],
  [
    "circles that cross",
    [...circle("c1", [0, 0], 5), ...circle("c2", [6, 0], 5)],
    { "c1+c2#0": [56.17, 0], "c1+c2#1": [22.37, 0], "c1+c2#2": [56.17, 0] },
  ],
  [
    "a line across a circle",
    [...line("l1", [-10, 0], [10, 0]), ...circle("c1", [0, 0], 5)],
    { "c1+l1@L": [12.5 * Math.PI, 0], "c1+l1@R": [12.5 * Math.PI, 0] },
  ],
  [
    "a circle that passes through a corner, almost along an edge",
    [...plate, ...circle("c1", [10 - Math.cos(0.0016), 5 - Math.sin(0.0016)], 1)],
    { "c1+l1+l2+l3+l4": [50 - Math.PI / 2, 0], "c1+l2+l3": [Math.PI / 2, 0], "c1+l3": [Math.PI / 2, 0] },
  ],
  ["an edge drawn twice", [...plate, ...line("l5", [0, 0], [10, 0])], { "l1+l2+l3+l4": [50, 0] }],
  ["a circle drawn twice", [...circle("c1", [5, 5], 2), ...circle("c2", [5, 5], 2)], { c1: [4 * Math.PI, 0] }],
  [
    "a gap below the tolerance, an end that runs on and a line without length",
    [
      ...line("l1", [0, 5e-6], [0, 5]),
      ...line("l2", [0, 5], [10, 0]),
      ...line("l3", [12, 0], [-2, 0]),
      ...line("l4", [3, 3], [3, 3]),
    ],
    { "l1+l2+l3": [25, 0] },
  ],
  [
    "screw holes in a large sheet",
    [...rectangle(1, [0, 0], [3000, 1500]), ...circle("c1", [2990, 1490], 1.6)],
    { c1: [8.04, 0], "l1+l2+l3+l4": [4_499_991.96, 1] },
  ],
  ["a region too small to matter", [...circle("c1", [0, 0], 0.03), ...line("l1", [-100, 9], [100, 9])], {}],
  [
    "rectangles within one another",
    [...rectangle(1, [0, 0], [9, 9]), ...rectangle(5, [1, 1], [8, 8]), ...rectangle(10, [2, 2], [7, 7])],
    { "l1+l2+l3+l4": [32, 1], "l10+l11+l12+l13": [25, 0], "l5+l6+l7+l8": [24, 1] },
  ],
  ["a text with a gap", text("M0 0L1 0L1 1L0 1ZM0.2 0.2L0.2 0.8L0.8 0.8L0.8 0.2Z"), { "t1.0": [64, 1] }],
])("finds the regions of %s", (_name, entities, regions) => {
  const profiles = sketchProfiles({ entities });
  // Compares order as well as names, and fails on a region too many or too few before any area is
  // looked at.
  expect(profiles.map(({ key }) => key)).toEqual(Object.keys(regions));
  for (const { key, area, holes } of profiles) {
    // One digit means that areas may differ by less than 0.05, enough for curves measured by
    // approximation.
    expect([area, holes.length]).toEqual([expect.closeTo(regions[key]?.[0] ?? 0, 1), regions[key]?.[1]]);
  }
});

test("puts the sample inside the region, and joins the pieces of a loop exactly", () => {
  const [profile] = sketchProfiles({ entities: plate });
  expect(profile?.sample).toEqual([5, 2.5015]);
  const pieces = profile?.outer.pieces ?? [];
  expect(pieces.map(({ entityId }) => entityId)).toEqual(["l1", "l2", "l3", "l4"]);
  // The same object is required, not just equal numbers. The first piece is compared with the
  // last, which closes the loop.
  pieces.forEach(({ start }, i) => expect(start).toBe(pieces.at(i - 1)?.end));
});

test("leaves curves that meet only at their ends as they are drawn", () => {
  // Corners with long fractions, so that an end computed anew would probably differ in its last
  // digits and fail the exact comparison.
  const corners: Vec2[] = [0.3, 1.1, 2.9, 4.3].map((angle) => [7.7 * Math.cos(angle), 7.7 * Math.sin(angle)]);
  const entities = corners.flatMap((corner, i) => line(`l${i}`, corner, corners.at(i - 3) ?? corner));
  const drawn = corners.map((a, i) => ({ kind: "line", a, b: corners.at(i - 3) }));
  expect(sketchProfiles({ entities })[0]?.outer.pieces.map(({ curve }) => curve)).toEqual(drawn);
});

test("leaves out the stub of an edge that runs on too little to matter", () => {
  // The first line starts 5e-5 beyond the corner at x = 10, where the second begins. Three pieces
  // mean that the overhang hasn't become an edge of its own.
  const entities = [
    ...line("l1", [10 + 5e-5, 0], [0, 0]),
    ...line("l2", [10, 0], [5, 5]),
    ...line("l3", [5, 5], [0, 0]),
  ];
  expect(sketchProfiles({ entities })[0]?.outer.pieces).toHaveLength(3);
});

test("shares the edge between neighbouring plates whole, though rounding turned it a little", () => {
  // Three lines nearly coincide at y = 5: the top of the plate, the bottom of the upper rectangle
  // and a slightly tilted line across both.
  const entities = [...plate, ...rectangle(5, [2, 5 + 1e-9], [8, 9]), ...line("l9", [0, 5 - 1e-9], [10, 5 + 1e-9])];
  const edges = sketchProfiles({ entities }).map(({ key, outer }) => [key, outer.pieces.length]);
  // The lower plate has its other three sides and a top cut at x = 8 and x = 2, six pieces in all.
  // Both regions name the shared stretch "l3", so neither "l5" nor "l9" shows up, and no sliver
  // appears between them.
  expect(edges).toEqual([
    ["l1+l2+l3+l4", 6],
    ["l3+l6+l7+l8", 4],
  ]);
});

test("closes an open spline whose ends meet", () => {
  const entities: SketchEntity[] = [
    { id: "p1", kind: "point", x: 0, y: 0 },
    { id: "p2", kind: "point", x: 10, y: 0 },
    { id: "p3", kind: "point", x: 0, y: 10 },
    { id: "p4", kind: "point", x: 0, y: 5e-5 },
    { id: "s1", kind: "spline", mode: "fit", points: ["p1", "p2", "p3", "p4"] },
  ];
  // The ends lie 5e-5 apart, yet count as one place, so the spline bounds a region alone.
  expect(sketchProfiles({ entities }).map(({ key }) => key)).toEqual(["s1"]);
});
