/*
 * Checks what hole steps cut from a plate, mainly by comparing its volume with one worked out by
 * hand. Small builders make the plate, then a hole step with defaults that each case overrides.
 * The model is built up step by step, and a hole needs a reference to a face that is there
 * already, so the plate comes first. Further cases cover holes over earlier holes, holes beside or
 * partly off the face, later fillets that must follow, and the messages for refused input.
 */
import { describe, expect, it } from "vitest";

import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { HoleFeature } from "#foundation/model/feature-kinds/modeling/hole.ts";
import {
  GrowingModel,
  LEVEL,
  pointAbove,
  stepOf,
  TEST_PLANES,
  type TestPlane,
} from "#test/support/kernel/growing-model.ts";
import { circles, extrudeStep, polygon, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";

/**
 * The plate covers 100 to 140 by 50 to 80 in the sketch and is 10 thick; the placements below are
 * in the same coordinates.
 */
const plate = ({ ref }: TestPlane) =>
  new GrowingModel(sketchStep("outline", rectangle([100, 50], 40, 30), ref), extrudeStep("plate", "outline"));
const PLATE = 40 * 30 * 10;
const at = (...places: readonly (readonly [number, number])[]) =>
  places.map(([u, v]) => ({ kind: "point", u, v }) as const);
/**
 * The given fields come last, so they replace the defaults: a plain through hole of 4 at (110,
 * 60).
 */
const holeStep = (model: GrowingModel, fields: Partial<HoleFeature>) =>
  stepOf("hole", "h", {
    face: model.face("plate", "plate:end"),
    placements: at([110, 60]),
    holeType: "simple",
    diameter: 4,
    extent: { kind: "through" },
    ...fields,
  });
const drilled = (fields: Partial<HoleFeature>, plane = LEVEL) => {
  const model = plate(plane);
  return model.add(holeStep(model, fields));
};
const blind = (depth: number) => ({ extent: { kind: "blind", depth } }) as const;
const counterbore = { holeType: "counterbore", counterboreDiameter: 8, counterboreDepth: 3 } as const;
/**
 * No angle is given, and the expected volumes go with 90°: from radius 4 to radius 2 the cone is 2
 * deep.
 */
const countersink = { holeType: "countersink", countersinkDiameter: 8 } as const;

describe.each(TEST_PLANES)("on $name", (plane) => {
  // The third value is the volume of one hole divided by pi, so a cylinder counts as radius
  // squared times depth. The cone of the countersink gives 2 * (16 + 8 + 4) / 3 = 2 * 28 / 3, and
  // its depth is part of the blind depth: 6 - 2 leaves 4 for the wall.
  it.each([
    ["through", {}, 4 * 10, ["wall"]],
    ["blind", blind(6), 4 * 6, ["floor", "wall"]],
    ["counterbored", counterbore, 16 * 3 + 4 * 7, ["cbfloor", "cbore", "wall"]],
    ["countersunk", { ...countersink, ...blind(6) }, (2 * 28) / 3 + 4 * 4, ["csink", "floor", "wall"]],
    ["steep", { ...countersink, countersinkAngle: 60 }, 2 * Math.sqrt(3) * (28 / 3 - 4) + 4 * 10, ["csink", "wall"]],
    ["counterbored deeper than the body", { ...counterbore, counterboreDepth: 500 }, 16 * 10, ["cbore"]],
  ])("drills two holes, %s", (_, fields, volumeOverPi, roles) => {
    const model = drilled({ ...fields, placements: at([110, 60], [128, 71]) }, plane);
    expect(model.volume("plate")).toBeCloseTo(PLATE - 2 * Math.PI * volumeOverPi, 4);
    expect(model.keys("plate", "h:")).toEqual(roles.flatMap((role) => [`${role}:0`, `${role}:1`]));
    // The point is on the axis of the second hole, just below the face. The nearest wall is 2 away
    // only if the hole is in the right place on this plane.
    expect(model.distance("plate", pointAbove(plane, 128, 71, 9.9))).toBeGreaterThan(1.99);
  });
});

it.each([
  ["widens", { diameter: 8, ...blind(4) }, 12 * 4],
  ["counterbores", counterbore, 12 * 3],
  ["countersinks", countersink, (2 * 28) / 3 - 4 * 2],
  ["countersinks with some play", { ...countersink, diameter: 4.4 }, (1.8 * (16 + 4.84 + 8.8)) / 3 - 7.2 + 0.84 * 8.2],
])("%s a hole that is there", (_, fields, volumeOverPi) => {
  const model = drilled({});
  const before = model.volume("plate");
  model.add({ ...holeStep(model, fields), id: "again" });
  expect(before - model.volume("plate")).toBeCloseTo(volumeOverPi * Math.PI, 4);
  expect(model.warnings).toEqual([]);
});

it("drills on through the bottom of a wider hole, but not where nothing is left", () => {
  const model = drilled({ diameter: 8, ...blind(4) });
  model.add({ ...holeStep(model, {}), id: "again" });
  expect(model.volume("plate")).toBeCloseTo(PLATE - Math.PI * (16 * 4 + 4 * 6), 4);
  // A hole of 3 on the same axis lies wholly within the through hole of 4.
  expect(() => model.add({ ...holeStep(model, { diameter: 3 }), id: "third" })).toThrow("nothing left to drill");
});

it("drills nothing under a post that stands on the face", () => {
  const post = extrudeStep("post", "foot", { distance: 40, operation: "join", targetBodyId: "body:plate" });
  const model = plate(LEVEL).add(sketchStep("foot", rectangle([115, 60], 8, 8)), post);
  // The middle of the post, which covers 115 to 123 by 60 to 68: with a radius of 2, the mouth
  // doesn't touch the open face.
  expect(() => model.add(holeStep(model, { placements: at([119, 64]) }))).toThrow("outside the face");
});

it("joins holes that overlap, and keeps their numbers", () => {
  const model = drilled({ placements: at([110, 60], [112, 60], [130, 60]) });
  // The area shared by two circles of radius 2 whose centres are 2 apart; it must be taken off
  // once.
  const lens = 4 * ((2 * Math.PI) / 3 - Math.sqrt(3) / 2);
  expect(model.volume("plate")).toBeCloseTo(PLATE - 10 * (3 * 4 * Math.PI - lens), 4);
  // A wall that is cut in pieces has names with a # suffix, so only the part before it is
  // compared.
  expect(new Set(model.keys("plate", "h:").map((key) => key.split("#")[0]))).toEqual(
    new Set(["wall:0", "wall:1", "wall:2"]),
  );
});

it.each([4, 30])("goes through a wall of %d mm and not into the one behind it", (wall) => {
  // The outline is a U: the first wall, a gap of 10, then a second wall 4 thick.
  const [inside, far] = [wall + 10, wall + 14];
  const outline = polygon([0, 0], [far, 0], [far, 20], [inside, 20], [inside, 4], [wall, 4], [wall, 20], [0, 20]);
  const model = new GrowingModel(sketchStep("outline", outline), extrudeStep("plate", "outline"));
  const solid = model.volume("plate");
  // The depth of 9 is more than the thin wall and less than the thick one, yet both must be
  // drilled right through and no further.
  const extent = { kind: "blind", depth: 9, throughWall: true } as const;
  model.add(holeStep(model, { face: model.face("plate", "plate:side:0:line7"), placements: at([12, 5]), extent }));
  expect(model.volume("plate")).toBeCloseTo(solid - 4 * Math.PI * wall, 4);
});

it.each([
  ["simple", { diameter: 8 }, 16 * 10],
  ["counterbored", counterbore, 16 * 3 + 4 * 7],
  ["countersunk", countersink, (2 * 28) / 3 + 4 * 8],
])("leaves the wall alone that a %s hole reaches under", (_, fields, volumeOverPi) => {
  const wall = extrudeStep("wall", "foot", { distance: 40, operation: "join", targetBodyId: "body:plate" });
  const model = plate(LEVEL).add(sketchStep("foot", rectangle([100, 50], 8, 30)), wall);
  const solid = model.volume("plate");
  // Half a millimetre of the mouth lies under the wall.
  model.add(holeStep(model, { placements: at([111.5, 65]), ...fields }));
  // The whole hole is missing from the 10 of the plate. Anything cut from the wall above it would
  // make the volume smaller still.
  expect(model.volume("plate")).toBeCloseTo(solid - volumeOverPi * Math.PI, 4);
  expect(model.warnings).toEqual([]);
});

/**
 * The first circle stays put and the second moves with x. Their sketch is 15 above the face, and
 * the holes take their own diameter, not that of the circles.
 */
const drill = (x: number, diameter: number) => {
  const model = plate(LEVEL).add(
    sketchStep("marks", circles([120, 55, 1], [x, 70, 1]), { kind: "plane", plane: "XY", offset: 25 }),
  );
  const placements = ["circle0", "circle1"].map(
    (entityId) => ({ kind: "sketchPoint", featureId: "marks", entityId }) as const,
  );
  return model.add(holeStep(model, { placements, diameter }));
};

it("drills at the centre of a circle sketched above the face, and a fillet follows the hole", () => {
  // The picked point lies on the rim, at 110 + 2. The same fillet step is then added to a model
  // whose hole is elsewhere and wider.
  const fillet = drill(110, 4).filletAt("plate", [112, 70, 10], 1);
  const changed = drill(130, 6).add(fillet);
  expect(changed.offCentre("plate", "round:", [130, 70, 9.6])).toBeLessThan(0.1);
  expect(changed.warnings).toEqual([]);
});

it("keeps the rounded rim of a hole that gets a counterbore, and back", () => {
  // Each rim was picked on one form of the hole, at 110 + 2 or 110 + 4, and is applied to the
  // other too; the volume must not depend on where it was picked.
  const rounded = (fields: Partial<HoleFeature>, rim: FeatureRecord) => drilled(fields).add(rim).volume("plate");
  const onSimple = drilled({}).filletAt("plate", [112, 60, 10], 1);
  const onBored = drilled(counterbore).filletAt("plate", [114, 60, 10], 1);
  expect(rounded(counterbore, onSimple)).toBeCloseTo(rounded(counterbore, onBored), 6);
  expect(rounded({}, onBored)).toBeCloseTo(rounded({}, onSimple), 6);
});

it("warns of a hole that cuts the body in two", () => {
  // The hole reaches from 49 to 81 across a plate that runs from 50 to 80, so the two ends come
  // apart.
  const model = drilled({ placements: at([120, 65]), diameter: 32 });
  expect(model.warnings).toEqual([expect.stringContaining("Hole: it cuts a loose piece off")]);
});

it("warns of holes beside the face, and cuts them all the same", () => {
  const model = drilled({ placements: at([110, 60], [99, 60], [0, 0]) });
  expect(model.warnings).toEqual(["Hole 2, 3 lie outside the face"]);
  // The second hole is centred 1 outside the plate but reaches in to 101, which is 0.5 from this
  // point. The third touches nothing.
  expect(model.distance("plate", [100.5, 60, 5])).toBeCloseTo(0.5, 6);
});

it("keeps holes where a notch in the outline leaves the name of their face to the other half", () => {
  const notched = polygon([0, 0], [12, 0], [12, 4], [16, 4], [16, 0], [40, 0], [40, 20], [0, 20]);
  const model = new GrowingModel(sketchStep("outline", notched), extrudeStep("plate", "outline"));
  const solid = model.volume("plate");
  // The notch parts this side into 0 to 12, which has the name, and 16 to 40, where both holes
  // are.
  const face = model.face("plate", "plate:side:0:line0");
  model.add(holeStep(model, { face, placements: at([20, 5], [30, 5]) }));
  expect(model.volume("plate")).toBeCloseTo(solid - 2 * 4 * Math.PI * 20, 4);
  expect(model.warnings).toEqual(["Hole 1, 2 lie outside the face"]);
});

// Several cases sit right on a limit: 201 holes, a counterbore as wide as the hole, and a
// counterbore or countersink exactly as deep as the hole. Equal sizes are refused as well.
it.each<[Partial<HoleFeature>, string]>([
  [{ placements: at([110, 60], [120, 60], [110, 60]) }, "Holes 1 and 3 are at the same position"],
  [
    { placements: at(...Array.from({ length: 201 }, (_, u) => [u, 60] as const)) },
    "At most 200 holes per Hole feature",
  ],
  [{ placements: at([0, 0]) }, "The hole lies outside the face"],
  [
    { placements: [{ kind: "sketchPoint", featureId: "outline", entityId: "line0" }] },
    'Missing reference: point "line0" of "Sketch outline"',
  ],
  [{ diameter: 0.05 }, "Hole diameter must be at least 0.1 mm"],
  [{ diameter: 500 }, "Cut: nothing of"],
  [{ ...counterbore, counterboreDiameter: 4 }, "Counterbore diameter (4 mm) must be larger than the hole (4 mm)"],
  [{ ...counterbore, ...blind(3) }, "Counterbore depth (3 mm) must be less than the hole depth (3 mm)"],
  [{ ...countersink, ...blind(2) }, "The countersink (2 mm deep) must end above the hole bottom (2 mm)"],
  [{ ...countersink, countersinkAngle: 29 }, "Countersink angle must be between 30° and 150°"],
])("refuses case %#", (fields, message) => {
  expect(() => drilled(fields)).toThrow(message);
});
