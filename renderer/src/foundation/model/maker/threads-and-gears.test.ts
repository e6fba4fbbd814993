/*
 * Pins threads and gears to worked numbers, in millimetres and degrees. The thread tests go from a
 * designation to its row of basic dimensions, from there to the diameters that a fit leaves, and
 * on to the printing notes. The gear tests share one 20-tooth gear and a 40-tooth mate and change
 * single values by spreading them, so each case differs from a good pair in what it tests.
 */
import { expect, it } from "vitest";

import { gearGeometry, rootGapAngle } from "./gear-geometry.ts";
import { gearPairDiagnostics } from "./gear-pair.ts";
import type { ThreadFitId } from "./print-fits.ts";
import { threadAllowance, threadDiameters, threadNotes } from "./thread-profile.ts";
import { metricThreadOf, resolveThreadSize, type ThreadFamily } from "./thread-sizes.ts";

// " M8 * 1" becomes "M8x1" before the lookup, while "GL 45" is found by its label. For M8, d2 is 8
// − 0.649519 · 1.25 = 7.1881.
it.each<[ThreadFamily, string, object]>([
  ["metric", "M8", { pitch: 1.25, d2: 7.1881, d3: 6.4664, D1: 6.6468 }],
  ["metric", " M8 * 1", { size: "M8x1", label: "M8 × 1", fine: true }],
  ["pipe", "G1/4", { pitch: 1.3368, d2: 12.301, d3: 11.445, D1: 11.445 }],
  ["trapezoidal", "Tr10x2", { d2: 9, d3: 7.5, D1: 8, D: 10.5 }],
  ["cap", "GL 45", { size: "GL45", d2: 43.65 }],
])("finds the %s thread %j", (family, size, row) => {
  expect(resolveThreadSize({ family, size })).toMatchObject(row);
});

// A coarse thread has "M8" as both size and label, so "M8x1.25" matches no row.
it("finds no size in another family, nor a coarse one by its pitch", () => {
  expect(resolveThreadSize({ family: "pipe", size: "M8" })).toBeNull();
  expect(resolveThreadSize({ family: "metric", size: "M8 × 1.25" })).toBeNull();
});

it("shrinks an external thread by its fit, and widens an internal one", () => {
  const m8 = metricThreadOf("M8");
  // An allowance of 0.15 is radial and moves each diameter by 0.3: the crest goes from 8 to 7.7.
  // The depth stays (8 − 6.4664) / 2 = 0.7668, since both of its ends move together.
  expect(threadDiameters(m8, false, 0.15)).toMatchObject({
    crest: 7.7,
    root: 6.1664,
    pitchDiameter: 6.8881,
    depth: 0.7668,
  });
  expect(threadDiameters(m8, true, 0.15)).toMatchObject({
    crest: 6.9468,
    root: 8.3,
    pitchDiameter: 7.4881,
    depth: 0.6766,
  });
  // The deviation is 15 + 11 · 1.25 = 28.75 µm on the diameter, which makes 0.0144 mm on the
  // radius.
  expect([false, true].map((internal) => threadAllowance("iso", m8.pitch, internal))).toEqual([0.0144, 0]);
});

const TOO_FINE = /finer than FDM prints/u;
const SLIDES = /fit on both parts, their threads slide over each other/u;
const HARDLY_HOLDS = /fit on both parts, their threads hold by only 0.041 mm/u;

// M6 with the loose fit has crests of 5.5 and 5.4175, an overlap of 0.041 and so below the limit
// of 0.05. M4 has a pitch of exactly 0.7, which no longer counts as too fine.
it.each<[string, ThreadFitId, ...notes: RegExp[]]>([
  ["M3", "resin", TOO_FINE],
  ["M3", "normal", TOO_FINE, SLIDES],
  ["M4", "normal"],
  ["M5", "loose", SLIDES],
  ["M6x0.75", "loose", SLIDES],
  ["M6", "loose", HARDLY_HOLDS],
  ["M10x1", "loose", HARDLY_HOLDS],
  ["M8", "loose"],
])("notes of %s with the fit %s what speaks against printing it", (name, fit, ...notes) => {
  expect(threadNotes(metricThreadOf(name), { fit, modelled: true })).toEqual(
    notes.map((note) => expect.stringMatching(note)),
  );
  expect(threadNotes(metricThreadOf(name), { fit, modelled: false })).toEqual([]);
});

const gear = { module: 1.5, teeth: 20, pressureAngle: 20, profileShift: 0, backlash: 0.1 };
const mate = { ...gear, teeth: 40 };

it("knows the circles and the gaps of a gear", () => {
  expect(gearGeometry(gear)).toMatchObject({
    baseRadius: expect.closeTo(14.0954, 4),
    tipRadius: 16.5,
    rootRadius: 13.125,
    toothThickness: expect.closeTo(2.2562, 4),
    minTeethNoUndercut: expect.closeTo(17.097, 3),
  });
  expect(rootGapAngle({ ...gear, module: 2 })).toBeCloseTo(0.1323, 4);
});

// The pitch radii of 15 and 30 add up to 45. The extra 0.2 of distance adds 2 · 0.2 · tan 20° =
// 0.1456 to the 0.1 of backlash on each gear.
it("tells how a pair meshes where it was placed", () => {
  expect(gearPairDiagnostics(gear, mate, 45.2)).toMatchObject({
    workingCenterDistance: 45,
    workingPressureAngle: 20,
    contactRatio: 1.6352,
    actualBacklash: 0.3456,
    notes: [],
  });
});

it("doesn't call gears too close that nobody has placed and that can't mesh", () => {
  expect(gearPairDiagnostics(gear, { ...mate, module: 2 }).notes).toHaveLength(1);
});

const TOO_CLOSE = "Placed too close: the teeth interfere";
const shifted = (profileShift: number) => ({ ...gear, profileShift });

// The undercut limit is 2 / sin² of the pressure angle, rounded up: 17.097 gives 18 teeth, and 30°
// gives 8.
it.each([
  [gear, mate, 44.6, TOO_CLOSE],
  [gear, mate, 46, "Placed far from the working centre distance"],
  [shifted(1), shifted(1), undefined, TOO_CLOSE],
  [shifted(-0.5), shifted(-0.5), undefined, TOO_CLOSE],
  [{ ...gear, teeth: 12 }, mate, undefined, "Gear 1 is undercut (fewer than 18 teeth)"],
  [{ ...gear, teeth: 7, pressureAngle: 30 }, mate, undefined, "Gear 1 is undercut (fewer than 8 teeth)"],
  [gear, { ...mate, module: 2 }, undefined, "Different module or pressure angle: these gears do not mesh"],
])("notes what is wrong with pair %#", (first, second, placed, note) => {
  const { notes, workingPressureAngle } = gearPairDiagnostics(first, second, placed);
  expect(notes).toContain(note);
  // Fails for NaN as well, which matters for the shifts of −0.5: their involute equation has no
  // real angle.
  expect(workingPressureAngle).toBeGreaterThanOrEqual(0);
});
