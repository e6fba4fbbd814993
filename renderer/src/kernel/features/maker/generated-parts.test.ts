/*
 * Builds maker parts as steps of a growing model and holds the result against values worked out
 * separately: volumes from closed formulas, face roles, distances to chosen points, warnings and
 * error messages. The formulas at the top feed the PARTS table, whose rows are run on each of the
 * test planes. The later tests cover how parts meet other steps: fillets that must survive a
 * change, parts joined to or cut from a body, and pockets in a block. Expected numbers rest on the
 * default measurements of each kind, so a changed default shows up here as a wrong volume.
 */
import { describe, expect, it } from "vitest";

import { vecAdd, vecCross, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { nearestPlaces } from "#kernel/library/geometry/shape-distance.ts";
import {
  GrowingModel,
  LEVEL,
  pointAbove,
  SLANTED,
  TEST_PLANES,
  type TestPlane,
} from "#test/support/kernel/growing-model.ts";
import { partStep, type PlacedKind } from "#test/support/kernel/maker-steps.ts";
import { showModel } from "#test/support/kernel/shown-model.ts";
import { extrudeStep, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";

const { PI, sqrt, sin, acos, tan } = Math;
/**
 * A model whose first step is the part itself; the tests then find its body under "p".
 */
const made = (kind: PlacedKind, fields: object = {}, plane: TestPlane = LEVEL) =>
  new GrowingModel(partStep(kind, fields, plane));
/**
 * Cuts each face key at "#" and drops duplicates, so several faces of one role count once. Nothing
 * is sorted here: the order is that in which the model gives its keys.
 */
const roles = (model: GrowingModel, body = "p", prefix = "p:") =>
  [...new Set(model.keys(body, prefix).map((key) => key.split("#")[0]))].join(" ");

/**
 * Equal radii turn this into the volume of a cylinder.
 */
const frustum = (r1: number, r2: number, height: number) => (PI * height * (r1 * r1 + r1 * r2 + r2 * r2)) / 3;
/**
 * Area from the width across the flats: 5 gives about 21.65.
 */
const hexagon = (acrossFlats: number) => (sqrt(3) / 2) * acrossFlats ** 2;
/** What a chord at that distance from the centre cuts off a circle. */
const segment = (radius: number, distance: number) =>
  radius ** 2 * acos(distance / radius) - distance * sqrt(radius ** 2 - distance ** 2);
/** What two circles have in common. */
function lens(r1: number, r2: number, distance: number): number {
  // Distance from the first centre to the common chord. It may exceed the distance between the
  // centres: for the lobed knob, radii 13.5 and 5.18 at 9.82 give about 12.82. The second segment
  // then gets −3.01, and acos of a negative ratio yields the larger part of the circle, as it
  // should. The circles have to cross, or acos has no result.
  const chord = (distance ** 2 + r1 ** 2 - r2 ** 2) / (2 * distance);
  return segment(r1, chord) + segment(r2, distance - chord);
}

/** Sectors at the tips and the roots; an involute sweeps base² × roll³ / 6. */
function gearArea(module: number, teeth: number, shift: number, backlash: number): number {
  // A pressure angle of 20 degrees.
  const angle = PI / 9;
  const pitch = (module * teeth) / 2;
  // Module 2 with 20 teeth and no shift gives a pitch radius of 20, a tip of 22, a root of 17.5
  // and a base of about 18.79. The root then lies inside the base circle.
  const [base, tip, root] = [pitch * Math.cos(angle), pitch + module * (1 + shift), pitch - module * (1.25 - shift)];
  // The tangent of the involute's pressure angle at a radius. Inside the base circle there is no
  // involute, so the value is held at 0 and the flank counts as radial there.
  const roll = (radius: number) => sqrt(Math.max(0, (radius / base) ** 2 - 1));
  // Half the angle that a tooth takes up on the base circle: its half at the pitch circle, with
  // the backlash taken off, plus the involute function of the pressure angle. For module 2, 20
  // teeth and a backlash of 0.1 that is 0.0760 + 0.0149, about 0.0909 radians.
  const atBase = (module * (PI / 2 + 2 * shift * tan(angle)) - backlash) / (2 * pitch) + tan(angle) - angle;
  // The tooth narrows outwards by the involute function of the radius, which is roll − atan(roll).
  const half = (radius: number) => atBase - roll(radius) + Math.atan(roll(radius));
  // Per tooth: the sector under the tip, the sector of the gap at the root, and the areas swept by
  // the two flanks, which is why the sixth becomes a third.
  return (
    teeth *
    (tip ** 2 * half(tip) +
      root ** 2 * (PI / teeth - half(root)) +
      (base ** 2 * (roll(tip) ** 3 - roll(root) ** 3)) / 3)
  );
}

const plainKnob = { chamfer: 0, bore: 0 };
/**
 * The same radius that gripOutline picks for 12 flutes on a knob of Ø30, about 2.36. It holds as
 * long as the grip depth, here 1.5, is smaller.
 */
const flute = (0.6 * PI * 15) / 12;
/**
 * Likewise for 5 lobes, about 5.18, which is more than one and a half times the depth.
 */
const lobe = (0.55 * PI * 15) / 5;
/**
 * From the bottom up without the relief: a cone of height 1, the lip of radius 5.8 over 0.8, the
 * sleeve of 4.8 over 2.2 and the flange of 7.5 over 1.6. The bore of radius 2.7 runs through all
 * 5.6 of it.
 */
const grommet = PI * (4.8 ** 2 * 2.2 + 5.8 ** 2 * 0.8 + 7.5 ** 2 * 1.6) + frustum(4.8, 5.8, 1) - PI * 2.7 ** 2 * 5.6;

/**
 * The volumes follow the construction of each part. The hub of the second gear adds radius 6 over
 * 5 mm, while the bore now runs through 6 + 5 = 11. The knurled knob is a star of 24 triangles
 * with sides 15 and 13.5, less a D-shaped bore 12 deep. In the living hinge, 2.6 × 3.4 stands for
 * both shoulders, each 2.6 wide and 1.7 high on average. A role missing from the last column, or
 * one too many, fails the row.
 */
const PARTS: readonly (readonly [name: string, PlacedKind, fields: object, volume: number, roles: string])[] = [
  ["gear", "gear", {}, 6 * (gearArea(2, 20, 0, 0.1) - PI * 6.25), "bore bottom flank root tip top"],
  [
    "shifted gear with a hub",
    "gear",
    { module: 1, teeth: 45, profileShift: 0.4, hubDiameter: 12, hubLength: 5 },
    6 * gearArea(1, 45, 0.4, 0.1) + PI * (36 * 5 - 6.25 * 11),
    "bore bottom flank hub root tip top",
  ],
  ["fluted knob", "knob", plainKnob, 15 * (PI * 225 - 12 * lens(15, flute, 13.5 + flute)), "bottom grip top"],
  [
    "lobed knob",
    "knob",
    { ...plainKnob, style: "lobed", count: 5 },
    15 * (PI * 13.5 ** 2 + 5 * (PI * lobe ** 2 - lens(13.5, lobe, 15 - lobe))),
    "bottom grip top",
  ],
  [
    "knurled knob with a D-shaped bore",
    "knob",
    { chamfer: 0, style: "knurled", boreFlat: 2 },
    15 * 12 * 15 * 13.5 * sin(PI / 12) - 12 * (PI * 9 - segment(3, 2)),
    "bore bottom grip top",
  ],
  ["living hinge", "livingHinge", {}, 30 * (2 * 20 * 3 + 3 * 0.4 + 2.6 * 3.4), "bottom shoulder side strip top"],
  ["snap-fit", "snapFit", { retentionAngle: 45 }, 6 * (15 * 2 + 0.5 + 1), "back catch face lead root side tip"],
  ["grommet", "grommet", { reliefLength: 0 }, grommet, "bore bottom taper top wall"],
  [
    "grommet with a strain relief",
    "grommet",
    {},
    grommet + frustum(4.5, 3.5, 8) - PI * 2.7 ** 2 * 8,
    "bore bottom taper top wall",
  ],
  ["washer", "fastener", { part: "washer" }, PI * (36 - 3.2 ** 2) * 1.6, "bottom side top"],
  [
    "screw",
    "fastener",
    { part: "screw" },
    PI * (9 * 15.3 + 25 * 5.8) + frustum(2.3, 3, 0.7) + frustum(5, 4.8, 0.2) - hexagon(5) * 3.3,
    "bottom chamfer shank side top",
  ],
];

describe.each(TEST_PLANES)("on $name", (plane) => {
  // The rotation of 25 degrees must change neither volume nor roles. Dividing by the expected
  // volume makes the tolerance relative, so large and small parts are judged alike.
  it.each(PARTS)("makes a %s", (_, kind, fields, volume, expected) => {
    const model = made(kind, { ...fields, rotation: 25 }, plane);
    expect(model.volume("p") / volume).toBeCloseTo(1, 4);
    expect(roles(model)).toBe(expected);
  });

  // Flipping puts the part on the other side of the plane, so the same spot is looked for at
  // height −13.75.
  it.each([false, true])("stands the part at the foot of its centre, turned (flipped: %s)", (flip) => {
    const model = made("snapFit", { rotation: 90, flip }, plane);
    // The hook's land looks along the plane's v now.
    expect(model.distance("p", pointAbove(plane, 30, -20 + 4, flip ? -13.75 : 13.75))).toBeCloseTo(1, 6);
  });

  // Five knuckles share the 40 mm with four gaps of 0.35, so each is (40 − 1.4) / 5 = 7.72 long.
  // The first leaf has three of them and the pin, the second has two with a hole of radius 1.8 +
  // 0.35 = 2.15.
  it("makes a hinge of two leaves that keep the clearance", () => {
    const model = made("pinHinge", { name: " Lid hinge " }, plane);
    // A bridge fills the corner under its knuckle, and reaches on to the plate.
    const knuckle = PI * 16 + 4.35 * 2.4 - segment(4, 1.6) / 2;
    // The pin counts just where it is bare, over 40 − 3 × 7.72; inside its own knuckles it is
    // already part of their volume.
    expect(model.volume("p")).toBeCloseTo(40 * 15 * 2.4 + 3 * 7.72 * knuckle + PI * 1.8 ** 2 * (40 - 3 * 7.72), 4);
    expect(model.volume("p:1")).toBeCloseTo(40 * 15 * 2.4 + 2 * 7.72 * (knuckle - PI * 2.15 ** 2), 4);
    const [a, b] = [model.body("p"), model.body("p:1")];
    // The smallest distance between the two bodies is the clearance itself; less would mean that
    // they touch or bind somewhere.
    expect(nearestPlaces(model.context.oc, a.shape, b.shape)?.Value()).toBeCloseTo(0.35, 6);
    expect([a.name, b.name, roles(model, "p", "p:a:"), roles(model, "p:1", "p:b:")]).toEqual([
      "Lid hinge A",
      "Lid hinge B",
      "bottom knuckle pin side top",
      "bore bottom knuckle side top",
    ]);
  });

  // Expected volumes are what the pocket removes. A flipped one points out of the block and takes
  // off a layer of just 0.05. The nut trap goes right through: 2.6 for the nut and 7.4 for the
  // screw make up the 10 mm of the block.
  it.each([
    [{}, PI * 3.075 ** 2 * 3.2],
    [{ flip: true }, PI * 3.075 ** 2 * 0.05],
    [{ pocketType: "heatSetInsert", size: "M2.5", fit: "press" }, PI * 1.8 ** 2 * 5.9 + frustum(1.8, 2.1, 0.3)],
    [{ pocketType: "nutTrap", size: "M3" }, hexagon(5.65) * 2.6 + PI * 1.7 ** 2 * 7.4],
    [
      { pocketType: "screwClearance", size: "M8", fit: "glue", depth: 4, screwLength: 7 },
      PI * (7.65 ** 2 * 4 + 4.5 ** 2 * 3),
    ],
  ])("cuts the pocket %j", (fields, volume) => {
    const model = new GrowingModel(
      sketchStep("outline", rectangle([10, -40], 40, 40), plane.ref),
      extrudeStep("block", "outline"),
    );
    // The pocket refers to the end face of the block, so the block has to be built before the step
    // can be written.
    model.add(
      partStep("partPocket", { ...fields, plane: { kind: "face", face: model.face("block", "block:end") } }, plane),
    );
    // The block is 40 × 40 × 10, hence 16,000 before the cut.
    expect(16_000 - model.volume("block")).toBeCloseTo(volume, 4);
    // The flipped pocket must leave no floor face behind; the others must have one.
    expect(model.keys("block", "p:").some((key) => key.startsWith("floor"))).toBe(!("flip" in fields));
  });
});

/** In the frame of a part on the slanted plane. */
function onPart(u: number, v: number, height: number): Vec3 {
  // The third axis is normal × u, so u, v and height are measured from the part's centre at (30,
  // −20), along the plane's own directions.
  return vecAdd(pointAbove(SLANTED, 30 + u, -20, height), vecScale(vecCross(SLANTED.frame.normal, SLANTED.frame.u), v));
}

// Each point lies at a known distance from the surface it tests. The top rim of the knob before
// chamfering is √2 away from a chamfer of 2 at 45 degrees, and a point in the middle of the slit
// is half its width of 0.6 from either side.
it.each<[string, PlacedKind, object, Vec3, number]>([
  ["the chamfer of a knob", "knob", { chamfer: 2, style: "lobed" }, [15, 0, 15], Math.SQRT2],
  ["flutes that run into each other", "knob", { count: 40, depth: 2 }, [15, 0, 7], 2],
  ["lobes that run into each other", "knob", { style: "lobed", count: 40, depth: 2 }, [16, 0, 7], 1],
  ["the slit of a grommet", "grommet", { slit: true }, [4, 0, -3.5], 0.3],
  ["the flat of a nut", "fastener", {}, [0, 6, 2], 1],
  ["the chamfer of a nut", "fastener", {}, [5.75, 0, 0], 0.5],
  ["the bore of a nut without a thread", "fastener", { thread: "none" }, [0, 0, 2], 3],
  ["the bore of a nut to be tapped", "fastener", {}, [0, 0, 2], 4.9175 / 2],
])("places %s", (_, kind, fields, point, distance) => {
  const model = made(kind, fields, SLANTED);
  model.volume("p");
  expect(model.distance("p", onPart(...point))).toBeCloseTo(distance, 5);
});

// The gear's edge, for example, is the bore's rim at height 6, which the wider face moves to
// height 9.
it.each<[PlacedKind, Vec3, object, Vec3]>([
  ["gear", [32.5, -20, 6], { teeth: 33, faceWidth: 9, rotation: 40 }, [30, -20, 9]],
  ["knob", [33, -20, 0], { count: 7, bore: 8, style: "lobed" }, [30, -20, 0]],
  ["snapFit", [30, -20, 15], { length: 22, insertionAngle: 25 }, [30, -20, 22]],
  ["grommet", [37.5, -20, 1.6], { flangeThickness: 3, reliefLength: 0 }, [30, -20, 3]],
])("keeps a fillet on its edge when the %s before it changes", (kind, edge, change, centre) => {
  // The fillet step is recorded on the default part and then added to the changed one, so its edge
  // must be found again on different geometry. The round has to lie about the new centre, and
  // without a warning.
  const changed = made(kind, change).add(made(kind).filletAt("p", edge, 0.4));
  expect(changed.offCentre("p", "round:", centre)).toBeLessThan(0.25);
  expect(changed.warnings).toEqual([]);
});

it("gives a new standard part the colour of steel, and combines a part with a body", () => {
  const model = made("fastener", { part: "washer" });
  expect(model.body("p")).toMatchObject({ color: "#8E959D", name: "Part" });
  // The knob stands 200 mm away, so there is nothing in common to keep.
  expect(() => model.add(partStep("knob", { id: "k", operation: "intersect", center: [200, 0, 0] }))).toThrow(
    'Intersect: the knob does not overlap "Part"',
  );
  // Flipped, the second washer lies against the first from the other side of the plane, and the
  // volume doubles exactly.
  model.add(partStep("fastener", { id: "w", part: "washer", operation: "join", flip: true }));
  expect(model.volume("p")).toBeCloseTo(2 * PI * (36 - 3.2 ** 2) * 1.6, 4);
});

it("says when a part that is to be cut away stands beside the body", () => {
  const model = new GrowingModel(sketchStep("outline", rectangle([10, -40], 40, 40)), extrudeStep("block", "outline"));
  const plane = { kind: "face", face: model.face("block", "block:end") };
  model.add(partStep("knob", { id: "in", operation: "cut", plane, flip: true }));
  // A function, since the warnings have to be read afresh after each added step.
  const misses = () => model.warnings.filter((text) => text.includes("removes nothing"));
  expect(misses()).toEqual([]);
  // Without the flip the knob stands on top of the block and cuts only air.
  model.add(partStep("knob", { id: "out", operation: "cut", plane }));
  expect(misses()).toEqual([expect.stringMatching(/^Cut: the knob removes nothing from "/u)]);
  model.add(partStep("partPocket", { id: "pocket", plane, center: [100, 0, 0] }));
  expect(model.warnings).toContainEqual(expect.stringMatching(/^The pocket removes nothing from "/u));
});

// The block is just 8 mm high here, so a pocket that is too deep opens at the far side. An empty
// list means that the part is still held.
it.each([
  [{ pocketType: "screwClearance", size: "M8" }, ["screw head"]],
  [{ pocketType: "nutTrap", size: "M10" }, ["nut"]],
  [{ depth: 8 }, ["magnet"]],
  [{ pocketType: "screwClearance", size: "M6" }, []],
  [{ pocketType: "heatSetInsert", size: "M6" }, []],
])("says when the pocket %j is too deep to hold its part: %s", (fields, held) => {
  const model = new GrowingModel(
    sketchStep("outline", rectangle([10, -40], 40, 40)),
    extrudeStep("block", "outline", { distance: 8 }),
  );
  model.add(partStep("partPocket", { ...fields, plane: { kind: "face", face: model.face("block", "block:end") } }));
  // A warning that does not match the pattern becomes undefined in the list and fails the
  // comparison as well.
  expect(model.warnings.map((text) => /nothing holds the ([^;]+);/u.exec(text)?.[1])).toEqual(held);
});

it.each<[PlacedKind, object, string]>([
  ["gear", { teeth: 12, profileShift: 1.5 }, "The teeth come to a point: reduce the profile shift or the backlash"],
  ["gear", { teeth: 20.5 }, "The number of teeth must be a whole number between 6 and 400"],
  ["gear", { bore: 36 }, "The bore (Ø36) leaves no rim under the teeth (root Ø35)"],
  ["gear", { hubLength: 5, hubDiameter: 5.8 }, "The hub must be at least 0.8 mm wider than the bore"],
  ["knob", { depth: 6 }, "The grip depth must be above 0 and below 6 mm"],
  ["knob", { boreFlat: 3 }, "The D-flat must lie inside the bore (0 < flat < bore radius)"],
  ["knob", { bore: 24, boreDepth: 14, chamfer: 5 }, "The top chamfer is too large"],
  ["pinHinge", { knuckles: 4 }, "The number of knuckles must be odd, from 3 to 15"],
  ["pinHinge", { knuckleDiameter: 3, pinDiameter: 1.6 }, "The knuckle wall around the pin is 0.35 mm"],
  ["livingHinge", { hingeThickness: 3 }, "The hinge must be at least 0.1 mm and thinner than the plates"],
  ["snapFit", { length: 3, thickness: 1.5, insertionAngle: 30 }, "The hook takes more than 70 % of the arm"],
  ["grommet", { cableDiameter: 4.6, holeDiameter: 6.2 }, "The wall between cable and panel hole is under 0.6 mm"],
  ["fastener", { part: "screw", size: "M4", length: 3.9 }, "The screw length must be between 4 and 300 mm"],
  ["fastener", { size: "M7" }, 'No ISO 4032 nut "M7"'],
])("refuses a %s with %j", (kind, fields, message) => {
  expect(() => made(kind, fields)).toThrow(message);
});

// The modelled thread gets two minutes. The shortest edge of the body stands for slivers: one
// below a thousandth of a millimetre fails.
it("leaves no sliver where the groove of an M5 screw meets the rim of its tip", { timeout: 120_000 }, async () => {
  const model = await showModel(partStep("fastener", { part: "screw", size: "M5", length: 5, thread: "modelled" }));
  expect(Math.min(...model.body("p").edges.map(({ length }) => length))).toBeGreaterThan(1e-3);
});
