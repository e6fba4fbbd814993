/*
 * Checks booleans on solids whose seams, rims or flush walls lie where joining faces and edges is
 * delicate. Each test builds its solids from simple blocks, cylinders, cones or balls, then
 * compares face counts, validity or volumes with values that follow from the dimensions or from an
 * equivalent solid. Several tests cut the result once more, because a badly joined shape may show
 * its damage only in the next step.
 */
import { describe, expect, it } from "vitest";

import { quickVolumeOf } from "#kernel/library/geometry/quick-volume.ts";
import { widestGap } from "#kernel/library/geometry/widest-gap.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { facesOf } from "#kernel/library/shapes.ts";
import { isValidShape } from "#kernel/library/valid-shape.ts";
import { loadKernelLibrary } from "#test/support/kernel/kernel-library.ts";
import { solidMaker } from "#test/support/kernel/kernel-solids.ts";

import { booleanWithHistory, type BooleanKind } from "./boolean.ts";
import { polygonFace, prismOf, turnOf } from "./solids/prisms-and-turns.ts";

/**
 * Awaited at the top level because the `describe.each` callback below already builds solids while
 * the tests are being collected.
 */
const oc = await loadKernelLibrary();
const make = solidMaker(oc);

it("joins the faces of blocks with a notch that ends where the parameter of its wall begins", () => {
  const lower = make.cut(make.box([40, 30, 10]), make.cylinder(8, 10, [20, 0, 0]));
  // Turned by a quarter about Z, so that its seam lies outside the block, whereas the lower
  // cylinder's seam falls on the end of the notch at x = 28.
  const turned = make.placed(make.cylinder(8, 10), [0, -1, 0, 0, 1, 0, 0, 0, 0, 0, 1, 0, 20, 0, 10, 1]);
  const upper = make.cut(make.box([40, 30, 10], [0, 0, 10]), turned);
  const { shape } = booleanWithHistory(oc, "fuse", lower, upper);
  // Top, bottom, back, two sides, two pieces of the front and one notch wall make 8, so every
  // flush pair must have become one face.
  expect([facesOf(oc, shape).length, isValidShape(oc, shape)]).toEqual([8, true]);
});

it("takes as much off a tube with a ball wherever the parameter of a pocket's wall begins", () => {
  const tube = make.cut(make.cylinder(15, 20), make.cylinder(5, 20));
  const [first, second] = [
    [1, 0, 0, 0, 0, 1],
    [0, 1, 0, 0, -1, 0],
  ].map((turn) => {
    // Both turns give the same pocket, 0.8 deep and reaching through the bore's wall; only the
    // place of its seam differs.
    const tool = make.placed(make.cylinder(1.95, 2), [...turn, 0, 0, 0, 0, 1, 0, 2.5, 2.5, 19.2, 1]);
    const body = make.cut(tube, tool);
    return quickVolumeOf(oc, body) - quickVolumeOf(oc, make.cut(body, make.ball(5.25, [0, 0, 20])));
  });
  // Without this bound, two cuts that took off nothing would agree as well.
  expect(first).toBeGreaterThan(8);
  expect(first).toBeCloseTo(second ?? 0, 3);
});

it("combines a ring with a rod across its seam, one time after the other", () => {
  const ring = new oc.BRepPrimAPI_MakeTorus(10.5, 5).Shape();
  const rod = make.cylinder(2.5, 23, [4.5, 4, -7], [1, -3, 5]);
  // Each call gets the same ring and rod, so a boolean that spoilt its arguments would falsify the
  // volumes after it.
  const volumeOf = (kind: BooleanKind) => quickVolumeOf(oc, booleanWithHistory(oc, kind, ring, rod).shape);
  const [left, shared, all] = [volumeOf("cut"), volumeOf("common"), volumeOf("fuse")];
  // What is cut off and what is shared add up to the whole torus, 2π²Rr² with R = 10.5 and r = 5.
  expect(left + shared).toBeCloseTo(2 * Math.PI ** 2 * 10.5 * 25, 1);
  // The union exceeds the cut ring by exactly the rod, πr²h.
  expect(all - left).toBeCloseTo(Math.PI * 2.5 ** 2 * 23, 1);
});

it("drills a cone that was cut beside its axis and put together again", () => {
  const section = polygonFace(oc, [
    [0, 0, 0],
    [14.5, 0, 0],
    [8, 0, 19.5],
    [0, 0, 19.5],
  ]);
  const cone = turnOf(oc, section, [0, 0, 0], [0, 0, 1]);
  // Its side at y = -5.8 slices the cone parallel to the axis, which leaves a hyperbola between
  // the two pieces.
  const block = make.box([60, 60, 60], [-30, -5.8, -20]);
  const joined = make.fuse(make.cut(cone, block), booleanWithHistory(oc, "common", cone, block).shape);
  const holes = [0, 60, 120, 180, 240, 300].map((degrees) => {
    const angle = (degrees / 180) * Math.PI;
    return make.cylinder(2, 30, [0, 0, 8], [Math.cos(angle), Math.sin(angle), 0]);
  });
  const drilled = (body: TopoDS_Shape) => holes.map((hole) => quickVolumeOf(oc, make.cut(body, hole)).toFixed(0));
  // The rejoined cone must lose as much to each hole as the one that was never cut, compared in
  // whole cubic millimetres.
  expect(drilled(joined)).toEqual(drilled(cone));
});

it("drills beside its axis a cone whose side was drawn in two pieces", () => {
  // The points at radius 35, 45 and 55 lie on one line, so both pieces of the side belong to the
  // same cone.
  const section = polygonFace(oc, [
    [0, 0, 0],
    [35, 0, 0],
    [45, 0, 10],
    [55, 0, 20],
    [0, 0, 20],
  ]);
  const drilled = make.cut(turnOf(oc, section, [0, 0, 0], [0, 0, 1]), make.cylinder(10, 40, [0, 40, -10]));
  // Bottom, top, hole and a single conical side: the two pieces must have been joined without
  // opening a gap.
  expect([facesOf(oc, drilled).length, widestGap(oc, drilled)]).toEqual([4, expect.closeTo(0, 5)]);
});

it.each([
  ["fuse", 45, 1],
  ["cut", -55, -1],
] as const)("%ss a ball whose seam crosses the rim, also before another step", (kind, x, sign) => {
  const joined = make[kind](make.box([100, 100, 100], [-50, -50, -50]), make.ball(20, [x, 3, 0]));
  const drilled = make.cut(joined, make.cylinder(5, 100, [0, 0, -50]));
  // The box of 100³ gains or loses a cap of height 15, as the ball's centre lies 5 behind the face
  // it crosses: πh²(3r - h) / 3 with r = 20.
  const volume = 1e6 + (sign * Math.PI * 15 ** 2 * (60 - 15)) / 3;
  expect([joined, drilled].map((shape) => isValidShape(oc, shape))).toEqual([true, true]);
  expect(quickVolumeOf(oc, joined)).toBeCloseTo(volume, 0);
  // The hole runs along the Z axis and stays clear of the ball, so it takes off a full cylinder.
  expect(quickVolumeOf(oc, drilled)).toBeCloseTo(volume - Math.PI * 25 * 100, 0);
  expect([joined, drilled].map((shape) => facesOf(oc, shape).length)).toEqual([7, 8]);
});

/** Round at both ends, which lie along X; the parameters of the right one begin in its middle. */
function prismWithRoundEnds(straight: number, radius: number, height: number): TopoDS_Shape {
  const outline = new oc.BRepBuilderAPI_MakeWire();
  // Each pass adds a straight edge and then the arc that begins at its end, so the outline stays
  // connected. With `straight` 10 and `radius` 13.5, the first goes from (-5, -13.5) to (5, -13.5)
  // and around to (5, 13.5); the second returns with both signs turned.
  for (const side of [1, -1]) {
    const [x, y] = [(side * straight) / 2, side * radius];
    const axes = new oc.gp_Ax2(new oc.gp_Pnt(x, 0, 0), new oc.gp_Dir(0, 0, 1), new oc.gp_Dir(1, 0, 0));
    const [start, end] = [new oc.gp_Pnt(x, -y, 0), new oc.gp_Pnt(x, y, 0)];
    outline.Add(new oc.BRepBuilderAPI_MakeEdge(new oc.gp_Pnt(-x, -y, 0), start).Edge());
    outline.Add(new oc.BRepBuilderAPI_MakeEdge(new oc.gp_Circ(axes, radius), start, end).Edge());
  }
  return prismOf(oc, new oc.BRepBuilderAPI_MakeFace(outline.Wire(), true).Face(), [0, 0, height]);
}

describe.each([0, 3])("a part with round ends and a slot along it at y = %d", (y) => {
  // Laid on its side: its height runs along X from -30 to 30, right through the part, and its long
  // section lies along Y. At y = 3 the hole crosses the line between a flat and a round wall.
  const slot = make.placed(prismWithRoundEnds(6, 2.5, 60), [0, 1, 0, 0, 0, 0, 1, 0, 1, 0, 0, 0, -30, y, 10, 1]);
  const hole = make.cylinder(2, 21);
  const slotted = (simplify: boolean) =>
    booleanWithHistory(oc, "cut", prismWithRoundEnds(10, 13.5, 21), slot, { simplify }).shape;

  it("can be drilled", () => {
    const drilled = make.cut(slotted(true), hole);
    // Six faces of the part, four of the slot, and the hole's wall in two pieces above and below
    // the slot.
    expect([facesOf(oc, drilled).length, isValidShape(oc, drilled)]).toEqual([12, true]);
  });

  it("stays as it was when it is drilled", () => {
    // Left unsimplified, so its faces are still split when the next cut joins them; that must not
    // alter the curves of its argument.
    const part = slotted(false);
    make.cut(part, hole);
    expect(isValidShape(oc, part)).toBe(true);
  });
});

it("drills a plate beside a pillar that is flush with its round end", () => {
  const rim = new oc.gp_Circ(new oc.gp_Ax2(new oc.gp_Pnt(30, 0, 0), new oc.gp_Dir(0, 0, 1)), 11);
  const foot = new oc.BRepBuilderAPI_MakeWire(new oc.BRepBuilderAPI_MakeEdge(rim).Edge()).Wire();
  const pillar = prismOf(oc, new oc.BRepBuilderAPI_MakeFace(foot, true).Face(), [0, 0, 10]);
  const lever = make.fuse(prismWithRoundEnds(60, 11, 4), pillar);
  // Runs lengthwise within the plate's thickness of 4 and leaves through the round wall where
  // plate and pillar are flush.
  const drilled = make.cut(lever, make.cylinder(1, 100, [-50, 9, 2], [1, 0, 0]));
  expect([lever, drilled].map((shape) => isValidShape(oc, shape))).toEqual([true, true]);
});
