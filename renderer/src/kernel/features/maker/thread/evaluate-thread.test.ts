/*
 * Grows small solids step by step, threads them and compares the result with numbers worked out by
 * hand. The body under test has the id "b", and its axis stands at u 30, v -20, so the helpers can
 * be combined freely. Results are judged by volume, by the names of the new faces, by warnings and
 * by the material met along lines parallel to the axis. Adding a step changes the model in place,
 * so anything needed from before a thread has to be read before the thread is added.
 */
import { describe, expect, it } from "vitest";

import { vecAdd, vecCross, vecScale } from "#foundation/basics/math/vec3.ts";
import { crossingSegments } from "#kernel/library/geometry/line-face-crossings.ts";
import {
  GrowingModel,
  LEVEL,
  pointAbove,
  SLANTED,
  stepOf,
  TEST_PLANES,
  type TestPlane,
} from "#test/support/kernel/growing-model.ts";
import { threadStep } from "#test/support/kernel/maker-steps.ts";
import { circles, extrudeStep, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";

const rod = (radius: number, length: number, { ref }: TestPlane = LEVEL) =>
  new GrowingModel(sketchStep("disc", circles([30, -20, radius]), ref), extrudeStep("b", "disc", { distance: length }));

/** A block of 20 × 20 × 6 with a hole in the middle of its top. */
function drilled(diameter: number, plane: TestPlane, fields: object = {}): GrowingModel {
  // The square starts at the corner (20, -30), which puts its middle at (30, -20), on the same
  // axis as the rods.
  const model = new GrowingModel(
    sketchStep("square", rectangle([20, -30], 20, 20), plane.ref),
    extrudeStep("b", "square", { distance: 6 }),
  );
  const placements = [{ kind: "point", u: 30, v: -20 }];
  return model.add(
    stepOf("hole", "h", {
      face: model.face("b", "b:end"),
      placements,
      holeType: "simple",
      diameter,
      extent: { kind: "through" },
      ...fields,
    }),
  );
}

/**
 * Picks the face by what the body has: the wall of the hole if step "h" left faces on it,
 * otherwise the side of the rod.
 */
const threaded = (model: GrowingModel, fields: object = {}) =>
  model.add(threadStep(model, "b", model.keys("b", "h:").length > 0 ? "h:wall" : "b:side", fields));

/** The area inside a thread's surface: at each radius between minor and major, the share that the flanks leave. */
function meanArea(minor: number, major: number, pitchDiameter: number, pitch: number, beta: number): number {
  // Both flanks recede by tan(beta) per mm of radius, so the share of material falls by this much
  // per mm. It is one half at the pitch diameter. For the M6 rod that gives about 0.83 at the root
  // (2.237) and 0.125 at the crest (2.85).
  const slope = (2 * Math.tan((beta * Math.PI) / 180)) / pitch;
  // The integral of 2πr times that share, from the axis to r; the difference of two values is the
  // area of a ring.
  const upTo = (r: number) => Math.PI * r * r * (0.5 + (slope * pitchDiameter) / 2 - (2 * slope * r) / 3);
  // Inside the minor diameter the section is a full disc, to which the ring of the flanks is
  // added.
  return (Math.PI * minor ** 2) / 4 + upTo(major / 2) - upTo(minor / 2);
}

/**
 * Each diameter is 0.3 below those of the "basic" case further down, which is a radial gap of
 * 0.15.
 */
const M6_OUTSIDE = meanArea(4.4731, 5.7, 5.0505, 1, 30);
/**
 * For a hole this is the area of the air, so the tests subtract it from the 20 × 20 section of the
 * block.
 */
const M6_INSIDE = meanArea(5.2175, 6.3, 5.6505, 1, 30);
/**
 * Drops the number after "#", so that a role split over several faces counts once.
 */
const roles = (model: GrowingModel) =>
  [...new Set(model.keys("b", "b-thread:").map((key) => key.split("#")[0]))].join(" ");

describe.each(TEST_PLANES)("on $name", (plane) => {
  it("turns a rod down and threads it", () => {
    // A cross-section of a thread has the same area at any height, so the volume is length times
    // area. A chamfer would take more away and spoil that, hence it is off.
    const model = threaded(rod(3, 5, plane), { chamfer: false });
    expect(model.volume("b")).toBeCloseTo(5 * M6_OUTSIDE, 2);
    expect(roles(model)).toBe("crest thread");
  });

  it("bores a hole out and taps it", () => {
    expect(threaded(drilled(5, plane), { chamfer: false }).volume("b")).toBeCloseTo(6 * (400 - M6_INSIDE), 2);
  });
});

// The rod of 2.5 falls short of the crest at 2.85 and has to be thickened, yet must end with the
// same area as one that is turned down. With the "basic" fit the crest lies exactly on the rod's
// surface, where the two would coincide. Neither the number of starts nor the hand changes the
// area.
it.each([
  ["thickens a thin rod", 2.5, {}, M6_OUTSIDE],
  ["threads a rod that has the crest's own diameter", 3, { fit: "basic" }, meanArea(4.7731, 6, 5.3505, 1, 30)],
  ["cuts four starts", 3, { starts: 4, leftHanded: true }, M6_OUTSIDE],
  [
    "keeps the flanks of a trapezoid at 15 degrees",
    5,
    { family: "trapezoidal", size: "Tr10 × 2" },
    meanArea(7.2, 9.7, 8.7, 2, 15),
  ],
])("%s", (_, radius, fields, area) => {
  expect(threaded(rod(radius, 5), { chamfer: false, ...fields }).volume("b")).toBeCloseTo(5 * area, 2);
});

it("fills a hole that is too wide, and says so", () => {
  // Ø9 is about 4.1 mm away from the minor diameter of M6, beyond the 2 mm that pass without a
  // warning.
  const model = threaded(drilled(9, LEVEL), { chamfer: false });
  expect(model.volume("b")).toBeCloseTo(6 * (400 - M6_INSIDE), 2);
  expect(model.warnings).toEqual(["The hole (Ø9) is far from M6 × 1: it is filled/bored to fit"]);
});

// The root lies at radius 2.237: a bore of 2.3 is broken into, one of 2.1 leaves 0.14 mm. The
// blind bore ends at height 5, below the thread, which takes the upper 6 mm of the rod.
it.each([
  ["through the wall of a tube", 2.3, 12, ["The thread is deeper than the wall (0.7 mm) and cuts through it"]],
  ["into a thicker wall", 2.1, 12, []],
  ["above a blind bore", 2.3, 5, []],
])("says when it cuts %s", (_, bore, depth, warnings) => {
  const tube = rod(3, 12).add(
    sketchStep("core", circles([30, -20, bore])),
    extrudeStep("bore", "core", { distance: depth, operation: "cut" }),
  );
  expect(threaded(tube, { length: { kind: "length", length: 6 } }).warnings).toEqual(warnings);
});

// Here even the crest misses the wall. Outside, it lies at 2.85 while the material begins at 5;
// inside, it lies at 2.61 while the tube ends at 2.4.
it.each([
  ["outside", 6, 5, "b:side", "M6 × 1 doesn't fit this face (Ø12): nothing would be left of its wall (1 mm)"],
  ["inside", 2.4, 1.5, "bore:side", "M6 × 1 doesn't fit this face (Ø3): nothing would be left of its wall (0.9 mm)"],
])("tells of a tube whose wall would be gone on the %s", (_, radius, bore, face, message) => {
  const tube = rod(radius, 12).add(
    sketchStep("core", circles([30, -20, bore])),
    extrudeStep("bore", "core", { distance: 12, operation: "cut" }),
  );
  expect(() => tube.add(threadStep(tube, "b", face))).toThrow(message);
});

/** The material on a line along the axis, in heights above the plane; the angle is counter-clockwise seen from above. */
function materialAt(
  model: GrowingModel,
  plane: TestPlane,
  radius: number,
  angle: number,
): readonly (readonly number[])[] {
  const side = vecScale(vecCross(plane.frame.normal, plane.frame.u), radius * Math.sin(angle));
  const at = (height: number) => vecAdd(pointAbove(plane, 30 + radius * Math.cos(angle), -20, height), side);
  // The ends come as shares of a line from height -10 to 30, so a share of 0.25 is height 0.
  return crossingSegments(model.context.oc, model.body("b").shape, at(-10), at(30)).map((ends) =>
    ends.map((share) => 40 * share - 10),
  );
}

it.each([
  [{}, 1],
  [{ leftHanded: true }, -1],
  [{ starts: 3 }, 3],
])("winds %j with the lead %i", (fields, lead) => {
  const [, plane = LEVEL] = TEST_PLANES;
  const model = threaded(rod(3, 6, plane), fields);
  // Radius 2.6 lies between root and crest, so the line crosses grooves; this takes the lower end
  // of the third piece of material at two angles a twelfth of a turn apart.
  const [before = 0, after = 0] = [0.3, 0.3 + Math.PI / 6].map((angle) => materialAt(model, plane, 2.6, angle)[2]?.[0]);
  // The edge climbs by lead / 12 between the two angles. The sine ignores whole pitches of 1 mm,
  // since the third piece may belong to another turn at the second angle.
  expect(Math.sin(2 * Math.PI * (after - before))).toBeCloseTo(Math.sin((2 * Math.PI * lead) / 12), 4);
});

it("chamfers the free end, and stops at the given length with a round step", () => {
  const model = threaded(rod(3.2, 10, SLANTED), { length: { kind: "length", length: 4 } });
  expect(roles(model)).toBe("chamfer crest end thread");
  // The chamfer cuts the end face down to 0.01 inside the root radius, which one decimal lets
  // pass.
  expect(Math.sqrt(model.face("b", "b:end").signature.area / Math.PI)).toBeCloseTo(4.4731 / 2, 1);
  // Radius 3 is outside the crest but inside the rod of 3.2, so material is left just below the
  // threaded 4 mm.
  expect(materialAt(model, SLANTED, 3, 1)).toEqual([[expect.closeTo(0, 6), expect.closeTo(6, 6)]]);
  const radii = model.context.topologyOf(model.body("b").shape).edgeGeoms.map(({ radius }) => radius?.toFixed(2));
  expect(radii).toContain("2.85");
});

it("leaves the floor of a blind hole whole, and runs out through a countersink", () => {
  const model = threaded(
    drilled(5, LEVEL, { extent: { kind: "blind", depth: 5 }, holeType: "countersink", countersinkDiameter: 7 }),
  );
  model.volume("b");
  // The floor is 1 mm thick and the groove keeps a twentieth of a pitch, 0.05 mm, away from it.
  // Radius 3 lies within the depth of the groove.
  const lines = [0.5, 2, 3.5, 5].map((angle) => materialAt(model, LEVEL, 3, angle));
  for (const line of lines) expect(line[0]?.[1]).toBeGreaterThan(1.05);
  // Somewhere the groove has taken the rim of the countersink away.
  expect(Math.min(...lines.map((line) => line.at(-1)?.[1] ?? 0))).toBeLessThan(5.49);
});

describe.each(TEST_PLANES)("behind a relief groove, on $name", (plane) => {
  const turned = (id: string, radius: number, from: number, distance: number, operation: "new" | "join" | "cut") => [
    sketchStep(`${id}-circle`, circles([30, -20, radius]), plane.ref),
    extrudeStep(id, `${id}-circle`, { startOffset: from, distance, operation }),
  ];

  // The neck is 1.5 mm high, less than the pitch of M12 (1.75), so a groove running out by a whole
  // pitch would reach the face behind it.
  it.each([
    ["the shoulder of a bolt", [turned("neck", 4.4, 5, 1.5, "join"), turned("shank", 6, 6.5, 8, "join")], 5.7],
    [
      "a shank as wide as the thread",
      [turned("rest", 6, 5, 4, "join"), turned("neck", 4.4, 9, 1.5, "join"), turned("shank", 6, 10.5, 8, "join")],
      5.7,
    ],
    [
      "the floor of a tapped hole",
      [turned("top", 9, 5, 9.5, "join"), turned("neck", 6.4, 5, 1.5, "cut"), turned("shank", 5.1, 6.5, 8, "cut")],
      4.9,
    ],
  ] as const)("leaves %s whole", (_, steps, radius) => {
    const model = new GrowingModel(...turned("b", 9, 0, 5, "new"), ...steps.flat());
    // Measured before the thread is added, as the model changes in place.
    const shoulder = materialAt(model, plane, radius, 0.5)[0]?.[1] ?? 0;
    model.add(threadStep(model, "b", "shank:side", { size: "M12" }));
    expect(roles(model)).toContain("thread");
    model.volume("b");
    for (const angle of [0.5, 2, 3.5, 5]) {
      expect(materialAt(model, plane, radius, angle)[0]?.[1]).toBeCloseTo(shoulder, 4);
    }
  });
});

it("doesn't cut into the rounded foot of a boss", () => {
  const model = rod(8, 3).add(
    sketchStep("peg", circles([30, -20, 3])),
    extrudeStep("boss", "peg", { distance: 9, operation: "join" }),
  );
  // The fillet takes heights 3 to 4, so the cylinder left for the thread begins at 4.
  model.add(model.filletAt("b", [33, -20, 3], 1));
  model.add(threadStep(model, "b", "boss:side"));
  for (const angle of [0.5, 2, 3.5, 5]) expect(materialAt(model, LEVEL, 2.6, angle)[0]?.[1]).toBeGreaterThan(4.05);
});

describe.each(TEST_PLANES)("on a stud, on $name", (plane) => {
  const onPlate = (fields: object) => {
    const plate = new GrowingModel(
      sketchStep("square", rectangle([20, -30], 20, 20), plane.ref),
      extrudeStep("b", "square", { distance: 5 }),
      sketchStep("peg", circles([30, -20, 3]), plane.ref),
      extrudeStep("stud", "peg", { startOffset: 5, distance: 9, operation: "join" }),
    );
    return plate.add(threadStep(plate, "b", "stud:side", fields));
  };

  it("leaves the plate one face", () => {
    const model = onPlate({ keepsFlatFaces: true });
    expect(model.keys("b", "b:end")).toEqual([":0"]);
    // Turning the stud down from 3 to 2.85 bares a ring at its foot, which has to become part of
    // the plate's top.
    expect(model.face("b", "b:end").signature.area).toBeCloseTo(400 - Math.PI * 2.85 ** 2, 3);
  });

  it("keeps the rings that steps of earlier versions refer to", () => {
    expect(onPlate({}).keys("b", "b:end")).toEqual([":0#1", ":0#2"]);
  });
});

it("keeps a fillet on the body when the thread before it changes", () => {
  const fillet = threaded(rod(3.2, 10), { length: { kind: "length", length: 3 } }).filletAt("b", [33.2, -20, 0], 0.5);
  const changed = threaded(rod(3.2, 10), { length: { kind: "length", length: 5 }, starts: 2 }).add(fillet);
  expect(changed.offCentre("b", "round:", [30, -20, 0.2])).toBeLessThan(0.1);
  expect(changed.warnings).toEqual([]);
});

it("only checks a cosmetic thread", () => {
  const model = rod(3, 12);
  const { shape } = model.body("b");
  threaded(model, { modelled: false, length: { kind: "length", length: 20 } });
  // The same object, not just an equal shape: nothing was rebuilt.
  expect(model.body("b").shape).toBe(shape);
  expect(model.warnings).toEqual(["The thread (20 mm) is longer than the face (12 mm): it ends with the face"]);
  expect(() => model.add(threadStep(model, "b", "b:end", { modelled: false }))).toThrow(
    "A thread needs a cylindrical face",
  );
});

it.each([
  [{ size: "M7" }, 'Unknown thread size "M7"'],
  [{ starts: 5 }, "A thread has 1 to 4 starts"],
  [{ fit: "custom", allowance: 2 }, "The radial allowance must be between 0 and 1 mm"],
  [{ length: { kind: "length", length: 0.5 } }, "The thread must be at least one pitch (1 mm) long"],
  [{ family: "custom", diameter: 6 }, "A custom thread needs a diameter and a pitch above 0"],
  [{ family: "custom", diameter: 6, pitch: 5 }, "The pitch (5 mm) leaves no core in a thread of Ø6"],
  [{ family: "custom", diameter: 6, pitch: 0.01 }, "A modelled thread has at most"],
])("refuses %j", (fields, message) => {
  expect(() => threaded(rod(3, 10), fields)).toThrow(message);
});
