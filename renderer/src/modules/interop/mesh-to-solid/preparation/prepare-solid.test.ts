/*
 * Sends whole triangle soups through the preparation and checks face counts, volumes, the repair
 * report and the wording of results and refusals. The samples are boxes, a drilled plate, open
 * height fields, prisms and a few surfaces that can't bound a solid; the cases turn, drop, double
 * or move some of their triangles. Expected numbers mostly follow from the shape, so a change to a
 * sample changes them too.
 */
import { expect, it } from "vitest";

import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { vecAdd, vecMidpoint, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { axisAngleMatrix, transformPointBy } from "#foundation/geometry/placement.ts";
import { areaOf, normalOf } from "#foundation/geometry/triangles/indexed-mesh.ts";
import { signedVolume } from "#foundation/geometry/triangles/mesh-volume.ts";
import {
  boxTriangles,
  drilledPlate,
  moved,
  soupOf,
  torusTriangles,
  turned,
  type Triangle,
} from "#test/support/files/sample-meshes.ts";

import { describeMeshSolidResult } from "../result-words.ts";

import { MESH_TO_SOLID_DEFAULTS, type MeshSolidRequest } from "./mesh-solid-preparation.ts";
import { prepareSolidRequest } from "./prepare-solid.ts";

const prepare = (triangles: readonly Triangle[], request: Partial<MeshSolidRequest> = {}) =>
  prepareSolidRequest(soupOf(triangles), { ...MESH_TO_SOLID_DEFAULTS, ...request });

const shifted = (triangles: readonly Triangle[], by: Vec3) => moved(triangles, (point) => vecAdd(point, by));

/**
 * The volume is 10.1 * 20 * 30 = 6060. The shift keeps the box away from the origin, with
 * coordinates that single precision can't hold exactly.
 */
const BOX = shifted(boxTriangles(10.1, 20, 30), [-0.3, 0, 7.7]);
const PLATE = drilledPlate(40, 10, 5);
/**
 * Two triangles that touch nothing else and have open sides.
 */
const CRUMB = shifted(boxTriangles(1).slice(0, 2), [50, 0, 0]);
/**
 * Stands on one edge of the box: its first two corners are corners of the box, the third hangs
 * free.
 */
const FIN: Triangle = [
  [-0.3, 0, 7.7],
  [-0.3, 20, 7.7],
  [-9, 0, 0],
];
/**
 * Two of its corners are 1e-7 apart, less than a step of the welding grid at this size, so they
 * become one vertex and the triangle counts as degenerate.
 */
const SLIVER: Triangle = [
  [-0.3, 0, 7.7],
  [-0.3, 1e-7, 7.7],
  [-0.3, 20, 7.7],
];

// The first triangle sets the direction for the others. When it is the one that is turned, the 11
// good ones are flipped to match it, and the negative volume then reverses the whole box.
it.each([
  ["clean", BOX, ""],
  ["inside out", BOX.map(turned), " (inside-out mesh reversed)"],
  ["with one turned", BOX.map((t, n) => (n === 5 ? turned(t) : t)), " (1 flipped triangle re-oriented)"],
  [
    "with the first turned",
    BOX.map((t, n) => (n === 0 ? turned(t) : t)),
    " (11 flipped triangles re-oriented, inside-out mesh reversed)",
  ],
  ["without its top", BOX.slice(0, 10), " (filled 1 hole (largest 4 edges))"],
  [
    "with rubbish",
    [...BOX, ...BOX.slice(0, 2), FIN, turned(FIN), SLIVER],
    " (1 degenerate triangle dropped, removed 2 duplicate triangles, removed 1 zero-thickness fin)",
  ],
])("makes six faces of a box %s", (_, triangles, remarks) => {
  const prepared = prepare(triangles);
  expect(describeMeshSolidResult(prepared)).toBe(`12 triangles → 6 faces${remarks}`);
  expect(signedVolume(prepared.mesh)).toBeCloseTo(6060, 2);
  expect(prepared.check.volume).toBeCloseTo(6060, 2);
});

it("finds the hole of a tilted plate, and drops a crumb beside it", () => {
  const tilt = { m: axisAngleMatrix([1, 2, 3], 0.7), t: [100, -40, 3] } as const;
  const tilted = moved([...PLATE, ...CRUMB], (point) => transformPointBy(tilt, point));
  const prepared = prepare(tilted);
  // The radius and length survive the tilt up to the rounding of single precision, hence the loose
  // comparison.
  const hole = { kind: "hole", radius: expect.closeTo(5, 4), length: expect.closeTo(10, 4) };
  expect(prepared.report.cylinders).toMatchObject([hole]);
  expect(prepared.report.cylinderTriangles).toHaveLength(64);
  // The crumb is 2 of 258 triangles, below the share of one in a hundred that makes an open
  // fragment debris.
  expect(describeMeshSolidResult(prepared)).toContain(
    "256 triangles → 7 faces, 1 round hole made exact (dropped 1 loose fragment (2 triangles)",
  );
  // Without cylinders the 64 triangles of the wall stay 32 flat strips: 6 + 32 = 38 faces instead
  // of 6 + 1.
  expect(prepare(tilted, { cylinders: false }).check.faces).toBe(38);
});

// The point is lifted by 0.002, which is less than the automatic tolerance of about 0.0057.
// Without a tolerance nothing is snapped, and the dent breaks its plane into more faces.
it("flattens a dent within the tolerance, and only then", () => {
  const dented = moved(PLATE, ([x, y, z]) => [x, y, x === 20 && y === 0 && z === 10 ? 10.002 : z]);
  const { check, report, options } = prepare(dented);
  expect(options.planarTolerance).toBeCloseTo(0.005_745, 6);
  expect([check.faces, report.snap?.maxMove]).toEqual([7, expect.closeTo(0.002, 3)]);
  expect(prepare(dented, { planarTolerance: null }).check.faces).toBeGreaterThan(7);
});

// The neighbour across keeps the undivided side, so three edges are open: the two halves and the
// whole. One triangle without area closes them, which makes 11 + 2 + 1 = 14.
it("closes the seam at a corner that lies in the middle of a side", () => {
  const [[a, b, c] = FIN, ...others] = boxTriangles(10, 20, 30);
  const middle = vecMidpoint(a, b);
  const prepared = prepare([[a, middle, c], [middle, b, c], ...others]);
  expect(describeMeshSolidResult(prepared)).toBe("14 triangles → 6 faces (filled 1 hole (largest 3 edges))");
});

/** A square of 6 by 6. */
function scanned(height: (x: number, y: number) => number): Triangle[] {
  const at = (x: number, y: number): Vec3 => [x, y, height(x, y)];
  return Array.from({ length: 36 }, (_, n) => [n % 6, Math.floor(n / 6)] as const).flatMap(([x, y]): Triangle[] => [
    [at(x, y), at(x + 1, y), at(x, y + 1)],
    [at(x + 1, y), at(x + 1, y + 1), at(x, y + 1)],
  ]);
}

/**
 * Its rim lies at height zero. Each inner point adds its height to the volume, so the sum is (0.5
 * + 0.866 + 1 + 0.866 + 0.5) squared, about 13.93.
 */
const HILL = scanned((x, y) => Math.sin((Math.PI * x) / 6) * Math.sin((Math.PI * y) / 6));

it.each([
  ["whose corners have an edge across them already", HILL],
  ["that is inside out", HILL.map(turned)],
])("closes a scanned hill %s", (_, triangles) => {
  const { check, report } = prepare(triangles);
  // A rim of 24 edges takes 24 - 2 = 22 triangles when no vertex is added.
  expect(report.repair).toMatchObject({ holesFilled: 1, largestHole: 24, addedTriangles: 22, addedVertices: 0 });
  expect(check.volume).toBeCloseTo(13.93, 2);
});

// A flat cap won't do here: the valleys reach below the rim, and the cap of the table would lie
// against the table itself.
it.each<[string, (x: number, y: number) => number, volume: number]>([
  ["a landscape with valleys below its sloping rim", (x) => Math.sin((Math.PI * x) / 3) + x / 10, 33.79],
  ["a thing on its table", (x, y) => (x === 3 && y === 3 ? 2 : 0), 8.28],
])("puts %s on a floor", (_, height, volume) => {
  const { check, report } = prepare(scanned(height));
  // Walls of two triangles for each of the 24 rim edges and a floor of 22 make 48 + 22 = 70, on 24
  // new vertices.
  expect(report.repair).toMatchObject({ holesFilled: 1, largestHole: 24, addedTriangles: 70, addedVertices: 24 });
  expect(check.volume).toBeCloseTo(volume, 2);
});

// One inner point dips below the rim, so the hill gets a floor as well. Both windings must lead to
// the same solid, with the volume measured as positive.
it("stands a noisy hill that was scanned inside out the right way up", () => {
  const noisy = moved(HILL, ([x, y, z]) => [x, y, x === 1 && y === 1 ? -0.1 : z]);
  const [outside, inside] = [noisy, noisy.map(turned)].map((triangles) => prepare(triangles));
  expect(outside?.report.repair?.addedVertices).toBe(24);
  expect(inside?.check).toMatchObject({ inverted: true, volume: expect.closeTo(outside?.check.volume ?? 0, 2) });
});

/** As high as 5. The ground lists its triangles by the numbers of their corners. */
function prism(outline: readonly Vec2[], ground: readonly Vec3[]): Triangle[] {
  // The remainder lets the last wall end at the first corner again.
  const at = (corner: number, z: number): Vec3 => [...(outline[corner % outline.length] ?? [0, 0]), z];
  const walls = outline.flatMap((_, n): Triangle[] => [
    [at(n, 0), at(n + 1, 0), at(n + 1, 5)],
    [at(n, 0), at(n + 1, 5), at(n, 5)],
  ]);
  // The ground triangles run counter-clockwise seen from above, as the outline does. They serve
  // the lid as they are and are turned for the bottom, so that both face outwards.
  const lid = (z: number) => ground.map(([a, b, c]): Triangle => [at(a, z), at(b, z), at(c, z)]);
  return [...lid(0).map(turned), ...lid(5), ...walls];
}

/**
 * The second corner is 0.001 off the line between its neighbours. Once that wall is straight, the
 * ground triangle 0, 1, 2 has no area left.
 */
const BENT: readonly Vec2[] = [
  [0, 0],
  [10, -0.001],
  [20, 0],
  [20, 10],
  [0, 10],
];
/** The inner corner lies near the line between the second corner and the last. */
const notched = (innerCorner: number): readonly Vec2[] => [
  [0, 0],
  [20, 0],
  [20, 5],
  [15, 4.995],
  [10, innerCorner],
  [10, 20],
  [0, 20],
  [0, 10],
];
/**
 * The first triangle is the critical one. The line from corner 7 to corner 1 passes the inner
 * corner at height 5: with 5.001 the triangle has a tiny area, with 5 none, and straightening the
 * wall pulls the corner below the line.
 */
const NOTCHED_GROUND: readonly Vec3[] = [
  [0, 1, 7],
  [7, 1, 4],
  [1, 2, 3],
  [1, 3, 4],
  [7, 4, 5],
  [7, 5, 6],
];

it.each<[string, faces: number, outline: readonly Vec2[], ground: readonly Vec3[]]>([
  ["triangle without area", 6, BENT, [2, 3, 4].map((n) => [0, n - 1, n])],
  ["triangle that turned over", 8, notched(5.001), NOTCHED_GROUND],
  ["triangle that had no area and now looks back", 8, notched(5), NOTCHED_GROUND],
])("leaves no %s beside a wall that it straightens", (_, faces, outline, ground) => {
  const { check, mesh } = prepare(prism(outline, ground), { planarTolerance: 0.02 });
  expect(check.faces).toBe(faces);
  const areas = Array.from({ length: check.triangles }, (__, triangle) => areaOf(mesh, triangle));
  expect(Math.min(...areas)).toBeGreaterThan(1);
  // As many triangles look up as the ground has, so none was lost or left face down.
  expect(areas.filter((__, triangle) => normalOf(mesh, triangle)[2] > 0.9)).toHaveLength(ground.length);
});

/** The smallest one, of five triangles. */
const onHelix = (n: number): Vec3 => [n % 5, (n % 5) ** 2, (n % 5) ** 3];
/**
 * Each triangle runs along the side it shares with the next in the same direction as that one, so
 * signs would have to alternate around the ring, which five can't do.
 */
const MOEBIUS = [0, 1, 2, 3, 4].map((n): Triangle => [onHelix(n), onHelix(n + 1), onHelix(n + 2)]);

// The messages are matched in part. Samples are functions, so that the large ones are built when
// their case runs. The crumb is not dropped beside the box, as 2 of 14 triangles are too many for
// debris. The first torus has 2 * 174 * 174 = 60,552 triangles.
it.each<[string, () => readonly Triangle[], Partial<MeshSolidRequest>?]>([
  ["fewer than 4 triangles", () => BOX.slice(0, 3)],
  ["surface: 4 open edges (holes). Turn on Repair to fill holes", () => BOX.slice(0, 10), { repair: false }],
  ["surface: 2 open edges (holes) and 1 edge shared by more than two triangles. Edges shared", () => [...BOX, FIN]],
  ["has 2 separate closed parts;", () => [...BOX, ...shifted(BOX, [50, 0, 0])]],
  ["has 2 separate parts;", () => [...BOX, ...CRUMB]],
  ["not orientable", () => MOEBIUS],
  ["holes that could not be filled", () => PLATE.filter((_, n) => n !== 0 && n !== 8)],
  ["encloses no volume", () => moved(PLATE, ([x, y, z]) => [x + z, y, 0])],
  ["The mesh has 60,552 triangles; mesh to solid supports up to 60,000", () => torusTriangles(174)],
  ["faces (curved surfaces stay faceted", () => torusTriangles(80), { planarTolerance: null, cylinders: false }],
])("refuses: %s", { timeout: 60_000 }, (message, triangles, request) => {
  expect(() => prepare(triangles(), request)).toThrow(message);
});
