/*
 * Checks by volume that overlapping, nested and inside-out shells of one mesh are counted once,
 * whether added or cut away, and that thin leftovers of a cut are dropped.
 */
import { expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { boxTriangles, moved, soupMesh, turned, type Triangle } from "#test/support/files/sample-meshes.ts";

import { combineMeshes } from "./combine-meshes.ts";

const cube = (side: number, at: number): readonly Triangle[] =>
  moved(boxTriangles(side), ([x, y, z]): Vec3 => [x + at, y + at, z + at]);
const input = (shells: readonly Triangle[]) => ({ ...soupMesh(shells), label: "shells", offset: [0, 0, 0] }) as const;
const insideOut = (triangles: readonly Triangle[]): readonly Triangle[] => triangles.map(turned);

// The first number is the volume of the shells, the second what they leave of a cube of side 10.
// The overlapping cubes share a cube of side 2, hence 250 - 8; the cavity takes 125 out of 729 and
// its core puts 1 back.
it.each<[what: string, shells: readonly Triangle[], volume: number, cut: number]>([
  ["overlapping cubes", [...cube(5, 0), ...cube(5, 3)], 250 - 8, 10 * 10 * 10 - (250 - 8)],
  ["a cavity with a core", [...cube(9, 0), ...insideOut(cube(5, 2)), ...cube(1, 4)], 729 - 125 + 1, 1000 - 605],
  ["a part beside it that is inside out", [...cube(4, 0), ...insideOut(cube(3, 5))], 64 + 27, 1000 - 91],
  ["parts of one size, one inside out", [...cube(3, 0), ...insideOut(cube(3, 5))], 54, 1000 - 54],
])("counts all space within a mesh once: %s", async (_, shells, volume, rest) => {
  const [parts, block] = [input(shells), input(cube(10, 0))];
  expect((await combineMeshes({ add: [parts], subtract: [] })).volume).toBeCloseTo(volume, 3);
  expect((await combineMeshes({ add: [block], subtract: [parts] })).volume).toBeCloseTo(rest, 3);
});

it("leaves no film where the cut nearly matches a surface", async () => {
  // Shifted by 0.001 along each axis, it leaves a film about 0.001 thick, below the 0.005 that is
  // kept.
  const nearly = input(cube(10, 0.001));
  await expect(combineMeshes({ add: [input(cube(10, 0))], subtract: [nearly] })).rejects.toThrow("The result is empty");
  // The small cube lies clear of the cut, so its 2 * 2 * 2 = 8 remains.
  const { volume } = await combineMeshes({ add: [input([...cube(10, 0), ...cube(2, 20)])], subtract: [nearly] });
  expect(volume).toBeCloseTo(8, 4);
});
