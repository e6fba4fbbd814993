/*
 * Tests chamfers, hollowing, offsets and fillets on a plate of 40 by 30 by 10 with one corner at
 * the origin, and on a few solids made for hard cases. Edges and faces are picked by where they
 * lie or look, because their order in a shape says nothing to a reader. Results are measured by
 * volume or, for fillets, by how far the surface has drawn back from the former sharp edge.
 * Several tests provoke a failure and then use the library again.
 */
import { beforeAll, describe, expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { describeEdge } from "#kernel/library/geometry/edge-geometry.ts";
import { pointToShapeDistance } from "#kernel/library/geometry/shape-distance.ts";
import type { Oc, TopoDS_Edge, TopoDS_Face, TopoDS_Shape } from "#kernel/library/oc.ts";
import { edgesOf, facesOf } from "#kernel/library/shapes.ts";
import { isValidShape } from "#kernel/library/valid-shape.ts";
import { describeFace } from "#kernel/naming/describe-face.ts";
import { GrowingModel } from "#test/support/kernel/growing-model.ts";
import { loadKernelLibrary } from "#test/support/kernel/kernel-library.ts";
import { solidMaker } from "#test/support/kernel/kernel-solids.ts";
import { partStep } from "#test/support/kernel/maker-steps.ts";
import { rounded } from "#test/support/values/rounded.ts";

import { filletOrChamferWithHistory, type EdgeBlendOptions } from "./fillet-chamfer.ts";
import { offsetShapeByJoin } from "./offset-shape.ts";
import { thickSolidWithHistory } from "./thick-solid.ts";

let oc: Oc;
let make: ReturnType<typeof solidMaker>;
let plate: TopoDS_Shape;
// The tables of it.each are built before this runs, so they can't use the plate directly; that is
// why the chamfer options are functions.
beforeAll(async () => {
  oc = await loadKernelLibrary();
  make = solidMaker(oc);
  plate = make.box([40, 30, 10]);
});

const volumeOf = (shape: TopoDS_Shape): number => {
  const properties = new oc.GProp_GProps();
  oc.BRepGProp.VolumeProperties(shape, properties, false, false, false);
  return properties.Mass();
};
/**
 * Midpoints tell the edges of these solids apart. A missing edge throws, so finding one is a check
 * in itself.
 */
const edgeAt = (shape: TopoDS_Shape, ...midpoint: Vec3): TopoDS_Edge => {
  const edge = edgesOf(oc, shape).find((candidate) => {
    const { midpoint: at } = describeEdge(oc, candidate);
    return Math.hypot(...at.map((value, axis) => value - (midpoint[axis] ?? 0))) < 1e-6;
  });
  if (!edge) throw new Error(`no edge at ${midpoint.join()}`);
  return edge;
};
/**
 * Comparing as text makes -0 and 0 equal, which toEqual would not. Of several faces with the same
 * normal, the first is taken.
 */
const faceLooking = (shape: TopoDS_Shape, ...normal: Vec3): TopoDS_Face => {
  const face = facesOf(oc, shape).find((one) => String(rounded(describeFace(oc, one).normal)) === String(normal));
  if (!face) throw new Error(`no face looks to ${normal.join()}`);
  return face;
};

describe("chamfers", () => {
  // The last column is the area of the triangle cut off along the 40 long edge. An angle of
  // atan(2) makes the second side 2 · 2 = 4, so the volume is 12000 - 40 · 4 = 11840. Without a
  // face to measure from, the angle has no effect and both sides are 2.
  it.each<[string, (front: TopoDS_Face) => EdgeBlendOptions, bevel: number]>([
    ["one distance", () => ({}), (2 * 2) / 2],
    ["two distances", (front) => ({ chamfer: "twoDistances", faces: [front], size2: 3 }), (2 * 3) / 2],
    ["an angle", (front) => ({ chamfer: "distanceAngle", faces: [front], angle: Math.atan(2) }), (2 * 4) / 2],
    ["an angle from no face", () => ({ chamfer: "distanceAngle", angle: Math.atan(2) }), (2 * 2) / 2],
  ])("take away what %s asks for", (_case, options, bevel) => {
    const front = faceLooking(plate, 0, -1, 0);
    const { shape } = filletOrChamferWithHistory(oc, "chamfer", plate, [edgeAt(plate, 20, 0, 10)], 2, options(front));
    expect(volumeOf(shape)).toBeCloseTo(12_000 - 40 * bevel, 6);
  });

  it("measure the first distance along the given face", () => {
    const options = { chamfer: "twoDistances", faces: [faceLooking(plate, 0, -1, 0)], size2: 3 } as const;
    const { shape } = filletOrChamferWithHistory(oc, "chamfer", plate, [edgeAt(plate, 20, 0, 10)], 2, options);
    // The distance of 2 runs down the front from z = 10 to 8. Were the two distances swapped, the
    // border would lie at z = 7 and edgeAt would throw.
    expect(rounded(describeEdge(oc, edgeAt(shape, 20, 0, 8)).length)).toBe(40);
  });
});

function fillet(...input: readonly [TopoDS_Shape, readonly TopoDS_Edge[], number, EdgeBlendOptions]): TopoDS_Shape {
  const { shape } = filletOrChamferWithHistory(oc, "fillet", ...input);
  expect(isValidShape(oc, shape)).toBe(true);
  return shape;
}

/** The radii of the roundings that took away these points of right-angled edges. */
const radiiAt = (shape: TopoDS_Shape, xs: readonly number[], ys: readonly number[], z: number) =>
  xs.map((x, index) => pointToShapeDistance(oc, [x, ys[index] ?? 0, z], shape) / (Math.SQRT2 - 1));

describe("offsets", () => {
  it.each([
    ["inwards", false, 12_000 - 36 * 26 * 8],
    // Corners of the outer walls stay sharp.
    ["outwards", true, 44 * 34 * 12 - 12_000],
  ])("hollow a solid %s", (_case, outward, volume) => {
    // The top is left open. Inwards, walls of 2 leave a hollow of 36 · 26 · 8, so 4512 remains;
    // outwards, the plate itself becomes the hollow of a block of 44 · 34 · 12, which leaves 5952.
    const { shape, history } = thickSolidWithHistory(oc, plate, [faceLooking(plate, 0, 0, 1)], 2, outward);
    expect([shape.ShapeType(), volumeOf(shape)]).toEqual(["TopAbs_SOLID", expect.closeTo(volume, 6)]);
    expect(history.generated(faceLooking(plate, 0, 0, -1))).toHaveLength(1);
  });

  it("grow a solid with sharp corners", () => {
    // Each side moves out by 1, so every measure grows by 2; rounded corners would give less than
    // 42 · 32 · 12 = 16128.
    const { shape } = offsetShapeByJoin(oc, plate, 1);
    expect([shape.ShapeType(), volumeOf(shape)]).toEqual(["TopAbs_SOLID", expect.closeTo(42 * 32 * 12, 6)]);
  });
});

describe("fillets", () => {
  it("leave the library as it was where they crash it", () => {
    const model = new GrowingModel(partStep("fastener", { part: "nut", size: "M3", thread: "modelled" }));
    const nut = model.body("p");
    const round = (key: string): TopoDS_Shape => {
      const edge = model.context.topologyOf(nut.shape).edges[model.context.edgeKeysOf(nut).indexOf(key)];
      return fillet(nut.shape, edge ? [edge] : [], 0.5, { mayCrash: true });
    };
    // The good edge is rounded once before the crash to have a volume to compare with. Afterwards
    // both the nut and the same rounding must give exactly these numbers again.
    const [before, expected] = [volumeOf(nut.shape), volumeOf(round("p:bottom|p:chamfer#2"))];
    expect(() => round("p:bottom|p:chamfer#1")).toThrow("The CAD library can't do this");
    expect([volumeOf(nut.shape), volumeOf(round("p:bottom|p:chamfer#2"))]).toEqual([before, expected]);
  });

  it("round only edges with a radius of their own, be it one that changes along the edge", () => {
    // The general radius of 9 must not show anywhere: the second edge has no radius of its own and
    // stays sharp, and the third swells from 1 to 3 at its middle.
    const edges = [edgeAt(plate, 20, 0, 10), edgeAt(plate, 20, 30, 10), edgeAt(plate, 20, 0, 0)];
    const bulge = [0, 0.5, 1].map((at) => [at, at === 0.5 ? 3 : 1] as const);
    const shape = fillet(plate, edges, 9, { radii: [2, undefined, bulge] });
    // A point on the former edge lies r · √2 from the axis of the rounding, and so r · (√2 - 1)
    // from its surface. For a radius of 3 that is about 1.243, which radiiAt turns back into 3.
    const radii = [...radiiAt(shape, [10, 20], [0, 30], 10), ...radiiAt(shape, [0, 20, 40], [0, 0, 0], 0)];
    expect(radii.map((radius) => Math.round(radius * 100) / 100)).toEqual([2, 0, 1, 3, 1]);
  });

  it("change from the first to the second radius along a whole chain of tangent edges", () => {
    // Rounding the upright edge joins the top edges by an arc: one straight part now runs from x =
    // 8 to 40, the other from y = 8 to 30.
    const body = fillet(plate, [edgeAt(plate, 0, 0, 5)], 8, {});
    const chain = [edgeAt(body, 24, 0, 10), edgeAt(body, 0, 19, 10)];
    // One edge of the chain must give the same as two, since the fillet spreads to the tangent
    // neighbours.
    for (const edges of [chain, chain.slice(0, 1)]) {
      const shape = fillet(body, edges, 1, { size2: 3 });
      const radii = radiiAt(shape, [40, 24, 8, 0, 0, 0], [0, 0, 0, 8, 19, 30], 10);
      const rising = radii.toSorted((a, b) => a - b);
      // The chain runs as the edge that was added first.
      expect([radii, radii.toReversed()]).toContainEqual(rising);
      expect([rising[0], rising.at(-1)]).toEqual([expect.closeTo(1, 3), expect.closeTo(3, 3)]);
    }
  });

  it("reach the second radius halfway round a closed chain", () => {
    const corners = edgesOf(oc, plate).filter((edge) => describeEdge(oc, edge).midpoint[2] === 5);
    const body = fillet(plate, corners, 8, {});
    const looped = fillet(body, [edgeAt(body, 20, 0, 10)], 1, { size2: 3 });
    // The points are the ends of the straight parts, in order round the plate, so the one four
    // places on lies opposite. Where the chain starts isn't fixed, so the smallest radius marks
    // it.
    const radii = radiiAt(looped, [8, 32, 40, 40, 32, 8, 0, 0], [0, 0, 8, 22, 30, 30, 22, 8], 10);
    const start = radii.indexOf(Math.min(...radii));
    expect([radii[start], radii[(start + 4) % 8]]).toEqual([expect.closeTo(1, 1), expect.closeTo(3, 1)]);

    // Here a single circular edge is the whole chain. It begins at x = 20, and its midpoint is at
    // x = -20.
    const post = make.cylinder(20, 10);
    const rimmed = fillet(post, [edgeAt(post, -20, 0, 10)], 1, { size2: 3 });
    expect(radiiAt(rimmed, [20, -20], [0, 0], 10)).toEqual([expect.closeTo(1, 1), expect.closeTo(3, 1)]);
  });

  it("fail in words where there is no room", () => {
    expect(() => fillet(plate, [edgeAt(plate, 20, 0, 10)], 40, {})).toThrow("Fillet could not be built");
  });

  it("survive a corner that they can't fill", () => {
    const shelf = make.fuse(make.box([15, 9, 4]), make.box([14, 20, 14], [9, 4, -8]));
    // Both are inner edges that meet at (9, 4, 4), below a wall only 2 high. Rounding them adds
    // material, hence the greater volume below.
    const corner = [edgeAt(shelf, 9, 6.5, 4), edgeAt(shelf, 12, 4, 4)];
    expect(() => fillet(shelf, corner, 1, { size2: 4 })).toThrow("Fillet could not be built");
    expect(volumeOf(fillet(shelf, corner, 1, {}))).toBeGreaterThan(volumeOf(shelf));
  });

  it("survive edges that they use up", () => {
    const outline: readonly (readonly [number, number])[] = [
      [9.9, 0],
      [9.5, 9.5],
      [0, 12.7],
      [-7.7, 7.7],
      [-7.6, 0],
      [-5.4, -5.4],
      [0, -15.9],
      [7.1, -7.1],
    ];
    const block = make.prism(outline, 7);
    const edges = [edgeAt(block, -2.7, -10.65, 7), edgeAt(block, -7.65, 3.85, 0), edgeAt(block, 8.5, -3.55, 7)];
    // Called without the fillet helper, which would also demand a valid shape; here it only
    // matters that nothing is thrown.
    expect(() => filletOrChamferWithHistory(oc, "fillet", block, edges, 10, { size2: 3 })).not.toThrow();
  });
});
