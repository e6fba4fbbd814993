/*
 * Checks alignments by where things end up: boxes, heights over a slanted plane, the faces beside
 * a later fillet, and the messages of refused steps. The base model is built once, and each case
 * adds its own align step to it, so the expected numbers count from the placement in the base.
 */
import { expect, it } from "vitest";

import { vecDot, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { SLANTED, stepOf } from "#test/support/kernel/growing-model.ts";
import { blockStep, primitiveStep, showModel } from "#test/support/kernel/shown-model.ts";
import { extrudeStep, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { near } from "#test/support/values/near.ts";

const base = await showModel(
  blockStep("a", [0, 0, 0], [4, 2, 1]),
  blockStep("b", [10, 10, 10], [20, 30, 15]),
  primitiveStep("pin", "cylinder", { center: [-10, 0, 0], radius: 1, height: 6 }),
  primitiveStep("ball", "sphere", { center: [0, -10, 0], radius: 1 }),
  primitiveStep("cone", "cone", { center: [30, 0, 0], radius: 2, radius2: 0, height: 9 }),
  primitiveStep("ring", "torus", { radius: 2, radius2: 1 }),
  sketchStep("s", rectangle([0, 0], 4, 2), { kind: "plane", plane: "YZ", offset: 0 }),
);
const face = (id: string, role: string) => ({ kind: "face", face: base.face(id, `${id}:${role}`) });
/**
 * An empty id stays an empty bodyId, for the case that moves a sketch and no body.
 */
const align = (id: string, fields: object) =>
  stepOf("align", "m", { bodyId: id && `body:${id}`, flip: false, center: true, offset: 0, ...fields });
/**
 * Names its ends face and target. A case that adds "to" overrides the target: "onto a side" ends
 * at x = 20 to 21, beside b and not on top of it.
 */
const onTop = { face: face("a", "bottom").face, target: face("b", "top").face };
const pinTo = {
  from: face("pin", "side"),
  to: { kind: "axis", axis: { kind: "edge", edge: base.edge("b", "b:top", "b:side:3") } },
};
const line = { kind: "axis", axis: { kind: "sketchLine", featureId: "s", entityId: "line0" } };

// The top of b has its centre at (15, 20, 15), so block a of 4 × 2 × 1 lands on x 13 to 17, y 19
// to 21 and z 15 to 16. With the gap of 2, the slide of 1 and -3 and the quarter turn, its centre
// goes to x = 16, y = 17, its long side runs along y and it begins at z = 17.
it.each<[what: string, id: string, fields: object, min: Vec3, max: Vec3]>([
  ["a face onto a face", "a", onTop, [13, 19, 15], [17, 21, 16]],
  ["with a gap, slid and turned", "a", { ...onTop, offset: 2, shift: [1, -3], turn: 90 }, [15, 15, 17], [17, 19, 18]],
  ["without centring", "a", { ...onTop, center: false }, [0, 0, 15], [4, 2, 16]],
  ["flipped", "a", { ...onTop, flip: true }, [13, 19, 14], [17, 21, 15]],
  ["onto a side", "a", { ...onTop, to: face("b", "side:0") }, [20, 19, 10.5], [21, 21, 14.5]],
  ["a pin along an edge", "pin", { ...pinTo, center: false }, [-13, 9, 14], [-7, 11, 16]],
  ["a pin about the middle of a sketch line", "pin", { ...pinTo, to: line, offset: 1 }, [-1, 0, -1], [1, 6, 1]],
  [
    "a cone onto a pin, end for end",
    "cone",
    { from: face("cone", "side"), to: face("pin", "side"), flip: true },
    [-12, -2, -3],
    [-8, 2, 6],
  ],
  [
    "a centre onto an axis",
    "ball",
    { from: face("ball", "surface"), to: face("pin", "side"), center: false, offset: 4 },
    [-11, -1, 4],
    [-9, 1, 6],
  ],
  [
    "an axis through a centre",
    "pin",
    { from: face("pin", "side"), to: face("ball", "surface"), center: false },
    [-1, -11, 0],
    [1, -9, 6],
  ],
])("aligns %s", async (_what, id, fields, min, max) => {
  expect((await base.with(align(id, fields))).box(id)).toEqual([near(min, 3), near(max, 3)]);
});

const height = (point: Vec3) => vecDot(vecSub(point, SLANTED.frame.origin), SLANTED.frame.normal);

// The bottom of a lies on the plane, so its top is 1 above. The top of b was 15 above that same
// bottom and must stay so, since both bodies take one motion.
it("takes other bodies along onto a slanted plane, and a later fillet stays when the turn changes", async () => {
  const model = await base.with(
    align("a", { ...onTop, to: { kind: "plane", plane: SLANTED.ref }, bodyIds: ["body:b"] }),
  );
  expect([height(model.centroid("a", "a:top")), height(model.centroid("b", "b:top"))]).toEqual(near([1, 15]));
  const turned = await (await model.rounded("b", "b:top", "b:side:0")).edited("m", { turn: 180 });
  expect(turned.besideRound("b")).toEqual(["b:side:0", "b:side:1", "b:side:3", "b:top"]);
});

// Unflipped, the extrusion of 10 grows out of b, from its top at 15 up to 25. Flipped, it goes
// down into b, from 15 to 5.
it.each([
  [false, 25],
  [true, 15],
])("lays a sketch on a face (flipped: %s)", async (flip, top) => {
  const step = align("", { from: { kind: "sketch", featureId: "s" }, to: face("b", "top"), flip });
  const model = await base.with(step, extrudeStep("e", "s"));
  expect(model.box("e")).toEqual([near([14, 18, top - 10]), near([16, 22, top])]);
});

it.each<[string, object, string]>([
  ["b", onTop, "The moved reference must be a face or an edge of the moved body"],
  ["a", { ...onTop, bodyIds: ["body:b"] }, "Pick the target face on another body"],
  ["a", { ...onTop, to: face("ball", "surface") }, "Align a plane to a plane, an axis to an axis"],
  ["a", { ...onTop, to: face("ring", "surface") }, "(this one is torus)"],
])("refuses to align %s by %j", async (id, fields, message) => {
  await expect(base.with(align(id, fields))).rejects.toThrow(message);
});
