/*
 * Deletes faces from small solids and compares the volume gained and the number of faces left with
 * figures worked out by hand. The basic holes, fillets and chamfers run with the complete library
 * and without it, and must give the same numbers both ways. Harder deletions run with the library
 * alone, and the last table checks the message of each refusal. Faces are picked by a point on
 * them, so the points have to fit the sizes of the solids.
 */
import { describe, expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { FullLibrary } from "#kernel/full-library/client.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { explore } from "#kernel/library/shapes.ts";
import { roundedOff } from "#test/support/kernel/blend-block.ts";
import {
  blended,
  drilled,
  editedPart,
  halvedRod,
  make,
  plate,
  ramp,
  unmerged,
  withBoss,
} from "#test/support/kernel/edited-part.ts";
import { emptyModel } from "#test/support/kernel/kernel-context.ts";

const { PI, SQRT1_2 } = Math;
/**
 * One point on each half of a wall of radius 3 about (10, 15). Over a height of 10 the hole holds
 * 90π, the growth expected below.
 */
const HALVES: readonly Vec3[] = [
  [10, 18, 5],
  [10, 12, 5],
];
/**
 * Both halves of the side, 4 from the axis, and the top. From z = 10 to z = 16 that makes 16π × 6
 * = 96π.
 */
const BOSS: readonly Vec3[] = [
  [10, 19, 13],
  [10, 11, 13],
  [10, 15, 16],
];
/** Its inner edge runs through (20, 15, 5). */
const step = () => make.cut(plate(), make.box([20, 30, 5], [20, 0, 5]));

function sheet(): TopoDS_Shape {
  const { oc } = emptyModel().context;
  return new oc.BRepBuilderAPI_MakeFace(new oc.gp_Pln(), 0, 9, 0, 9).Face();
}

/** As some systems write a solid. */
const surfaceOf = (solid: TopoDS_Shape): TopoDS_Shape => {
  const [shell] = explore(emptyModel().context.oc, solid, "TopAbs_SHELL");
  if (!shell) throw new Error("A solid has a surface");
  return shell;
};

const bolt = () => unmerged("fuse", halvedRod([0, 0, 0], 7.5, 3), halvedRod([0, 0, -20], 5, 20));

/** Its flat sides meet at its axis. */
const sector = () => make.cut(make.cylinder(8, 5), make.box([9, 9, 5]));

function withoutSecondLibrary() {
  const model = emptyModel();
  return { ...model, context: { ...model.context, fullLibrary: new FullLibrary() } };
}

async function remove(solid: TopoDS_Shape, points: readonly Vec3[], model = emptyModel()) {
  const part = editedPart(solid, model);
  // The points are resolved on the body before the step; the faces are counted after it.
  const growth = await part.grow("deleteFace", { faces: points.map((point) => part.face(...point)) });
  return { growth, faces: part.body.faces.length };
}

type Case = [string, () => TopoDS_Shape, readonly Vec3[], growth: number, faces: number];

describe.each([
  ["with the complete library", emptyModel],
  ["with patches of its own", withoutSecondLibrary],
])("%s", (_way, model) => {
  // Growth is positive where a gap is filled and negative where material goes. A chamfer of 2 has
  // a section of 2 × 2 / 2 = 2, hence 80 along an edge of 40 and -60 along the inner edge of 30.
  it.each<Case>([
    ["a hole of two halves", drilled, HALVES, 90 * PI, 6],
    ["all of a hole by one half", drilled, HALVES.slice(1), 90 * PI, 6],
    [
      "a fillet",
      () => blended("fillet", plate(), 2, [20, 0, 10]),
      [[20, 2 - 2 * SQRT1_2, 8 + 2 * SQRT1_2]],
      40 * roundedOff(2),
      6,
    ],
    [
      "an inner fillet",
      () => blended("fillet", step(), 2, [20, 15, 5]),
      [[22 - 2 * SQRT1_2, 15, 7 - 2 * SQRT1_2]],
      -30 * roundedOff(2),
      8,
    ],
    ["a chamfer", () => blended("chamfer", plate(), 2, [20, 0, 10]), [[20, 1, 9]], 80, 6],
    ["an inner chamfer", () => blended("chamfer", step(), 2, [20, 15, 5]), [[21, 15, 6]], -60, 8],
  ])("deletes %s", async (_case, solid, points, growth, faces) => {
    expect(await remove(solid(), points, model())).toEqual({ growth: expect.closeTo(growth, 4), faces });
  });
});

// The sloped hole counts with its height at the axis, 12.5. The groove is 3 deep and takes the
// middle 10 of an oval with half axes 30 and 20, about 1194.4 in all.
it.each<Case>([
  ["a hole through a slope", () => drilled(ramp()), HALVES, 12.5 * 9 * PI, 6],
  ["a boss", withBoss, BOSS, -96 * PI, 6],
  [
    "a groove across an oval",
    () => make.cut(make.ellipse(30, 20, 10), make.box([10, 60, 3], [-5, -30, 0])),
    [
      [-5, 0, 1],
      [0, 0, 3],
      [5, 0, 1],
    ],
    20 * Math.sqrt(35) * 5 + 3600 * Math.asin(1 / 6),
    3,
  ],
  ["a boss on the closed surface of a solid", () => surfaceOf(withBoss()), BOSS, -96 * PI, 6],
])("deletes %s", async (_case, solid, points, growth, faces) => {
  expect(await remove(solid(), points)).toEqual({ growth: expect.closeTo(growth, 3), faces });
});

// In the sector the flat sides meet at distance 0 from the axis, within the radius of 8, so the
// fillet patch refuses.
it.each<[string, () => TopoDS_Shape, readonly Vec3[], typeof emptyModel, message: string]>([
  ["the top of a box", plate, [[5, 5, 10]], emptyModel, "the neighbouring faces cannot be extended to close the gap"],
  ["a surface", sheet, [[5, 5, 0]], emptyModel, '"Block" is only a surface'],
  ["the end of a bolt", bolt, [[0, 0, -20]], emptyModel, "the neighbouring faces cannot be extended"],
  ["the round side of three quarters of a disc", sector, [[0, -8, 2]], emptyModel, "make no corner outside it"],
  ["that without the library", plate, [[5, 5, 10]], withoutSecondLibrary, "not part of this kernel build"],
  ["a boss without it", withBoss, BOSS, withoutSecondLibrary, "would remove the whole boss"],
])("refuses %s", async (_case, solid, points, model, message) => {
  await expect(remove(solid(), points, model())).rejects.toThrow(message);
});
