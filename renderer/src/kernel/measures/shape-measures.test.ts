/*
 * Checks the bounds, volumes and soundness that the kernel finds for shapes against known values.
 * One workshop is opened before the tests and shared by them, so what it remembers lives on from
 * test to test. The tables hold functions rather than shapes, since vitest reads them before
 * beforeAll has set the solid maker. Tests that must get past what is remembered for a shape ask
 * the metrics beneath the measures.
 */
import { beforeAll, describe, expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { boxSize } from "#foundation/geometry/box3.ts";
import { roughBoxOf } from "#kernel/library/geometry/boxes.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { edgesOf, facesOf } from "#kernel/library/shapes.ts";
import { booleanWithHistory } from "#kernel/operations/boolean.ts";
import { filletOrChamferWithHistory } from "#kernel/operations/fillet-chamfer.ts";
import { openBodyWorkshop, type BodyWorkshop } from "#test/support/kernel/kernel-bodies.ts";
import { solidMaker } from "#test/support/kernel/kernel-solids.ts";
import { near } from "#test/support/values/near.ts";

let workshop: BodyWorkshop;
let solids: ReturnType<typeof solidMaker>;
beforeAll(async () => {
  workshop = await openBodyWorkshop();
  solids = solidMaker(workshop.oc);
});

/** A box without its last face. */
function openBox(): TopoDS_Shape {
  const { oc } = workshop;
  const shell = new oc.TopoDS_Shell();
  const builder = new oc.TopoDS_Builder();
  builder.MakeShell(shell);
  for (const face of facesOf(oc, solids.box([1, 1, 1])).slice(0, 5)) builder.Add(shell, face);
  return shell;
}

/**
 * The wall from (0, 0) to (9, 9) cuts through the one from (9, 0) to (0, 4) near x = y = 2.77.
 */
const crossed = (): TopoDS_Shape =>
  solids.prism(
    [
      [0, 0],
      [9, 9],
      [9, 0],
      [0, 4],
    ],
    5,
  );

/** It hangs from an arm of the wall, and ends below it. */
const touchingPin = (): TopoDS_Shape =>
  solids.fuse(solids.fuse(solids.cylinder(5, 4), solids.box([6, 6, 2], [2, -3, 2])), solids.cylinder(1, 3, [6, 0, -1]));

/**
 * The ball reaches up to 6.0001 + 3 = 9.0001, so it breaks through the top of the box in a circle
 * of radius 0.024.
 */
const bumpy = (): TopoDS_Shape => solids.fuse(solids.box([9, 9, 9]), solids.ball(3, [4.1, 4.3, 6.0001]));
/** What the ball adds. */
const BUMP = (Math.PI * 0.0001 ** 2 * (9 - 0.0001)) / 3;
// The slanted pin runs along (0, 0.6, 0.8) and ends at (0, 6, 8). Its round ends reach 0.8 to
// either side in y and 0.6 in z, hence -0.8 to 6.8 and -0.6 to 8.6.
it.each<[name: string, make: () => TopoDS_Shape, min: number[], max: number[], volume: number]>([
  ["a box", () => solids.box([1, 2, 3], [4, 5, 6]), [4, 5, 6], [5, 7, 9], 6],
  ["a ball", () => solids.ball(3, [1, 1, 50]), [-2, -2, 47], [4, 4, 53], 36 * Math.PI],
  ["a slanted pin", () => solids.cylinder(1, 10, [0, 0, 0], [0, 3, 4]), [-1, -0.8, -0.6], [1, 6.8, 8.6], 10 * Math.PI],
  ["a box with a ball that barely stands out", bumpy, [0, 0, 0], [9, 9, 9.0001], 729 + BUMP],
  // Its inner faces are those of the tool, seen from the other side.
  [
    "a hollow",
    () => solids.cut(solids.box([9, 9, 9]), solids.ball(3, [4, 4, 5])),
    [0, 0, 0],
    [9, 9, 9],
    729 - 36 * Math.PI,
  ],
])("measures %s", (_name, make, min, max, volume) => {
  const shape = make();
  const bounds = workshop.measures.boundsOf(shape);
  expect(bounds).toEqual([min, max].map((corner) => near(corner, 6)));
  expect(workshop.measures.volumeOf(shape)).toBeCloseTo(volume, 6);
});

it("sees a spline surface bulge barely beyond the ends", () => {
  const { oc, measures } = workshop;
  const maker = new oc.BRepOffsetAPI_ThruSections(true, false, 1e-9);
  for (const [index, radius] of [4, 4.0001, 4].entries()) {
    const axes = new oc.gp_Ax2(new oc.gp_Pnt(0, 0, 5 * index), new oc.gp_Dir(0, 0, 1));
    const edge = new oc.BRepBuilderAPI_MakeEdge(new oc.gp_Circ(axes, radius)).Edge();
    maker.AddWire(new oc.BRepBuilderAPI_MakeWire(edge).Wire());
  }
  const [min, max] = measures.boundsOf(maker.Shape());
  // Five digits allow an error of 0.000005, so the radius of 4 at either end would not pass for
  // 4.0001.
  expect([...min, ...max]).toEqual([-4.0001, -4.0001, 0, 4.0001, 4.0001, 10].map((value) => expect.closeTo(value, 5)));
});

it("measures fillets that run round others alike wherever the body lies", () => {
  const { oc, measures } = workshop;
  // The choice sees the size of an edge's box and its lowest z, so a limit in height is passed
  // only by edges that lie above it as a whole.
  const rounded = (shape: TopoDS_Shape, radius: number, chooses: (size: Vec3, top: number) => boolean) => {
    const chosen = edgesOf(oc, shape).filter((edge) => {
      const box = roughBoxOf(oc, edge);
      return chooses(boxSize(box), box[0][2]);
    });
    return filletOrChamferWithHistory(oc, "fillet", shape, chosen, radius).shape;
  };
  const disc = (x: number) => solids.cylinder(10, 8, [x, 0, 3]);
  // The circles meet at (6, 8) and (6, -8), where the lens has two upright edges, 8 high. These
  // are rounded first; the second rounding takes the rim of the top at z = 11, which by then runs
  // over the first fillets.
  const lens = booleanWithHistory(oc, "common", disc(0), disc(12)).shape;
  const ridged = rounded(lens, 1, ([across, , height]) => height > 7 && across < 0.1);
  const upright = rounded(ridged, 0.5, (_size, top) => top > 10.9);
  // The matrix goes column by column: y becomes z and z becomes -y, a quarter turn about the x
  // axis.
  const lying = solids.placed(upright, [1, 0, 0, 0, 0, 0, 1, 0, 0, -1, 0, 0, 0, 0, 0, 1]);
  const volumes = [upright, solids.mirrored(upright, 0), lying].map((shape) => measures.volumeOf(shape));
  expect(volumes).toEqual(volumes.map(() => expect.closeTo(711.474, 3)));
});

it("doesn't search for digits of rounding errors beside a hole that is all but upright", () => {
  const drilled = solids.cut(solids.box([30, 20, 10]), solids.cylinder(2, 10, [5, 5, 0]));
  const start = performance.now();
  for (let tilt = 1e-8; tilt < 1e-7; tilt += 1e-8) {
    const [c, s] = [Math.cos(tilt), Math.sin(tilt)];
    const tilted = solids.placed(drilled, [1, 0, 0, 0, 0, c, s, 0, 0, -s, c, 0, 0, 0, 0, 1]);
    // Turning leaves the volume alone: 30 * 20 * 10, less a hole of radius 2 and depth 10.
    expect(workshop.measures.volumeOf(tilted)).toBeCloseTo(6000 - 40 * Math.PI, 6);
  }
  // Each takes a millisecond, and would take seconds.
  expect(performance.now() - start).toBeLessThan(10_000);
});

describe("soundness", () => {
  // The flags go from the loosest mode to the strictest. The two boxes share the edge at x = 1, y
  // = 1, where four faces meet instead of two. The crumb holds 1e-11, less than the 1e-9 that a
  // solid must exceed in each mode.
  it.each<[name: string, make: () => TopoDS_Shape, closure: boolean, faces: boolean, full: boolean]>([
    ["a cylinder with its seam", () => solids.cylinder(1, 2), true, true, true],
    ["a ball with its poles", () => solids.ball(1), true, true, true],
    ["a box that lacks a face", openBox, false, false, false],
    ["a box inside out", () => solids.box([1, 1, 1]).Reversed(), false, false, false],
    ["a prism whose walls cross", crossed, true, false, false],
    [
      "two boxes that share an edge",
      () => solids.fuse(solids.box([1, 1, 1]), solids.box([1, 1, 1], [1, 1, 0])),
      false,
      false,
      false,
    ],
    ["a pin that touches a round wall in its seam", touchingPin, false, false, false],
    ["a crumb", () => solids.box([1e-4, 1e-4, 1e-3]), false, false, false],
  ])("judges %s", (_name, make, closure, faces, full) => {
    const modes = ["closure", "faces", "full"] as const;
    // Each mode gets a shape of its own, so that no verdict is carried over from one to the next.
    expect(modes.map((mode) => workshop.measures.isSolid(make(), mode))).toEqual([closure, faces, full]);
  });

  it("remembers which faces are unsound, but blames none for the whole", () => {
    const { metrics, topologyOf } = workshop;
    const shape = crossed();
    const valid = (mode: "closure" | "faces" | "full"): boolean => metrics.valid(shape, topologyOf(shape), mode);
    // The order matters. When "full" fails, no single face is marked, so "closure" still passes;
    // "faces" then marks the unsound ones, and the same question about closure fails. The measures
    // would have answered it from the "full" verdict at once.
    expect([valid("full"), valid("closure"), valid("faces"), valid("closure")]).toEqual([false, true, false, false]);
  });
});

it("measures again what it has forgotten", () => {
  const { metrics, topologyOf } = workshop;
  const topology = topologyOf(solids.cylinder(2, 3));
  // Asked of the metrics, since the measures keep the volume with the shape and would not compute
  // it again.
  const volume = metrics.volume(topology);
  metrics.evict(0);
  expect(metrics.volume(topology)).toBe(volume);
});
