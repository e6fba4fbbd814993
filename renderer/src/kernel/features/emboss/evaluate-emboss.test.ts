/*
 * Builds small models step by step and measures the body that an emboss leaves: its volume, the
 * keys of its faces, its distance to chosen points, its warnings and the errors thrown. A round
 * post, straight or tapered, is the usual target. `wrapped` puts the sketch on a plane beside it
 * and `emboss` adds the step, while `onPost` finds points on the result by angle and height.
 * Expected volumes come from closed formulas for curved layers, so a wrap that stretched the
 * shapes would show as a wrong volume.
 */
import { describe, expect, it } from "vitest";

import { vecAdd, vecCross, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { PlaneRef } from "#foundation/model/references/plane-refs.ts";
import {
  GrowingModel,
  LEVEL,
  pointAbove,
  stepOf,
  TEST_PLANES,
  type TestPlane,
} from "#test/support/kernel/growing-model.ts";
import { circles, extrudeStep, rectangle, sketchStep, together } from "#test/support/kernel/solid-steps.ts";
import type { WrittenSketch } from "#test/support/sketch/written-sketch.ts";

const { PI } = Math;

/** Radius 10 and 30 high, or narrowing by the taper. */
const post = ({ ref }: TestPlane, taper = 0) =>
  new GrowingModel(sketchStep("disc", circles([30, -20, 10]), ref), extrudeStep("b", "disc", { distance: 30, taper }));

/** The sketch stands before the post, on its seam: x to the right as one looks at it, y up its axis. */
function wrapped(plane: TestPlane, written: WrittenSketch, fields: object, taper = 0): GrowingModel {
  const model = post(plane, taper);
  const { u, normal } = plane.frame;
  // The plane stands 25 mm from the post's axis at x = 30, so 15 mm clear of its wall. Its origin
  // is level with the axis, which makes sketch x = 0 land at angle 0 of `onPost`.
  const beside = model.addPlane("beside", {
    origin: pointAbove(plane, 55, -20, 0),
    u: vecCross(normal, u),
    v: normal,
    normal: u,
  });
  return emboss(model.add(sketchStep("s", written, beside)), "b:side", fields);
}

/**
 * The fields are spread last, so a test can replace the depth of 1 mm and also the whole profile,
 * as the test with the hole does.
 */
const emboss = (model: GrowingModel, key: string, fields: object) =>
  model.add(
    stepOf("emboss", "e", {
      face: model.face("b", key),
      profile: { kind: "sketch", featureId: "s" },
      depth: 1,
      ...fields,
    }),
  );

/**
 * Angle 0 looks along the plane's u, towards the sketch beside the post, and angles grow the way
 * sketch x does.
 */
const onPost = (plane: TestPlane, radius: number, angle: number, height: number) =>
  vecAdd(
    pointAbove(plane, 30 + radius * Math.cos(angle), -20, height),
    vecScale(vecCross(plane.frame.normal, plane.frame.u), radius * Math.sin(angle)),
  );

const POST = PI * 100 * 30;
/**
 * Spans x from -4 to 12 and y from 10 to 16, an area of 96 mm². It is off centre on purpose of the
 * tests below: a mirrored or wrongly turned wrap would move it.
 */
const label = rectangle([-4, 10], 16, 6);
const regionKeys = (model: GrowingModel) => (model.state.sketchRegions.get("s") ?? []).map(({ key }) => key);

describe.each(TEST_PLANES)("on $name", (plane) => {
  it.each([1.5, -2])("wraps shapes round a cylinder at their true size, %d mm high", (depth) => {
    const model = wrapped(plane, together(label, circles([-12, 20, 3])), { depth });
    // Shapes keep their size at radius 10 and grow with the radius above it, so a layer holds area
    // × depth × (1 + depth / 20). At 1.5 mm the factor is 1.075, and at -2 mm it is 0.9.
    expect(model.volume("b") - POST).toBeCloseTo((96 + 9 * PI) * depth * (1 + depth / 20), 2);
    const role = depth > 0 ? "top" : "floor";
    // Keys are compared up to the "#", as several walls of one profile may share a name. No base
    // is expected among them: the overlap buries it in the post or leaves it outside.
    expect(new Set(model.keys("b", "e:").map((key) => key.split("#")[0]))).toEqual(
      new Set(["side:0", "side:1", `${role}:0`, `${role}:1`]),
    );
  });

  it("turns and shifts what it wraps", () => {
    const model = wrapped(plane, label, { rotation: 90, shift: 5 });
    // On radius 10 the label runs from -0.4 to 1.2 rad about the quarter turn, and the shift lifts
    // it to heights 15 to 21. The first two points lie just within opposite corners, at distance
    // 0. The third is 0.05 rad past a radial wall, hence the sine, and the fourth is 0.5 mm below
    // the lower edge.
    const distances = [
      [-0.39, 15.1],
      [1.19, 20.9],
      [1.25, 18],
      [0, 14.5],
    ].map(([angle = 0, height = 0]) => model.distance("b", onPost(plane, 10.9, PI / 2 + angle, height)));
    expect(distances).toEqual([0, 0, expect.closeTo(10.9 * Math.sin(0.05), 4), expect.closeTo(0.5, 4)]);
  });

  it.each([1, -1])("wraps round a cone at true size, %d mm high", (depth) => {
    const half = (10 * PI) / 180;
    const model = wrapped(plane, circles([0, 12, 4]), { depth }, 10);
    const top = 10 - 30 * Math.tan(half);
    const plain = (PI * 30 * (100 + 10 * top + top * top)) / 3;
    // A layer grows with its height over the radius of curvature, whose inverse is averaged over the disc.
    const slant = (10 - 12 * Math.tan(half)) / Math.sin(half);
    // The mean of 1 / distance from the apex over a disc of radius 4 is close to (1 + 4² / 8 /
    // slant²) / slant, which is where the 2 comes from. Here the slant is about 45.4 mm and the
    // radius of curvature about 8 mm.
    const bend = (1 + 2 / slant ** 2) / (slant * Math.tan(half));
    expect(model.volume("b") - plain).toBeCloseTo(16 * PI * depth * (1 + (depth * bend) / 2), 2);
    expect(model.keys("b", "e:").some((key) => key.startsWith(depth > 0 ? "top:0" : "floor:0"))).toBe(true);
  });

  it.each([2, -3])("projects a sketch onto the top and turns it there, %d mm high", (depth) => {
    // The sketch lies at the foot of the post, 30 mm below the face, so the step has to carry it
    // up. The rectangle is centred on the axis at (30, -20).
    const model = post(plane).add(sketchStep("s", rectangle([24, -21], 12, 2), plane.ref));
    emboss(model, "b:end", { depth, rotation: 90 });
    expect(model.volume("b")).toBeCloseTo(POST + 24 * depth, 4);
    expect(
      model.offCentre("b", depth > 0 ? "e:top:0" : "e:floor:0", pointAbove(plane, 30, -20, 30 + depth)),
    ).toBeCloseTo(0, 2);
    // After the quarter turn the shape covers y from -26 to -14, so this point lies in it;
    // unturned it would end at y = -19. Within the raised shape the distance is 0, and within the
    // pocket, 2 mm wide, the nearest wall is 1 mm away.
    expect(model.distance("b", pointAbove(plane, 30, -15, 30 + depth / 2))).toBeCloseTo(depth > 0 ? 0 : 1, 2);
  });
});

it.each<[string, PlaneRef, (along: number) => Vec3]>([
  ["front", { kind: "plane", plane: "XZ", offset: 0 }, (along) => [along, -10.5, 15]],
  ["side", { kind: "plane", plane: "YZ", offset: 0 }, (along) => [10.5, along, 15]],
])("wraps a sketch on the %s plane through the axis to where it reads from left to right", (_name, ref, at) => {
  const rod = new GrowingModel(sketchStep("disc", circles([0, 0, 10])), extrudeStep("b", "disc", { distance: 30 }));
  const model = emboss(rod.add(sketchStep("s", rectangle([0, 10], 5, 10), ref)), "b:side", {});
  // The label covers x from 0 to 5, so material is expected at +2 and none at -2. A mirrored wrap
  // would swap the two, and one on the far side would give false twice.
  expect([2, -2].map((along) => model.distance("b", at(along)) < 0.01)).toEqual([true, false]);
});

it("keeps the hole of a wrapped region open", () => {
  const written = together(label, circles([4, 13, 2]));
  // The sketch has two regions, the ring and the disc in its hole. Choosing the one bounded by
  // `line0` leaves the disc out; with both embossed the hole would be filled.
  const outer = regionKeys(new GrowingModel(sketchStep("s", written))).find((key) => key.includes("line0"));
  const model = wrapped(LEVEL, written, { profile: { kind: "sketch", featureId: "s", regions: [outer] } });
  expect(model.volume("b") - POST).toBeCloseTo((96 - 4 * PI) * 1.05, 2);
});

it("tells of shapes that engrave nothing, as they lie beside the body", () => {
  // One on the post's end, one half on it, and two beside it.
  const discs = circles([30, -20, 2], [40, -20, 2], [45, -20, 2], [50, -20, 2]);
  const model = emboss(post(LEVEL).add(sketchStep("s", discs)), "b:end", { depth: -1 });
  expect(model.warnings).toEqual([expect.stringContaining("2 of 4 shapes lie beside the body")]);
});

it("tells of raised shapes that hang in the air", () => {
  const row = circles([30, -20, 2], [40, -20, 2], [45, -20, 2], [50, -20, 2]);
  const flat = emboss(post(LEVEL).add(sketchStep("s", row)), "b:end", {});
  expect(flat.warnings).toEqual([expect.stringContaining("2 loose pieces are left beside")]);
  // A straight row leaves the cone towards its ends.
  const scale = wrapped(LEVEL, circles([0, 3, 1], [20, 3, 1]), {}, 15);
  // Unrolled, the second disc lies hypot(20, 35.5), about 40.8 mm, from the apex, while the cone's
  // foot is at 10 / sin 15°, about 38.6 mm. So it ends up below the foot and hangs free.
  expect(scale.warnings).toEqual([expect.stringContaining("1 loose piece is left beside")]);
});

it("keeps a fillet on the rim of a wrapped shape when its sketch changes", () => {
  // The fillet is picked at the middle of the upper rim: x = 6 is 0.6 rad, and radius 11 is the
  // raised top. In the changed shape that rim moves to 0.7 rad, height 21 and radius 12, so the
  // edge has to be found by name and not by place.
  const fillet = wrapped(LEVEL, rectangle([2, 10], 8, 6), {}).filletAt("b", onPost(LEVEL, 11, 0.6, 16), 0.3);
  const changed = wrapped(LEVEL, rectangle([3, 12], 8, 9), { depth: 2 }).add(fillet);
  expect(changed.offCentre("b", "round:", onPost(LEVEL, 11.6, 0.7, 20.9))).toBeLessThan(0.2);
  expect(changed.warnings).toEqual([]);
});

// Cases are functions because the error is thrown while the model is being built. The 62 mm
// profile is shorter than the circumference but above the 98 % that is allowed, 61.6 mm. The one
// from x = 25 to 35 is narrow, yet reaches past 49.5 % of the way round, 31.1 mm.
it.each<[() => unknown, string]>([
  [() => wrapped(LEVEL, label, { depth: 0.04 }), "Emboss depth must be at least 0.05 mm (negative engraves)"],
  [() => wrapped(LEVEL, label, { depth: -10 }), "Engraving 10 mm deep would cut through the cylinder (radius 10 mm)"],
  [
    () => wrapped(LEVEL, rectangle([-31, 5], 62, 5), {}),
    "The profile (62 mm wide) does not fit around the cylinder (circumference 62.832 mm)",
  ],
  [() => wrapped(LEVEL, rectangle([25, 5], 10, 5), {}), "The profile wraps more than halfway around the cylinder"],
  [
    () => wrapped(LEVEL, circles([0, 80, 2]), {}, 10),
    "Wrapping onto a cone needs the profile beside the cone, not past its apex",
  ],
  [
    () => emboss(post(LEVEL).add(sketchStep("s", label)), "b:side", {}),
    "Wrapping needs a sketch plane parallel to the cylinder axis",
  ],
  [() => emboss(wrapped(LEVEL, label, {}), "b:end", {}), "Emboss on a planar face needs a sketch parallel to the face"],
])("refuses case %#", (build, message) => {
  expect(build).toThrow(message);
});
