/*
 * Blends the tops of bodies whose upright edges were rounded beforehand, at sizes up to and just
 * past the radius of those corners. Small builders make the bodies, and a rule picks the edges of
 * the top face. The volume taken off is converted back into a length of outline, which must agree
 * between a smaller blend and one as large as the corners. The last cases expect an error instead.
 */
import { expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { interpolatedCurve } from "#kernel/operations/solids/interpolated-curve.ts";
import { prismOf } from "#kernel/operations/solids/prisms-and-turns.ts";
import { blendBlock, roundedOff } from "#test/support/kernel/blend-block.ts";
import { blended, make } from "#test/support/kernel/edited-part.ts";
import { emptyModel } from "#test/support/kernel/kernel-context.ts";

const { oc } = emptyModel().context;

/** With two grips, whose corners are rounded by 2. */
function knob() {
  const grips = [23, -23].map((x) => make.cylinder(8, 14, [x, 0, 0]));
  // The circles of radius 20 and 8, with centres 23 apart, cross at x = (400 + 529 - 64) / 46 ≈
  // 18.80 and y ≈ 6.81.
  const x = (20 ** 2 + 23 ** 2 - 8 ** 2) / 46;
  const y = Math.sqrt(20 ** 2 - x ** 2);
  const corners = [x, -x].flatMap((side): Vec3[] => [
    [side, y, 7],
    [side, -y, 7],
  ]);
  return blended("fillet", make.cut(make.cylinder(20, 14), ...grips), 2, ...corners);
}

/** Its two corners are rounded by 2. */
function halfEllipse(length: number, width: number) {
  // The box spans y from -20 to 0, so the half with y above 0 stays and its sharp corners lie at x
  // = ±length. A width above 20 would leave a remnant below the box.
  const half = make.cut(make.ellipse(length, width, 14), make.box([60, 20, 14], [-30, -20, 0]));
  return blended("fillet", half, 2, [length, 0, 7], [-length, 0, 7]);
}

/** Its back is a curve, and both ends are rounded by 1. */
function fin() {
  const back = interpolatedCurve(
    oc,
    [
      [0, 0, 0],
      [4, 20, 0],
      [20, 30, 0],
      [40, 0, 0],
    ],
    [0, 1 / 3, 2 / 3, 1],
  );
  if (!back) throw new Error("No curve");
  // Runs from the end of the back to its start, which closes the wire.
  const foot = new oc.BRepBuilderAPI_MakeEdge(new oc.gp_Pnt(40, 0, 0), new oc.gp_Pnt(0, 0, 0)).Edge();
  const outline = new oc.BRepBuilderAPI_MakeWire(new oc.BRepBuilderAPI_MakeEdge(back).Edge(), foot);
  const whole = prismOf(oc, new oc.BRepBuilderAPI_MakeFace(outline.Wire(), true).Face(), [0, 0, 14]);
  return blended("fillet", whole, 1, [0, 0, 7], [40, 0, 7]);
}

const face = { surface: "plane", normal: null, centroid: [0, 0, 0], area: 1, adjacentFaces: 1 } as const;
const TOP = { kind: "faceEdges", face: { bodyId: "body:block", key: "top", signature: face } } as const;

// What a blend takes off grows with the length of the outline, less what is counted twice on the way round.
it.each([
  ["rounds", "fillet", roundedOff, Math.PI * (5 / 3 - Math.PI / 2)],
  ["bevels", "chamfer", (size: number) => size ** 2 / 2, Math.PI / 3],
] as const)("%s the top of a knob as much as its corners are round", async (_, kind, section, twice) => {
  // Once round, a closed outline turns by 2π, so `twice` is 2π times the section's moment about
  // the wall at size 1. For a bevel that is 2π / 6 = π / 3.
  const blend = async (size: number) => {
    const fields = kind === "fillet" ? { kind, radius: size } : { kind, distance: size };
    const { removed, keys } = await blendBlock(knob, [], { ...fields, rules: [TOP] });
    return { outline: (removed + twice * size ** 3) / section(size), keys };
  };
  const [smaller, alike] = [await blend(1), await blend(2)];
  expect(alike.outline).toBeCloseTo(smaller.outline, 2);
  expect(alike.keys).toEqual(smaller.keys);
});

it.each([
  ["a flat", 30, 10],
  ["a deep", 20, 19],
])("rounds the top of half %s ellipse as much as its corners are round", async (_, length, width) => {
  const blend = async (radius: number) => {
    const { removed, keys } = await blendBlock(() => halfEllipse(length, width), [], {
      kind: "fillet",
      radius,
      rules: [TOP],
    });
    return { outline: (removed + Math.PI * (5 / 3 - Math.PI / 2) * radius ** 3) / roundedOff(radius), keys };
  };
  const [smaller, alike] = [await blend(1.8), await blend(2)];
  expect(alike.outline / smaller.outline).toBeCloseTo(1, 3);
  expect(alike.keys).toEqual(smaller.keys);
});

// The sizes exceed the corner radii of 2 and 1 by 0.5 and 2 percent, so the corners are too tight
// for the blend.
it.each([
  ["half an ellipse", () => halfEllipse(20, 19), 2.01],
  ["a fin", fin, 1.02],
])("refuses to gouge %s whose top is rounded a little more than its corners", async (_, shape, radius) => {
  await expect(blendBlock(shape, [], { kind: "fillet", radius, rules: [TOP] })).rejects.toThrow(
    "the radius does not fit the faces next to the edge",
  );
});
