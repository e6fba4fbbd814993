/*
 * Checks evaluateRelief against a plain cut, in which the engine intersects the whole grid with
 * the extruded outline. The outlines range from rings and random scribbles to rectangles on the
 * border or far around it, and each is tried with a flat and a wavy surface. Besides equal
 * volumes, the edges of the mesh must pair up. The other tests cover unknown heights on a tiny
 * grid and an outline that runs along samples.
 */
import { expect, it } from "vitest";

import { seededRandom } from "#foundation/basics/math/seeded-random.ts";
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { signedVolume } from "#foundation/geometry/triangles/mesh-volume.ts";
import { principalPlaneFrame } from "#foundation/model/references/plane-frame.ts";
import { reliefOf, roundLoop } from "#test/support/values/reliefs.ts";

import { rectangleLoop } from "../grid/grid-extent.ts";
import { combineMeshes } from "../jobs/combine-meshes.ts";
import type { Loops, Relief } from "../relief.ts";

import { evaluateRelief } from "./evaluate-relief.ts";
import { reliefGridMesh } from "./grid-mesh.ts";
import { closedSolidFromMesh, crossSectionOf, withMeshEngine } from "./mesh-engine.ts";

/**
 * The scribbles draw from this one sequence in turn, so an extra draw changes the points of those
 * after it.
 */
const random = seededRandom(7);
const scribble = (): readonly Vec2[] => Array.from({ length: 7 }, () => [random() * 70 - 5, random() * 60 - 5]);

const OUTLINES: readonly (readonly [string, Loops])[] = [
  ["a ring", [roundLoop(30, 25, 22), roundLoop(28, 25, 6)]],
  ["sides on samples", [rectangleLoop([5, 5, 50, 40])]],
  [
    "sides on diagonals",
    [
      [
        [30, 2],
        [52, 24],
        [30, 46],
        [8, 24],
      ],
    ],
  ],
  ["the grid's own border", [rectangleLoop([0, 0, 59, 49])]],
  ["beyond the grid", [roundLoop(10, 10, 40)]],
  ["far around the grid", [rectangleLoop([-1e4, -1e4, 1e4, 1e4])]],
  ["two islands, one too small for inner cells", [roundLoop(15, 15, 12), roundLoop(45, 40, 1.5)]],
  ...[1, 2, 3, 4].map((number) => [`scribble ${number}`, [scribble()]] as const),
];

/** The engine cuts the whole grid. */
const plainVolume = (relief: Relief): Promise<number> =>
  withMeshEngine((engine) => {
    // Centred, so it reaches from -50 to 50 and encloses the heights used here on both sides.
    const prism = engine.own(crossSectionOf(engine, relief.outline).extrude(100, 0, 0, [1, 1], true));
    return engine.own(closedSolidFromMesh(engine, reliefGridMesh(relief, relief.base)).intersect(prism)).volume();
  });

it.each(OUTLINES)(
  "is closed and has the volume of a plain cut, also after a boolean: %s",
  async (_, outline) => {
    const surfaces = [() => 1, (i: number, j: number) => 5 * Math.sin(i / 3) * Math.cos(j / 2)];
    const cases = surfaces.map(async (surface, index) => {
      const relief = reliefOf(60, 50, surface, { outline, frame: principalPlaneFrame(index ? "XZ" : "XY", 3) });
      const { mesh, evaluation } = await evaluateRelief(relief);
      const volume = await plainVolume(relief);
      expect(evaluation.volume / volume).toBeCloseTo(1, 5);
      expect(signedVolume(mesh) / volume).toBeCloseTo(1, 5);
      const copy = await combineMeshes({ add: [{ ...mesh, label: "relief", offset: [0, 0, 0] }], subtract: [] });
      expect(copy.volume / volume).toBeCloseTo(1, 5);

      // Edges are compared by place, because top, walls and back have separate vertices and the
      // creases would look open by number.
      const point = (at: number): string =>
        mesh.positions
          .subarray(3 * (mesh.indices[at] ?? 0))
          .subarray(0, 3)
          .join();
      const edges = Array.from(mesh.indices, (__, at) => [point(at), point(at % 3 === 2 ? at - 2 : at + 1)]);
      const [forwards, backwards] = [edges.map(([a, b]) => `${a} ${b}`), edges.map(([a, b]) => `${b} ${a}`)];
      // In a closed mesh, an edge is run as often one way as the other, so both sorted lists are
      // the same.
      expect(forwards.toSorted().join() === backwards.toSorted().join()).toBe(true);
    });
    await Promise.all(cases);
  },
  60_000,
);

it("shows unknown samples at 0, keeps the top above the back, and lets normals point outwards", async () => {
  const relief = reliefOf(2, 2, (i, j) => (i + j === 0 ? -7 : NaN), { frame: principalPlaneFrame("XZ", 10) });
  // Two triangles on top and three for each of the 4 border samples make 14. The height of -7 lies
  // below the back and is raised in the mesh, yet the minimum reports it as given.
  expect((await evaluateRelief(relief)).evaluation).toMatchObject({ triangles: 14, clamped: 1, unknown: 3, min: -7 });
  const { mesh } = await evaluateRelief({ ...relief, heights: new Float32Array(4).fill(NaN) });
  // Unknown samples stand at 0, which this frame puts at 10 in the world; the back lies 4 lower.
  expect([mesh.min, mesh.max]).toEqual([
    [0, 6, 0],
    [1, 10, 1],
  ]);
  expect([...mesh.normals.subarray(0, 3), ...mesh.positions.subarray(0, 3)]).toEqual([0, 1, 0, 0, 10, 0]);
});

const onSample = (sample: number): number => -6 + sample * 0.3;

it("stays whole where the engine merges level triangles far from the outline", async () => {
  const outline = [
    rectangleLoop([onSample(4), onSample(0), onSample(39), onSample(-2)]),
    rectangleLoop([onSample(14), onSample(38), onSample(41), onSample(19)]),
  ];
  // Up to column 20 the samples lie below the back at -1.1, so they are raised to 0.01 - 1.1 =
  // -1.09. That leaves a level sheet only 0.01 thick beside the higher part.
  const relief = reliefOf(40, 40, (i) => (i > 20 ? 3 : -9), { px: 0.3, u0: -6, v0: -6, base: 1.1, outline });
  expect((await evaluateRelief(relief)).evaluation.volume).toBeCloseTo(await plainVolume(relief), 3);
});
