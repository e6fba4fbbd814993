/*
 * Checks both sides of one decision: a blend stops where a low notch, block or barrel ends its
 * edge, but goes on where a slanting wall or a fading rounding lets it. The volumes are worked out
 * from length and section, or measured on a solid built in another order, so a blend that runs too
 * far or stops too soon misses them.
 */
import { expect, it } from "vitest";

import { booleanWithHistory } from "#kernel/operations/boolean.ts";
import { blendBlock, roundedOff, type BlendFields, type MakeSolid } from "#test/support/kernel/blend-block.ts";
import { blended, make as solids } from "#test/support/kernel/edited-part.ts";
import { emptyModel } from "#test/support/kernel/kernel-context.ts";
import { showModel } from "#test/support/kernel/shown-model.ts";
import { extrudeStep, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { arc, line } from "#test/support/sketch/written-sketch.ts";

/** Its upper front edge is parted by a notch, 1 deep and as high. */
const notched: MakeSolid = (make) => make.cut(make.box([40, 30, 10]), make.box([2, 2, 2], [20, -1, 9]));
/** A block at the foot of its wall parts the edge there. */
const bracket: MakeSolid = (make) =>
  make.fuse(make.fuse(make.box([40, 30, 4]), make.box([40, 4, 20])), make.box([2, 2, 2], [20, 3, 3]));
/** Its barrel ends 0.1 below the top of the leaf. */
const hingeLeaf: MakeSolid = (make) => make.fuse(make.box([50, 25, 5]), make.cylinder(6, 50, [0, 0, -1.1], [1, 0, 0]));

// The notch and the block both begin at x = 20, so the first piece of the edge is 20 long, and a
// chamfer of 3 takes 3 × 3 / 2 = 4.5 from each unit of it. The block's case is negative because a
// blend in an inner corner adds material.
it.each<[string, MakeSolid, edge: string, BlendFields, removed: number]>([
  [
    "a fillet stops at a notch that is not as deep",
    notched,
    "front#1|top#1~1",
    { kind: "fillet", radius: 3 },
    20 * roundedOff(3),
  ],
  [
    "a chamfer stops at a notch that is not as deep",
    notched,
    "front#1|top#1~1",
    { kind: "chamfer", distance: 3 },
    20 * 4.5,
  ],
  [
    "a fillet stops at a block in its corner",
    bracket,
    "back#1|top#1~1",
    { kind: "fillet", radius: 3 },
    -20 * roundedOff(3),
  ],
  [
    "a fillet stops at the barrel of a hinge, a hair below its edge",
    hingeLeaf,
    "right|top",
    { kind: "fillet", radius: 3 },
    25 * roundedOff(3),
  ],
])("%s", async (_case, make, edge, fields, removed) => {
  const result = await blendBlock(make, [edge], fields);
  expect(result.removed).toBeCloseTo(removed, 5);
  // One face only may carry the step's name: a cap left over from the cutting would show up as a
  // second key.
  expect(result.keys.filter((key) => key.startsWith("f:"))).toEqual([
    `f:${fields.kind === "fillet" ? "round" : "chamfer"}:0`,
  ]);
});

// The round wall meets the foot at 6.24 from the middle, but at 8.72 where the chamfer ends on the
// floor, 1 further out. The blend thus rightly runs 2.47 past the end of its edge, more than its
// own size.
it("goes on to a round wall that slants away from the end of the edge", async () => {
  const model = emptyModel();
  const { oc, volumeOf } = model.context;
  const angled = solids.fuse(solids.box([40, 40, 4]), solids.box([40, 4, 20]));
  const within = (solid: typeof angled) =>
    booleanWithHistory(oc, "common", solid, solids.cylinder(20, 20, [20, 23, 0])).shape;
  // The expected volume comes from the other order: bevel the long block first, where the ends are
  // far away, then cut it round.
  const [plain, bevelled] = [angled, blended("chamfer", angled, 1, [20, 4, 4])].map(within).map(volumeOf);
  const { removed } = await blendBlock(() => within(angled), ["back#1|top#2"], { kind: "chamfer", distance: 1 }, model);
  expect(-removed).toBeCloseTo((bevelled ?? 0) - (plain ?? 0), 4);
});

// The corner starts with a radius of 0.5 and both sides lean by 5°, so it has narrowed to nothing
// at a height of 0.5 / tan 5° = 5.7, and the edge is sharp from there up.
it("goes on over a narrower rounding that runs out between leaning sides", async () => {
  const points = { a: [0, 0], b: [20, 0], c: [20, 19.5], d: [19.5, 20], e: [0, 20], m: [19.5, 19.5] } as const;
  const curves = {
    front: line("a", "b"),
    right: line("b", "c"),
    corner: arc("m", "c", "d"),
    back: line("d", "e"),
    left: line("e", "a"),
  };
  const slope = Math.tan(Math.PI / 36);
  const leaning = await showModel(sketchStep("s", { points, curves }), extrudeStep("a", "s", { taper: 5 }));
  const rounded = await leaning.rounded("a", "a:side:0:right", "a:side:0:back");
  // The normals of the sides are a little less than square to each other, and the edge leans.
  const angle = Math.acos(Math.sin(Math.PI / 36) ** 2);
  // Between two tangents and an arc of radius 1 lies an area of tan(φ/2) − φ/2, φ being the angle
  // between the normals. The root stretches it to the length of the leaning edge per unit of
  // height.
  const section = (Math.tan(angle / 2) - angle / 2) * Math.hypot(1, slope, slope);
  // A cone-like piece, a third of base times height. The leaning body lacks it already, so it does
  // not count as removed.
  const narrower = (roundedOff(0.5) * (0.5 / slope)) / 3;
  expect(leaning.body("a").volume - rounded.body("a").volume).toBeCloseTo(10 * section - narrower, 5);
});
