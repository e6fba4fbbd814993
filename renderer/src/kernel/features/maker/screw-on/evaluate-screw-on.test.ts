/*
 * Checks the step that screws one threaded body onto another, mostly by measuring the result. A
 * line parallel to the axis is run through both bodies, between their crests, and the gaps on both
 * flanks of a middle tooth must come out equal. The parts start on different planes, so the step
 * has to move, turn and index them itself. Other cases look at warnings, at refused pairs, and at
 * the fitting of teeth to a row of intervals.
 */
import { expect, it } from "vitest";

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
import { partStep, threadStep } from "#test/support/kernel/maker-steps.ts";
import { circles, extrudeStep, onXY, sketchStep } from "#test/support/kernel/solid-steps.ts";

import { fitThreadTeeth } from "./thread-teeth.ts";

const [, XZ = LEVEL] = TEST_PLANES;

/** The narrowest cylinder of a nut, and on a bolt the narrowest one too: its crest. */
function crestOf(model: GrowingModel, body: string) {
  // Other faces count as Infinity instead of being left out, so that an index in this list is also
  // the index of the face.
  const radii = model.body(body).faces.map(({ id }) => (id.type === "cylinder" ? id.radius : Infinity));
  const radius = Math.min(...radii);
  return { radius, ref: model.face(body, model.body(body).faces[radii.indexOf(radius)]?.key ?? "") };
}

/**
 * The part moves and the target stays. Both crests are read before the step is added, from the
 * bodies as they stand then.
 */
const screwOn = (model: GrowingModel, part: string, target: string, fields: object) =>
  model.add(stepOf("screwOn", "on", { face: crestOf(model, part).ref, target: crestOf(model, target).ref, ...fields }));

/** Where a line between the two crests runs through each body, in heights above the plane of the one that stays. */
function teethOf(model: GrowingModel, plane: TestPlane): readonly (readonly (readonly number[])[])[] {
  // Halfway between the crests the line meets the teeth of both bodies.
  const radius = (crestOf(model, "bolt").radius + crestOf(model, "nut").radius) / 2;
  // The bolts stand around (30, −20) in their plane, and models measured here must keep to that.
  // As 0.6² + 0.8² = 1, the line lies at exactly this radius.
  const at = (height: number) => pointAbove(plane, 30 + 0.6 * radius, -20 + 0.8 * radius, height);
  return ["bolt", "nut"].map((body) =>
    crossingSegments(model.context.oc, model.body(body).shape, at(-50), at(50)).map((ends) =>
      ends.map((share) => 100 * share - 50),
    ),
  );
}

/** Along the axis, on both flanks of a tooth in the middle of the nut. */
function play(model: GrowingModel, plane: TestPlane): readonly number[] {
  // With a nut tooth from 3.2 to 3.5 between bolt teeth from 2.6 to 3.1 and from 3.6 to 4.1, both
  // gaps are 0.1. An overlap gives a negative gap, and a missing neighbour NaN, which fails the
  // comparison.
  const [bolt = [], nut = []] = teethOf(model, plane);
  const [from = 0, to = 0] = nut[nut.length >> 1] ?? [];
  const below = bolt.findLast(([start = 0]) => start < from)?.[1] ?? NaN;
  const above = bolt.find(([start = 0]) => start >= from)?.[0] ?? NaN;
  return [from - below, above - to];
}

/**
 * The nut gets a different plane from the bolt's in each case, so it never starts out aligned.
 */
const library = (size: string, plane: TestPlane, rotation: number, thread = "modelled") =>
  new GrowingModel(
    partStep("fastener", { id: "bolt", part: "screw", size, length: 8, thread }, plane),
    partStep("fastener", { id: "nut", size, thread: "modelled", rotation }, plane === SLANTED ? XZ : SLANTED),
  );

it.each([
  ["M2", LEVEL, 0, 0.1],
  ["M2.5", SLANTED, 55, 0.1],
  ["M3", XZ, 100, 0.1],
  ["M4", SLANTED, 200, 0.3],
  ["M5", XZ, 265, 0.3],
  ["M6", LEVEL, 310, 0.3],
  ["M8", SLANTED, 145, 0.3],
] as const)(
  "screws a library nut %s onto its screw with equal play on both flanks",
  (size, plane, rotation, allowances) => {
    const model = screwOn(library(size, plane, rotation), "nut", "bolt", { advance: 6 });
    // The flanks lean 30° from the plane across the axis, so a radial gap of 0.3 is 0.3 · tan 30°
    // = 0.173 along it, and 0.1 gives 0.058.
    const gap = expect.closeTo(allowances * Math.tan(Math.PI / 6), 3);
    expect(play(model, plane)).toEqual([gap, gap]);
    // From the tip, which is the free end; the first tooth stands a little behind it.
    const leading = teethOf(model, plane)[1]?.at(-1)?.[1] ?? 0;
    // The tip of the 8 mm screw is at −8, and an advance of 6 brings the nut's highest tooth to
    // about −1.5.
    expect(Math.abs(leading - (-8 + 6.5))).toBeLessThan(1.2);
  },
  60_000,
);

/** A ring of 7.5 mm on XZ, for a thread of that diameter. */
const ringSteps = (diameter: number) => [
  sketchStep("outside", circles([0, 0, diameter]), XZ.ref),
  extrudeStep("nut", "outside", { distance: 7.5 }),
  sketchStep("inside", circles([0, 0, 0.4 * diameter]), XZ.ref),
  extrudeStep("bore", "inside", { operation: "cut" }),
];

/** A rod that stands on XY, and a ring elsewhere. */
function turnedPair(diameter: number, onRod: object, inRing: object = onRod): GrowingModel {
  // The centre (30, −20) is the one that the measuring line counts on, and the bodies must be
  // called "bolt" and "nut".
  const model = new GrowingModel(
    sketchStep("disc", circles([30, -20, diameter / 2])),
    extrudeStep("bolt", "disc", { distance: 9 }),
    ...ringSteps(diameter),
  );
  // One set of fields threads both parts alike; a second set makes a pair that differs.
  return model.add(threadStep(model, "bolt", "bolt:side", onRod), threadStep(model, "nut", "bore:side", inRing));
}

it("screws a ring onto a stud with a thread at either end", () => {
  const thread = { size: "M8", length: { kind: "length", length: 12 } };
  const stud = new GrowingModel(
    sketchStep("disc", circles([30, -20, 4])),
    extrudeStep("bolt", "disc", { distance: 40 }),
    ...ringSteps(8),
  );
  stud.add(threadStep(stud, "bolt", "bolt:side", thread), threadStep(stud, "nut", "bore:side", { size: "M8" }));
  // The second thread starts from the other end and needs its own id. Between the two, 40 − 2 · 12
  // = 16 mm of the rod stay plain, which the measuring line meets as one long solid piece.
  stud.add({ ...threadStep(stud, "bolt", "bolt:side", { ...thread, flip: true }), id: "second" });
  const gap = expect.closeTo(0.3 * Math.tan(Math.PI / 6), 3);
  expect(play(screwOn(stud, "nut", "bolt", { advance: 5 }), LEVEL)).toEqual([gap, gap]);
}, 60_000);

/** A neck, and a lid that lies on its floor. */
function jarWithLid(depth: number, floor: number): GrowingModel {
  // The neck is 20 high. The lid is built with its floor at height 0 and its opening upwards, so
  // it has to be turned over to go onto the neck.
  const jar = new GrowingModel(
    sketchStep("disc", circles([30, -20, 7])),
    extrudeStep("bolt", "disc", { distance: 20 }),
    sketchStep("outside", circles([0, 0, 10])),
    extrudeStep("nut", "outside", { distance: depth + floor }),
    sketchStep("inside", circles([0, 0, 6.2]), onXY(floor)),
    extrudeStep("bore", "inside", { operation: "cut", distance: depth }),
  );
  const thread = { family: "cap", size: "GL14" };
  return jar.add(threadStep(jar, "bolt", "bolt:side", thread), threadStep(jar, "nut", "bore:side", thread));
}

it.each([1.2, 2.6])(
  "screws on a short lid with a floor of %d mm, its open end first",
  (floor) => {
    const jar = jarWithLid(8, floor);
    const [below = 0, above = 1] = play(screwOn(jar, "nut", "bolt", { advance: 5 }), LEVEL);
    expect([jar.warnings, below]).toEqual([[], expect.closeTo(above, 3)]);
    // Equal gaps alone could also be equal overlaps, so the play must be clearly positive as well.
    expect(below).toBeGreaterThan(0.05);
    // The outer face of the lid's floor began at height 0. Above 20 it lies beyond the end of the
    // neck, so the lid was turned over.
    expect(jar.face("nut", "nut:start:0").signature?.centroid?.[2]).toBeGreaterThan(20);
  },
  60_000,
);

it("warns of a lid that is driven into its jar floor first", () => {
  const turned = screwOn(jarWithLid(12, 1.2), "nut", "bolt", { advance: 5 });
  expect(turned.warnings).toEqual(['"Body 2" runs into "Body 1": turn it over, or screw it on less far']);
  // The same lid and advance pass without a warning once flipped, so the cause was the way round
  // and not the distance.
  expect(screwOn(jarWithLid(12, 1.2), "nut", "bolt", { advance: 5, flip: true }).warnings).toEqual([]);
}, 60_000);

it.each([
  [6, { leftHanded: true }, { flip: true }, 30],
  [6, { starts: 2 }, { otherEnd: true }, 30],
  [10, { family: "trapezoidal", size: "Tr10x2" }, {}, 15],
])(
  "screws a ring onto a rod of %i mm with %j, %j",
  (diameter, thread, fields, beta) => {
    const model = screwOn(turnedPair(diameter, thread), "nut", "bolt", { advance: 5, ...fields });
    // The last column is the lean of the flank: 30° for the metric threads and 15° for the
    // trapezoidal one, where the gap is about 0.080.
    const gap = expect.closeTo(0.3 * Math.tan((beta * Math.PI) / 180), 3);
    expect(play(model, LEVEL)).toEqual([gap, gap]);
    const [min, max] = model.context.boundsOf(model.body("nut").shape);
    // The rod is 9 high, so a sum below 9 puts the middle of the ring in its lower half. That may
    // happen only where the other end was asked for.
    expect(min[2] + max[2] < 9).toBe("otherEnd" in fields);
  },
  60_000,
);

it.each([0, 120, 240])(
  "screws on a short thread that was turned by %i° before",
  (angle) => {
    const thread = { family: "custom", diameter: 16, pitch: 2.2 };
    const pair = turnedPair(16, thread);
    // The ring's axis runs along Y, so this turn leaves it in place and shifts only the phase of
    // its thread: 120° is a third of the pitch, about 0.73 mm. The step must find the phase from
    // the body as it is now.
    pair.add(
      stepOf("rotateAxis", "turn", { bodyIds: ["body:nut"], axis: { kind: "world", axis: "Y" }, angle, copy: false }),
    );
    const [first = 0, second = 1] = play(screwOn(pair, "nut", "bolt", { advance: 5 }), LEVEL);
    expect(first).toBeCloseTo(second, 3);
  },
  60_000,
);

it("screws a screw into a nut, tip first, and stops it at the end of the thread", () => {
  const model = new GrowingModel(
    partStep("fastener", { id: "bolt", part: "screw", length: 8, thread: "modelled" }, SLANTED),
    partStep("fastener", { id: "nut", thread: "modelled" }),
  );
  // Here the screw moves and the nut stays. An advance of 50 is far more than the thread has, so
  // the step is shortened with a warning instead of failing.
  screwOn(model, "bolt", "nut", { advance: 50 });
  expect(model.warnings).toEqual([expect.stringMatching(/^The advance runs past the end of the thread \(4\.\d+ mm\)/)]);
  expect(play(model, LEVEL)).toEqual([expect.closeTo(0.173, 3), expect.closeTo(0.173, 3)]);
  // The screw reaches well above the nut, with its head on top, as it does when the tip goes in
  // first.
  expect(model.context.boundsOf(model.body("bolt").shape)[1][2]).toBeGreaterThan(12);
}, 60_000);

it("warns of threads that cut into each other, and of a head that is driven into the part", () => {
  const unlike = screwOn(turnedPair(16, { size: "M16" }, { size: "M14" }), "nut", "bolt", { advance: 5 });
  expect(unlike.warnings).toContain(
    "The threads run into each other: give both the same size, and a fit with some play",
  );

  const short = new GrowingModel(
    partStep("fastener", { id: "bolt", part: "screw", length: 6, thread: "modelled" }),
    ...ringSteps(6),
  );
  short.add(threadStep(short, "nut", "bore:side"));
  screwOn(short, "bolt", "nut", { advance: 3.5 });
  // The empty list shows that 3.5 mm leaves the head clear, so the warning below belongs to the
  // second step alone.
  expect(short.warnings).toEqual([]);
  // The crests are read anew, because the first step has moved the bolt.
  short.add(
    stepOf("screwOn", "further", { face: crestOf(short, "bolt").ref, target: crestOf(short, "nut").ref, advance: 5 }),
  );
  expect(short.warnings).toEqual(['"Part" runs into "Body 2": screw it on less far']);
}, 60_000);

it("finds a thread again when another size has given its face's name to a flat", () => {
  const [small, large] = [library("M3", LEVEL, 0), library("M4", LEVEL, 0)];
  // Builds a reference as an older document would hold it: shape data from the small thread's
  // crest, but a key that names a flat face in the large one. Going by the key alone would find a
  // plane.
  const lostCrest = (body: string) => {
    const { radius, ref } = crestOf(small, body);
    const isFlatNow = (key: string) =>
      large.body(body).faces.some((face) => face.key === key && face.surface === "plane");
    const face = small
      .body(body)
      .faces.find(({ key, id }) => id.type === "cylinder" && id.radius === radius && isFlatNow(key));
    // Without such a key the test would prove nothing, so it stops here.
    if (!face) throw new Error(`The crest of the ${body} keeps its names`);
    return { ...ref, key: face.key };
  };
  large.add(stepOf("screwOn", "on", { face: lostCrest("nut"), target: lostCrest("bolt"), advance: 3 }));
  const gap = expect.closeTo(0.3 * Math.tan(Math.PI / 6), 3);
  expect([play(large, LEVEL), large.warnings]).toEqual([[gap, gap], []]);
}, 60_000);

// The pairs are functions, so that the models are built inside the running test and not while the
// table is read.
it.each([
  [() => library("M6", LEVEL, 0, "cosmetic"), "No modelled thread found on the threaded body at Ø5.609"],
  [() => turnedPair(6, { size: "M6x0.75" }, {}), "The threads do not match: pitch 1 mm onto 0.75 mm"],
  [() => turnedPair(6, {}, { leftHanded: true }), "The threads do not match: a left-hand thread onto a right-hand one"],
  [() => turnedPair(6, { fit: "loose" }, { fit: "custom", allowance: 0.5 }), "The threads do not engage"],
])(
  "refuses pair %#",
  (pair, message) => {
    expect(() => screwOn(pair(), "nut", "bolt", { advance: 3 })).toThrow(message);
  },
  60_000,
);

it("measures a short row by its whole teeth, not by those that a chamfer has cut", () => {
  // The whole teeth from 1 to 1.4 and from 2 to 2.4 give the pitch 1 and the width 0.4. Their
  // middles, 1.2 and 2.2, carried down one pitch give 0.2 for the first. The cut teeth still set
  // the ends of the row, 0.2 and 3.25. The piece from 5 to 9 is too wide for a tooth and is listed
  // as a solid, so the upper end isn't free.
  expect(
    fitThreadTeeth([
      [0.2, 0.4],
      [1, 1.4],
      [2, 2.4],
      [3, 3.25],
      [5, 9],
    ]),
  ).toEqual({
    pitch: expect.closeTo(1, 9),
    first: expect.closeTo(0.2, 9),
    width: expect.closeTo(0.4, 9),
    lo: 0.2,
    hi: 3.25,
    loFree: true,
    hiFree: false,
    solids: [[5, 9]],
  });
});

it("finds the few teeth of a bottle's neck beyond its floor and its shoulder", () => {
  // The teeth are the last three pieces, 3 apart and 1.1 wide. The shoulder, which ends at 68.2,
  // closes the lower end of the row, and nothing lies beyond 77.1.
  expect(
    fitThreadTeeth([
      [0, 2],
      [61, 68.2],
      [70, 71.1],
      [73, 74.1],
      [76, 77.1],
    ]),
  ).toMatchObject({ pitch: expect.closeTo(3, 9), lo: 70, hi: 77.1, loFree: false, hiFree: true });
});
