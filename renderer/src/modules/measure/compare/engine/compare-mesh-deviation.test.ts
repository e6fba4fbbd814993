/*
 * Tests the comparison engine on shapes whose deviations and volumes can be worked out by hand:
 * cubes, plates with a bore and rings. Bodies and meshes are built as lists of triangles, moved
 * into place and compared with few samples, so that a worst place has to be found by more than
 * luck. Further tests cover refused input, progress and cancelling, the division of heat meshes
 * and the welding beneath it all.
 */
import { describe, expect, it } from "vitest";

import { vecAdd, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { areaOf, pointOf, triangleCount, type IndexedMesh } from "#foundation/geometry/triangles/indexed-mesh.ts";
import {
  boxTriangles,
  drilledPlate,
  moved,
  soupMesh,
  torusTriangles,
  turned,
  type Triangle,
} from "#test/support/files/sample-meshes.ts";

import { compareMeshDeviation } from "./compare-mesh-deviation.ts";
import { subdivideForHeat } from "./subdivide-for-heat.ts";
import { indexSurface } from "./surface-index.ts";
import { weldExact } from "./weld-exact.ts";

type Options = Partial<Parameters<typeof compareMeshDeviation>[2]>;

const shifted = (triangles: readonly Triangle[], by: Vec3) => moved(triangles, (point) => vecAdd(point, by));
const compare = (body: readonly Triangle[], mesh: readonly Triangle[], options?: Options) =>
  compareMeshDeviation(soupMesh(body), soupMesh(mesh), { tolerance: 0.2, samples: 2000, ...options });
/**
 * The digits may be fractional: closeTo accepts a difference below half of 10 to the minus digits,
 * so 1.5 allows about 0.016.
 */
const near = (value: number, digits = 5) => expect.closeTo(value, digits);
/**
 * Centred on the origin with its underside at z = 0, to lie exactly where drilledPlate puts its
 * own.
 */
const plate = (thickness: number) => shifted(boxTriangles(200, 200, thickness), [-100, -100, 0]);
const totalArea = (mesh: IndexedMesh): number =>
  Array.from({ length: triangleCount(mesh) }, (_, triangle) => areaOf(mesh, triangle)).reduce((a, b) => a + b);

const CUBE = boxTriangles(10);
/**
 * Stands out by 0.25 mm on every side of CUBE.
 */
const LARGER = shifted(boxTriangles(10.5), [-0.25, -0.25, -0.25]);

/**
 * The body is three cubes long and the mesh covers only its first third, so deviations grow
 * towards the far end, up to 20 mm.
 */
const withSeed = (seed: number) => compare(boxTriangles(30, 10, 10), CUBE, { samples: 20_000, seed }).bodyToMesh;

describe("comparing a body with a mesh", () => {
  it("finds no fault with the same shape, however its triangles are turned", () => {
    const ring = shifted(torusTriangles(24), [300, 0, -300]);
    const result = compare(
      ring,
      ring.map((triangle, at) => (at % 3 === 0 ? turned(triangle) : triangle)),
    );
    expect(result).toMatchObject({ hausdorff: near(0, 9), iou: 1, score: 100, pass: true, meshClosed: true });
  });

  it("calls what the body has too much positive, in both directions", () => {
    // A corner stands out by 0.25 along all three axes, which makes 0.433 mm.
    const corner = 0.25 * Math.sqrt(3);
    // Every point of the cube's surface is 0.25 from the nearest face of the larger one, so all
    // these statistics agree. None is within 0.2, which brings the score to 0.
    const faces = { max: near(0.25), mean: near(0.25), rms: near(0.25), p95: near(0.25), within: 0, samples: 2000 };
    expect(compare(LARGER, CUBE)).toMatchObject({
      bodyToMesh: { max: near(corner), maxSigned: near(corner), maxAt: [-0.25, -0.25, -0.25] },
      meshToBody: { ...faces, meanSigned: near(0.25) },
      bodyVolume: near(10.5 ** 3),
      meshVolume: near(1000),
      pass: false,
      score: 0,
    });
    // With the roles swapped the body lacks material and the signs turn negative. The tolerance of
    // 0.44 lies just above the 0.433 of the corners.
    expect(compare(CUBE, LARGER, { tolerance: 0.44 })).toMatchObject({
      bodyToMesh: { meanSigned: near(-0.25) },
      meshToBody: { maxSigned: near(-corner) },
      pass: true,
    });
  });

  // The body's surface is 2 × 100 + 4 × 300 = 1400 mm². Within 0.2 of the cube lie 100 + 40 × 10.2
  // = 508 of it. The upper 5 % are 70 mm², less than the 100 of the far end, hence a percentile of
  // 20.
  it("spreads its samples by area, and the same way every time", () => {
    // One end and 10.2 mm of the four sides; the 5 % beyond the percentile lie in the other end.
    expect(withSeed(1)).toMatchObject({ within: near(508 / 1400, 1.7), p95: near(20) });
    // Seed 0 draws the same points as seed 1.
    expect(withSeed(0)).toEqual(withSeed(1));
    expect(withSeed(2)).not.toEqual(withSeed(1));
  });

  // The worst distance is the larger of half the thickness, on the wall, and the radius of 0.5, at
  // the centre of the hole. For 2 mm that is 1, for 0.3 mm it is 0.5. The first tolerance lies so
  // close below that a near miss would pass.
  it.each([
    ["the middle of the hole's wall", 2, 0.9, 1],
    ["the middle of a hole in a thin sheet", 0.3, 0.2, 0.5],
  ])("finds the worst place between its points: %s", (_, thickness, tolerance, worst) => {
    const result = compare(plate(thickness), drilledPlate(200, thickness, 0.5), { tolerance });
    expect(result).toMatchObject({ pass: false, hausdorff: near(worst, 1.5) });
  });

  // A hundred samples on more than 80,000 mm² will hardly ever hit the hole, which covers less
  // than 1 mm² of each face. Whichever side has the hole, the wall's middle has to be found: +1
  // where the body fills it, -1 where the body is the drilled one.
  it.each([1, 2, 3, 4, 5])("misses no hole of 1 mm in a large plate, with seed %i", (seed) => {
    const drilled = drilledPlate(200, 2, 0.5);
    const options = { seed, samples: 100 };
    expect(compare(plate(2), drilled, options)).toMatchObject({ pass: false, meshToBody: { maxSigned: near(1, 4) } });
    expect(compare(drilled, plate(2), options)).toMatchObject({ pass: false, bodyToMesh: { maxSigned: near(-1, 4) } });
  });

  // Half a cube in common is 500 of 1500 mm³, a third. The bore of radius 6 takes 36π of 400 mm².
  // The ring, with radii of 40 and 15, has a volume of 2π² × 40 × 15² = 18,000π², against 110 ×
  // 110 × 30 = 363,000 for its box.
  it.each([
    ["a cube moved by half", CUBE, shifted(CUBE, [5, 0, 0]), 1 / 3],
    ["cubes apart", CUBE, shifted(CUBE, [0, 20, 20]), 0],
    ["a bore", shifted(boxTriangles(20, 20, 5), [-10, -10, 0]), drilledPlate(20, 5, 6, 128), 1 - (36 * Math.PI) / 400],
    [
      "a ring in its box",
      torusTriangles(96),
      shifted(boxTriangles(110, 110, 30), [-55, -55, -15]),
      (18_000 * Math.PI ** 2) / 363_000,
    ],
  ])("estimates the common volume of %s", (_, body, mesh, iou) => {
    expect(compare(body, mesh, { iouResolution: 300, samples: 100 }).iou).toBeCloseTo(iou, 2);
  });

  // At 96 voxels along 200 mm a voxel measures about 2.1 mm, more than the plate's 0.8. The
  // repeated triangle puts a third one at its edges, and the dropped one leaves a hole. In all
  // four cases the score rests on the share within tolerance alone.
  it.each([
    [plate(0.8), plate(0.8), {}, "Not computed: thinner than a voxel"],
    [CUBE, CUBE, { iouResolution: 0 }, "Not computed (iouResolution 0)"],
    [CUBE, [...CUBE, ...CUBE.slice(-1)], {}, "Not computed: the mesh is not closed"],
    [CUBE.slice(1), CUBE.slice(1), {}, "Not computed: the body and the mesh are not closed"],
  ])("scores without the volume where it can't be had (%#)", (body, mesh, options, iouNote) => {
    expect(compare(body, mesh, options)).toMatchObject({ iou: null, iouVoxel: null, iouNote, score: 100 });
  });

  // The scan is the cube's top face, lifted by 0.1. The underside is 10.1 away from it and lies
  // behind its normals, hence the minus. Within 0.2 of it are the top and 0.1 mm of the four
  // sides: 104 of 600 mm², a coverage of 0.17.
  it("holds only a partial scan against the body, and signs an open mesh by its normals", () => {
    const top = shifted(CUBE.slice(-2), [0, 0, 0.1]);
    expect(compare(CUBE, top)).toMatchObject({ pass: false, bodyToMesh: { maxSigned: near(-10.1) } });
    expect(compare(CUBE, top, { scanMode: true })).toMatchObject({
      pass: true,
      score: 100,
      coverage: near(0.17, 1.5),
      iou: null,
    });
  });

  it.each([
    [CUBE, CUBE, 0, "The tolerance must be a positive number of millimetres"],
    [CUBE, CUBE, Infinity, "The tolerance must be a positive number of millimetres"],
    [[], [], 1, "The body has no triangles"],
    [CUBE, [], 1, "The mesh has no triangles"],
  ])("refuses what it can't compare (%#)", (body, mesh, tolerance, message) => {
    expect(() => compare(body, mesh, { tolerance })).toThrow(message);
  });

  it("tells its progress in order, and stops when it is cancelled", () => {
    const fractions: number[] = [];
    compare(CUBE, LARGER, {
      bodyHeatmap: soupMesh(CUBE),
      meshHeatmap: true,
      onProgress: (fraction) => void fractions.push(fraction),
    });
    // Equal to its sorted copy, so the progress never goes back.
    expect(fractions).toEqual(fractions.toSorted((a, b) => a - b));
    expect(fractions.at(-1)).toBe(1);
    const signal = { aborted: false };
    // The comparison doesn't return before it ends, so the signal is set from inside its own
    // progress callback.
    const onProgress = (fraction: number) => void (signal.aborted = fraction > 0.2);
    expect(() => compare(CUBE, CUBE, { signal, onProgress })).toThrow("cancelled");
  });
});

describe("heat meshes", () => {
  // The hole's centre is at (0.7, 0.8), off the plate's own centre at (0.6, 0.7). On either face a
  // vertex at distance d from the hole's centre is 0.5 - d from the rim, so a value of 0.4 or more
  // means d is at most 0.1. The limit of 0.11 leaves a little room for rounding.
  it("have a vertex in a hole that is far smaller than their triangles", () => {
    const drilled = shifted(drilledPlate(200, 2, 0.5), [0.7, 0.8, 0]);
    const body = soupMesh(shifted(plate(2), [0.6, 0.7, 0]));
    const options = { tolerance: 0.2, samples: 100, heatEdge: "auto", bodyHeatmap: body } as const;
    const { bodyHeatMesh = body, bodyVertexDeviation = [] } = compareMeshDeviation(body, soupMesh(drilled), options);
    const red = [...bodyVertexDeviation].flatMap((value, vertex) =>
      value >= 0.4 ? [pointOf(bodyHeatMesh, vertex)] : [],
    );
    expect(new Set(red.map((point) => point[2]))).toEqual(new Set([0, 2]));
    for (const [x, y] of red) expect(Math.hypot(x - 0.7, y - 0.8)).toBeLessThan(0.11);
  });

  it("are divided without cracks, and by whole passes only", () => {
    const box = soupMesh(boxTriangles(30, 7, 2));
    const fine = subdivideForHeat(box, 1.5);
    expect(indexSurface(fine).closed).toBe(true);
    expect(totalArea(fine)).toBeCloseTo(totalArea(box), 3);
    expect(subdivideForHeat(fine, 1.5)).toEqual(fine);
    // A limit of 200 triangles stops the division early. The surface has to be closed even then,
    // as a pass done halfway would leave cracks.
    const capped = subdivideForHeat(box, 1.5, 200);
    expect(triangleCount(capped)).toBeLessThanOrEqual(200);
    expect(indexSurface(capped).closed).toBe(true);
  });
});

// 1 + 2 ** -23 is the next 32-bit float after 1, so the second point differs by the least possible
// step and keeps an id of its own. The extra triangle has two equal corners and no area, and
// mustn't count when the edges are paired.
it("welds -0 with 0 but nothing that differs, and closes a surface despite a collapsed triangle", () => {
  expect([...weldExact(Float32Array.of(0, 1, 2, 0, 1 + 2 ** -23, 2, -0, 1, 2)).ids]).toEqual([0, 1, 0]);
  expect(
    indexSurface(
      soupMesh([
        ...CUBE,
        [
          [0, 0, 0],
          [0, 0, 0],
          [10, 0, 0],
        ],
      ]),
    ).closed,
  ).toBe(true);
});
