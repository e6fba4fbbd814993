/*
 * Runs the hole tool on evaluated models and checks the step, the prompt or the volume that is
 * drilled away. The models and two started tools are shared by the tests. A click, a choice or a
 * typed value returns the resulting tool, and the tests branch from the shared ones without
 * resetting them. Where nothing may change, toBe asks for the very same tool, while toEqual
 * compares only the steps.
 */
import { describe, expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { DraftPick } from "#store/tools/draft-pick.ts";
import { SLANTED, stepOf } from "#test/support/kernel/growing-model.ts";
import { polyline, spline } from "#test/support/kernel/profile-steps.ts";
import { faceOf, rayThrough, refusal, startTool, type RunningTool } from "#test/support/kernel/running-tool.ts";
import { blockStep, primitiveStep, showModel } from "#test/support/kernel/shown-model.ts";
import { circles, sketchStep, together } from "#test/support/kernel/solid-steps.ts";
import { near } from "#test/support/values/near.ts";
import { emptyClickFinishes } from "#view/handles/empty-click.ts";

/**
 * The floor lies below the plate and the roof above its corner, so a ray through a hole can hit
 * another body behind or in front of it. The pin supplies a round face.
 */
const bodies = await showModel(
  blockStep("plate", [0, 0, 0], [40, 20, 10]),
  blockStep("floor", [0, 0, -20], [60, 20, -15]),
  blockStep("roof", [0, 0, 30], [10, 20, 32]),
  primitiveStep("pin", "cylinder", { center: [80, 0, 0], radius: 5, height: 10 }),
);
/**
 * The first and third circles share a centre and form a ring, which must give one hole. The
 * polyline and the spline bring points that must give none.
 */
const marks = together(
  { points: { lone: [20, 4] } },
  circles([8, 10, 1], [32, 10, 1], [8, 10, 3]),
  polyline([1, 1], [5, 1]),
  spline([1, 18], [3, 19], [5, 18]),
);
/**
 * The second sketch lies on no face, so the tool has to refuse it.
 */
const model = await bodies.with(
  sketchStep("marks", marks, { kind: "face", face: bodies.face("plate", "plate:top") }),
  sketchStep("loose", circles([5, 5, 1])),
);

const top = faceOf("plate", "top");
const onTop = (x: number, y: number): DraftPick => ({ ...top, point: [x, y, 10], ray: rayThrough([x, y, 10]) });
const one = startTool(model, "hole", top);
/**
 * Holes at (20, 10) and (5, 5); removing the second must lead back to the step of the first tool.
 */
const two = one.click(onTop(5, 5));
const disc = (diameter: number): number => (Math.PI * diameter ** 2) / 4;
/**
 * The plate holds 40 × 20 × 10 = 8000 mm³, so the difference is what the holes took away.
 */
const drilled = async (tool: RunningTool): Promise<number> => 8000 - (await tool.commit()).body("plate").volume;

it("starts with one M3 hole through the middle of the face", async () => {
  expect(one.prompt).toBe(
    "1 hole, M3 clearance (normal) Ø3.4. Click the face to add a hole, click a hole to remove it.",
  );
  expect(one.step).toMatchObject({ placements: [{ kind: "point", u: 20, v: 10 }], preset: "M3 clearance (normal)" });
  expect(await drilled(one)).toBeCloseTo(disc(3.4) * 10);
});

it("starts in the very middle of a bar in sixteenths of an inch, in line with other holes there", async () => {
  const bar = await showModel(blockStep("bar", [0, 0, 0], [30.1625, 11.1125, 5]));
  // Half of 30.1625 is 15.08125; the three decimals used for clicked points would shift it to
  // 15.081.
  expect(startTool(bar, "hole", faceOf("bar", "top")).step).toMatchObject({
    placements: [{ u: 15.08125, v: 5.55625 }],
  });
});

it("drills where it is clicked beside a drawing that has gone along with its copy", async () => {
  const copy = { bodyId: "body:plate", copy: true, pivot: [0, 0, 0], rx: 0, ry: 0, rz: 0, dx: 0, dy: 40, dz: 0 };
  const copied = await bodies.with(stepOf("transform", "copy", copy));
  const face = copied.face("copy", "plate:top");
  const drawn = await copied.with(sketchStep("on", circles([8, 50, 1]), { kind: "face", face }));
  // The drawn centre lies at (8, 10) on the copy. A quarter turn takes it to (−10, 8), and the
  // shift by (100, 45) to (90, 53), where the first hole is expected.
  const there = await (await drawn.followed("copy", { dy: 45 })).followed("copy", { rz: 90, dx: 100 });
  const tool = startTool(there, "hole", { kind: "feature", featureId: "on" });
  const point: Vec3 = [95, 60, 10];
  const clicked = tool.click({ ...top, bodyId: "body:copy", point, ray: rayThrough(point) });
  const holes = (await clicked.commit()).body("copy").faces.filter(({ surface }) => surface === "cylinder");
  expect(holes.map(({ centroid }) => centroid)).toEqual([near([90, 53, 5]), near([95, 60, 5])]);
});

it("drills at the circles and lone points of a sketch, once at those of a ring, but not at the points of its curves", async () => {
  const tool = startTool(model, "hole", { kind: "feature", featureId: "marks" });
  expect(tool.step).toMatchObject({
    placements: [{ entityId: "circle0" }, { entityId: "circle1" }, { entityId: "lone" }],
  });
  expect(await drilled(tool)).toBeCloseTo(3 * disc(3.4) * 10);
  // A click on the sketch replaces both earlier holes instead of adding to them.
  expect(two.click({ kind: "sketchProfile", featureId: "marks" }).step).toEqual(tool.step);
  // Half a millimetre from the second circle's centre, so that hole goes although it came from a
  // sketch.
  expect(tool.click(onTop(32.5, 10)).step).toMatchObject({
    placements: [{ entityId: "circle0" }, { entityId: "lone" }],
  });
});

it("needs a flat face", () => {
  const reason = "Select a planar face (then click to place holes), or a sketch with points on a face.";
  expect(refusal(model, "hole", faceOf("pin", "side"))).toBe(reason);
  expect(refusal(model, "hole", { kind: "sketchProfile", featureId: "loose" })).toBe(reason);
});

it("drills where a slanted face was clicked", async () => {
  const slab = await showModel(primitiveStep("slab", "box", { plane: SLANTED.ref, width: 40, depth: 40, height: 5 }));
  const [x, y, z] = slab.centroid("slab", "slab:top");
  const ray = rayThrough([x + 6, y - 4, z], [-1, -1, -4]);
  const tool = startTool(slab, "hole", faceOf("slab", "top")).click({ ...faceOf("slab", "top"), ray });
  // The slab also holds 40 × 40 × 5 = 8000 mm³, and both holes go through its 5 mm.
  expect((await tool.commit()).body("slab").volume).toBeCloseTo(8000 - 2 * disc(3.4) * 5);
  // The same ray meets the plane in the hole just made, so this click removes it even when it is
  // reported as hitting nothing.
  expect(tool.clickNothing(ray).prompt).toMatch(/^1 hole,/u);
});

describe("a click", () => {
  const hole: Vec3 = [5.5, 5, 10];
  const ray = rayThrough(hole);

  // The first pick lies 1.6 mm from the centre, just within the radius of 1.7. In the others the
  // ray passes 0.5 mm from it, whatever body or object is reported.
  it.each<[string, DraftPick]>([
    ["the face around it", onTop(6.6, 5)],
    ["its own wall in the preview", { ...top, faceKey: "__preview_feature__:wall", ray }],
    ["another body", { ...faceOf("floor", "top"), point: [5.5, 5, -15], ray }],
    ["a world axis", { kind: "worldAxis", axis: "X", ray }],
    ["a sketch", { kind: "sketchProfile", featureId: "loose", ray }],
  ])("on a hole removes it, though it hits %s", (_behind, pick) => expect(two.click(pick).step).toEqual(one.step));

  it("on the arrow in a hole removes that hole, and beside it adds none", () => {
    expect(two.clickHandle(ray).step).toEqual(one.step);
    expect(two.clickHandle(rayThrough([12, 5, 10]))).toBe(two);
  });

  it("on a body in front of a hole starts over there", () => {
    // The roof hides the hole from this ray, so the click counts for the roof's face and the
    // plate's holes are given up.
    expect(two.click({ ...faceOf("roof", "top"), point: [5.5, 5, 32], ray }).step).toMatchObject({
      face: { bodyId: "body:roof" },
      placements: [{ u: 5.5, v: 5 }],
    });
  });

  it("reaches as far as the counterbore", () => {
    // The click is 3 mm from the centre: outside the plain hole's 1.7, but inside the 3.25 of an
    // M3 counterbore.
    expect(two.click(onTop(8, 5)).prompt).toMatch(/^3 holes/u);
    expect(two.choose("Hole type", "Counterbore").click(onTop(8, 5)).prompt).toMatch(/^1 hole,/u);
  });

  it("takes the place of the first hole where the face has an opening in its middle", async () => {
    // The 8 mm hole leaves no face in the middle, so the tool's starting hole there is dropped at
    // the first click.
    const ring = await one.type("Hole diameter", 8).commit();
    expect(startTool(ring, "hole", top).click(onTop(5, 5)).step).toMatchObject({ placements: [{ u: 5, v: 5 }] });
  });

  it("changes nothing on the only hole or on a round face", () => {
    expect(one.click(onTop(20.5, 10))).toBe(one);
    // This ray runs level at z = 5 and never meets the top's plane, so it can't touch the hole
    // either.
    expect(one.click({ ...faceOf("pin", "side"), ray: rayThrough([85, 0, 5], [-1, 0, 0]) })).toBe(one);
  });

  it("beside the model drills in the face's plane, so the card doesn't promise that it finishes", () => {
    expect(one.clickNothing(rayThrough([-5, 3, 10])).step).toMatchObject({ placements: [{}, { u: -5, v: 3 }] });
    // Starts above the plate and points upwards, away from the plane.
    expect(one.clickNothing({ origin: [0, 0, 50], direction: [0, 0, 1] })).toBe(one);
    const preview = { previewEvaluation: null, previewPending: false, previewError: null, previewErrorRefs: null };
    const finishes = ({ draft }: RunningTool) =>
      emptyClickFinishes({ kind: "feature", phase: "preview", draft, ...preview });
    // Thicken is the counterpart: it shows that an empty click can finish a tool, so the hole's
    // false means something.
    expect([one, startTool(model, "thicken", top)].map(finishes)).toEqual([false, true]);
  });
});

describe("sizes", () => {
  it.each([
    ["M3", "Printed snug fit (+0.1)", "Simple", { diameter: 3.1, preset: "3 mm pin, snug fit (printed)" }],
    ["M2.5", "Tap drill", "Simple", { diameter: 2.05, preset: "M2.5 tap drill" }],
    [
      "M8",
      "Clearance, loose (ISO 273)",
      "Counterbore",
      { diameter: 10, counterboreDiameter: 15, counterboreDepth: 8.4 },
    ],
    [
      "M2",
      "Printed loose fit (+0.4)",
      "Counterbore",
      { diameter: 2.4, counterboreDiameter: 4.3, counterboreDepth: 2.4 },
    ],
    [
      "M10",
      "Clearance, close (ISO 273)",
      "Countersink",
      { diameter: 10.5, countersinkDiameter: 20, countersinkAngle: 90 },
    ],
  ])("follow from %s, %s, %s", (size, fit, type, fields) => {
    // The size is chosen last, so the diameter and the head must both be worked out again for it.
    // For M2 with the loose fit that is 2 + 0.4 = 2.4, with the table's counterbore of 4.3 × 2.4.
    expect(one.choose("Hole type", type).choose("Hole fit", fit).choose("Hole size", size).step).toMatchObject(fields);
  });

  it("become the user's own when one is typed, until a size is chosen again", () => {
    const typed = one.type("Hole diameter", 5).choose("Hole type", "Counterbore");
    expect(typed.prompt).toMatch(/^1 hole, custom size Ø5\./u);
    expect(typed.step).not.toHaveProperty("preset");
    // The head suits the typed diameter: 9 × 5 and not the 6.5 × 3.4 of M3.
    expect(typed.step).toMatchObject({ diameter: 5, counterboreDiameter: 9, counterboreDepth: 5 });
    expect(typed.handles.map(({ value }) => value)).toEqual([5, 9, 5]);
    // Leaving custom brings back normal clearance, hence 6.6 for M6.
    expect(typed.choose("Hole size", "M6").step).toMatchObject({ diameter: 6.6, counterboreDiameter: 11 });
  });

  it("cut a blind counterbored hole, and a countersunk one", async () => {
    const blind = one.choose("Hole type", "Counterbore").choose("Hole depth", "Blind").type("Counterbore depth", 2);
    // Blind starts at max(5, 2 × 3.4) = 6.8 mm; the counterbore takes the first 2, which leaves
    // 4.8 for the bore.
    expect(await drilled(blind)).toBeCloseTo(disc(6.5) * 2 + disc(3.4) * 4.8);
    const sunk = blind.choose("Hole fit", "Tap drill").choose("Hole type", "Countersink").type("Hole depth", 8);
    const [wide, narrow] = [6.3 / 2, 2.5 / 2];
    // At 90° the cone is as deep as its radii differ, 3.15 − 1.25 = 1.9 mm, so its volume is π(R³
    // − r³)/3. The bore below has 8 − 1.9 = 6.1 mm left, and the cosmetic thread removes nothing.
    const cone = (Math.PI * (wide ** 3 - narrow ** 3)) / 3;
    expect(await drilled(sunk.choose("Cosmetic thread", "M3 cosmetic"))).toBeCloseTo(
      cone + disc(2.5) * (8 - wide + narrow),
    );
    expect(sunk.step).not.toHaveProperty("counterboreDepth");
    // The angle is limited to 150, and the preset stays because the diameter hasn't been touched.
    expect(sunk.type("Countersink angle", 170).step).toMatchObject({ countersinkAngle: 150, preset: "M3 tap drill" });
  });
});
