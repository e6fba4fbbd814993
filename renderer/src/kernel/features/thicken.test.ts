/*
 * Thickens faces of a pipe, a tapered disc and a sketched profile, and compares volumes, areas and
 * face positions with values worked out by hand. The helpers build the source model and add one
 * thicken step `t` to it. Cases that depend on direction run on several planes, and the rest cover
 * joining, cutting, keys that outlast a change, and refusals.
 */
import { describe, expect, it } from "vitest";

import {
  GrowingModel,
  LEVEL,
  pointAbove,
  stepOf,
  TEST_PLANES,
  type TestPlane,
} from "#test/support/kernel/growing-model.ts";
import { circles, extrudeStep, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";

const { PI } = Math;

/** Radii of 5 and 8, and 10 high. */
const pipe = ({ ref }: TestPlane, outer = 8) =>
  new GrowingModel(
    sketchStep("outside", circles([30, -20, outer]), ref),
    extrudeStep("b", "outside"),
    sketchStep("inside", circles([30, -20, 5]), ref),
    extrudeStep("bore", "inside", { operation: "cut" }),
  );
const thickenStep = (source: object, fields: object) =>
  stepOf("thicken", "t", { source, thickness: 2, direction: "outside", operation: "new", ...fields });
/**
 * The keys name faces of body `b`, and their order sets the face number in error messages.
 */
const thickened = (model: GrowingModel, keys: readonly string[], fields: object = {}) =>
  model.add(thickenStep({ kind: "faces", faces: keys.map((key) => model.face("b", key)) }, fields));

describe.each(TEST_PLANES)("on $name", (plane) => {
  // The last two columns are the radii where the solid begins and ends along the face's normal.
  // The bore's normal points into the hole, so its outside runs from 5 down to 3.
  it.each([
    ["b:side", "outside", 8, 10],
    ["b:side", "inside", 6, 8],
    ["b:side", "both", 7, 9],
    ["bore:side", "outside", 5, 3],
    ["bore:side", "both", 6, 4],
  ])("thickens the cylinder %s to %s", (key, direction, inner, outer) => {
    const model = thickened(pipe(plane), [key], { direction });
    // The end radius is the smaller one for the bore, hence the absolute value: 25 less 9 gives
    // 160 PI.
    expect(model.volume("t")).toBeCloseTo(10 * PI * Math.abs(outer ** 2 - inner ** 2), 3);
    expect(model.face("t", "t:outer:0").signature.area).toBeCloseTo(20 * PI * outer, 3);
  });

  // The underside faces down, so outside puts the outer face at -2, while inside leaves it at 0,
  // on the source itself.
  it.each([
    ["outside", -2],
    ["inside", 0],
    ["both", -1],
  ])("thickens the underside to %s", (direction, height) => {
    const model = thickened(pipe(plane), ["b:start"], { direction });
    // The ring between radii 5 and 8 has an area of 39 PI.
    expect(model.volume("t")).toBeCloseTo(2 * PI * 39, 4);
    expect(model.offCentre("t", "t:outer:0", pointAbove(plane, 30, -20, height))).toBeCloseTo(0, 6);
  });

  it("thickens a profile along the normal of its sketch, as a new body where there is none to join", () => {
    const model = new GrowingModel(
      sketchStep("outline", rectangle([10, 10], 20, 10), plane.ref),
      thickenStep({ kind: "profile", profile: { kind: "sketch", featureId: "outline" } }, { operation: "join" }),
    );
    expect([model.body("t").name, model.volume("t")]).toEqual(["Thicken", expect.closeTo(400, 5)]);
    expect(model.offCentre("t", "t:outer:0", pointAbove(plane, 20, 15, 2))).toBeCloseTo(0, 6);
  });
});

// Joining grows the side from 8 to 10, and 100 - 25 is 75; cutting inwards takes it to 6, and 36 -
// 25 is 11.
it.each([
  [{ operation: "join" }, 75],
  [{ operation: "cut", direction: "inside" }, 11],
])("changes the body with %j", (fields, ring) => {
  expect(thickened(pipe(LEVEL), ["b:side"], fields).volume("b")).toBeCloseTo(10 * PI * ring, 3);
});

it.each([
  ["outside", 1],
  ["inside", -1],
  ["both", 0],
])("thickens the cone of a taper to %s", (direction, offset) => {
  const model = new GrowingModel(sketchStep("disc", circles([30, -20, 17])), extrudeStep("b", "disc", { taper: 30 }));
  const [cos, tan] = [Math.sqrt(3) / 2, 1 / Math.sqrt(3)];
  // Mean radius times slant length: the cone is 17 - 5 tan 30 wide at half height, and the middle
  // of the slab lies one unit along the normal, or cos 30 across, from it.
  expect(thickened(model, ["b:side"], { direction }).volume("t")).toBeCloseTo(
    2 * PI * (17 - 5 * tan + offset * cos) * 2 * (10 / cos),
    3,
  );
});

// The ring outside the wall and the one on top touch along the circle of radius 8 at height 10 and
// nowhere else.
it("refuses solids that would hang together by an edge", () => {
  expect(() => thickened(pipe(LEVEL), ["b:side", "b:end"])).toThrow(
    "the solids of these faces meet only along an edge",
  );
});

it("joins the solids of several faces", () => {
  const model = thickened(pipe(LEVEL), ["b:side", "b:end"], { direction: "inside" });
  // The top ring fills the upper 2 across its full width, which leaves 8 of height for the wall
  // from 6 to 8; the overlap counts once.
  expect(model.volume("t")).toBeCloseTo(PI * (2 * 39 + 8 * 28), 3);
});

it("keeps a fillet on its edge when the source grows", () => {
  // The fillet is picked on the small model and then added to the larger one, so its reference has
  // to find the edge at radius 12.
  const fillet = thickened(pipe(LEVEL), ["b:end"]).filletAt("t", [22, -20, 12], 0.5);
  const changed = thickened(pipe(LEVEL, 12), ["b:end"], { thickness: 4 }).add(fillet);
  expect(changed.face("t", "round:").signature.area).toBeCloseTo((PI / 4) * 2 * PI * (11.5 + 1 / PI), 2);
  expect(changed.warnings).toEqual([]);
});

it("refuses a thickness without end", () => {
  expect(() => thickened(pipe(LEVEL), ["b:side"], { thickness: 1e300 })).toThrow("Thickness is too large");
});

it("refuses to close a hole", () => {
  // The flat end has no radius to run out of; the bore, second in the list, would need 5 - 6.
  expect(() => thickened(pipe(LEVEL), ["b:end", "bore:side"], { thickness: 6 })).toThrow(
    "Thicken failed on face 2: a 6 mm offset turns the surface inside out (radius too small?)",
  );
});
