/*
 * Checks what strokes are taken for, from ideal outlines given as points. Most outlines first go
 * through handDrawn with several seeds, while tests of exact limits use them without tremor.
 * Forced kinds and wiggles have their own tables, and the wiggle tests replay a stroke sample by
 * sample with times.
 */
import { describe, expect, it } from "vitest";

import { DEGREE } from "#foundation/basics/math/angles.ts";
import { rotate2 } from "#foundation/basics/math/direction.ts";
import { dist2, scale2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { polylineLength } from "#foundation/geometry/curves/polyline.ts";
import { alongArc, handDrawn } from "#test/support/sketch/hand-drawn.ts";

import { recognizeStrokeAs } from "./force-shape.ts";
import { recognizeStroke } from "./recognize.ts";
import { resampleStroke } from "./stroke-geometry.ts";
import { StrokeWiggleSwitch } from "./wiggle-switch.ts";

/** "0,0 10,5" */
const way = (text: string): Vec2[] => text.split(" ").map((pair) => [parseFloat(pair), Number(pair.split(",")[1])]);
const turned = (points: readonly Vec2[], degrees: number) => points.map((point) => rotate2(point, degrees * DEGREE));
/**
 * Works as a matcher inside an expected object, so a row can give one field a tolerance and fix
 * the others exactly.
 */
const about = (value: number, within: number) => expect.toSatisfy((found) => Math.abs(found - value) <= within);
const near = (point: Vec2, within = 10) => expect.toSatisfy((found) => dist2(found, point) <= within);
/**
 * The fifth point repeats the first to close the outline, so the row that compares corners takes
 * only the first four.
 */
const BOX = way("0,0 220,0 220,130 0,130 0,0");

describe("a stroke of an unsteady hand", () => {
  // A row names only the fields that matter, since toMatchObject ignores other properties. An
  // array must still match in length, so a list of near points also fixes how many vertices are
  // found.
  it.each<[string, readonly Vec2[], object]>([
    ["slanted line", way("10,10 200,120"), { kind: "line", axis: null, a: near([10, 10]), b: near([200, 120]) }],
    ["nearly level line", turned(way("0,0 240,0"), 5), { kind: "line", axis: "horizontal" }],
    ["nearly upright line, downwards", turned(way("0,0 240,0"), -94), { kind: "line", axis: "vertical" }],
    [
      "L",
      way("0,0 0,150 120,150"),
      { kind: "polyline", closed: false, points: way("0,0 0,150 120,150").map((p) => near(p)) },
    ],
    ["Z", way("0,0 150,0 0,120 150,120"), { kind: "polyline", points: expect.objectContaining({ length: 4 }) }],
    [
      "triangle",
      way("0,0 200,0 90,160 0,0"),
      { kind: "polyline", closed: true, points: expect.objectContaining({ length: 3 }) },
    ],
    ["skew quadrilateral", way("0,0 220,0 300,130 80,130 0,0"), { kind: "polyline", closed: true }],
    ["box a little askew", turned(BOX, 5), { kind: "rectangle", axisAligned: true, angle: 0 }],
    [
      "box begun on a side",
      way("100,0 220,0 220,130 0,130 0,0 95,0"),
      { kind: "rectangle", corners: BOX.slice(0, 4).map((p) => near(p)) },
    ],
    ["tilted box", turned(BOX, 25), { kind: "rectangle", axisAligned: false, angle: about(25, 2) }],
    ["quarter arc", alongArc([0, 0], 140, 10, 90), { kind: "arc", radius: about(140, 25), sweep: about(90, 18) }],
    [
      "long arc, clockwise",
      alongArc([50, 20], 80, 90, -200),
      { kind: "arc", center: near([50, 20]), sweep: about(-200, 10) },
    ],
    [
      "circle left open",
      alongArc([50, 20], 90, 40, 345),
      { kind: "circle", center: near([50, 20], 3), radius: about(90, 3) },
    ],
    ["small circle that overlaps", alongArc([0, 0], 30, 0, -375), { kind: "circle", radius: about(30, 3) }],
    ["scribble", way("0,0 70,6 2,12 72,18 4,24 70,30"), { kind: "scribble" }],
    [
      "wave",
      [...alongArc([0, 0], 50, 180, 180), ...alongArc([100, 0], 50, 180, -180), ...alongArc([200, 0], 50, 180, 180)],
      { kind: "none" },
    ],
    ["dot", way("0,0 5,2"), { kind: "none", reason: "Too short to be a shape." }],
  ])("%s", (_, points, shape) => {
    for (let seed = 1; seed <= 12; seed++) {
      // Each stroke is recognized twice, the second time shrunk together with its unit: a box 220
      // wide becomes 4.4 wide at 0.02 per pixel. Only the kind has to agree there.
      const stroke = handDrawn(points, seed);
      const found = recognizeStroke(stroke);
      expect(found, `seed ${seed}`).toMatchObject(shape);
      // Zoomed in, the same stroke is a few millimetres long.
      expect(
        recognizeStroke(
          stroke.map((point) => scale2(point, 0.02)),
          0.02,
        ).kind,
      ).toBe(found.kind);
    }
  });

  it.each<[string, readonly Vec2[], object]>([
    ["box", BOX, { kind: "rectangle" }],
    ["L", way("0,0 0,150 120,150"), { kind: "polyline", points: expect.objectContaining({ length: 3 }) }],
  ])("%s that was drawn quickly, with a sample every 8 pixels", (_, points, shape) => {
    for (let seed = 1; seed <= 12; seed++) {
      const stroke = handDrawn(points, seed);
      // The count follows from the length: an outline of 270 gets 34 samples, as 270 / 8 = 33.75
      // is rounded. So few samples leave little to find a corner by.
      const samples = resampleStroke(stroke, Math.round(polylineLength(stroke) / 8));
      expect(recognizeStroke(samples), `seed ${seed}`).toMatchObject(shape);
    }
  });

  it("follows an axis up to 8 degrees from it", () => {
    // The two angles lie on either side of the limit. They are used without tremor, which could
    // tip a line over it.
    const shapes = [8, 9].map((degrees) => recognizeStroke(resampleStroke(turned(way("0,0 200,0"), degrees), 50)));
    expect(shapes).toMatchObject([{ axis: "horizontal" }, { axis: null }]);
  });
});

// The straight row has a slight bend: its middle lies about 0.9 from a chord of about 224, well
// below the 2 percent, or 4.5, that an arc needs. The bow's end is compared with a tiny tolerance
// because the cosine of 90 degrees isn't exactly 0 in floating point.
it.each<[string, readonly Vec2[], "line" | "arc", object]>([
  ["a bow is its chord", alongArc([0, 0], 100, 0, 90), "line", { kind: "line", a: [100, 0], b: near([0, 100], 1e-9) }],
  [
    "a corner is rounded",
    way("100,0 0,-100 -100,0"),
    "arc",
    { sweep: about(-180, 1e-6), through: near([0, -100], 1e-6) },
  ],
  ["a straight stroke stays a line", way("0,0 100,51 200,100"), "arc", { kind: "line" }],
  ["a loop has no chord", alongArc([0, 0], 50, 0, 355), "line", { reason: "Too short to be a line." }],
])("forced to a kind, %s", (_, stroke, kind, shape) => {
  expect(recognizeStrokeAs(stroke, kind)).toMatchObject(shape);
});

function drawn(points: readonly Vec2[], msPerSample = 8) {
  // Equal distances at equal intervals make a steady speed. With 150 samples, 8 ms each makes a
  // stroke of about 1.2 seconds, and 200 ms each one of about 30.
  const samples = resampleStroke(points, 150).map((place, k) => ({ place, time: k * msPerSample }));
  const wiggles = new StrokeWiggleSwitch();
  // The switch sees every beginning of the stroke, from one sample to all, as it would while the
  // pointer is still moving. Mode and cleaned stroke are read only after the last update.
  for (let count = 1; count <= samples.length; count++) wiggles.update(samples.slice(0, count));
  return { mode: wiggles.mode, cleaned: wiggles.clean(samples) };
}

describe("a wiggle", () => {
  // A level line that pauses near x = 100, goes to y = 12 and back twice, and then runs on from x
  // = 103.
  const ONCE = "0,0 100,0 100,12 101,0 102,12 103,0 200,0";

  // Null means that no wiggle has switched anything. In the third row the arc ends at (80, 0), and
  // the wiggle runs across it there, between x = 80 and 92.
  it.each<[string, readonly Vec2[], number, string | null]>([
    ["makes a line an arc", way(ONCE), 8, "arc"],
    ["makes it a line again", way(`${ONCE} 200,12 201,0 202,12 203,0 260,0`), 8, "line"],
    ["makes an arc a line", [...alongArc([0, 0], 80, -120, 120), ...way("92,0 80,1 92,2 80,3")], 8, "line"],
    ["does nothing at the start", way("0,0 0,12 1,0 2,12 3,0 200,0"), 8, null],
    ["does nothing when it is slow", way(ONCE), 200, null],
  ])("%s", (_, points, msPerSample, mode) => {
    expect(drawn(points, msPerSample).mode).toBe(mode);
  });

  it("is not made of a small scribble, which still erases", () => {
    // This zigzag does set the mode to arc, but enough of it must be left after cleaning to be
    // recognized as a scribble.
    const { mode, cleaned } = drawn(way("0,0 27,3 1,6 28,9 2,12 29,15 3,18"));
    expect([mode, recognizeStroke(cleaned).kind]).toEqual(["arc", "scribble"]);
  });

  it("is no part of the stroke", () => {
    // The line itself lies at y = 0 and the wiggle reaches 12, so a greatest y below 3 shows that
    // its peaks are gone.
    expect(Math.max(...drawn(way(ONCE)).cleaned.map(([, y]) => y))).toBeLessThan(3);
  });
});
