/** Meshes from other programs come in as another importer reads them; damaged ones are read or refused. */
import { execFileSync } from "node:child_process";
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { describe, expect, it, onTestFinished } from "vitest";

import { seededRandom } from "#foundation/basics/math/seeded-random.ts";
import { parseMeshFile } from "#foundation/formats/mesh-files/read-mesh-file.ts";
import { boxAround } from "#foundation/geometry/box3.ts";

import { soupArea } from "./support/files/sample-meshes.ts";
import { lacksJudge } from "./support/judges/judges.mjs";

const MODELS = "/usr/share/assimp/models";

/**
 * Call it only while a test runs: the removal is registered with the current test, and takes the
 * folder with all that is in it.
 */
function scratchFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), "korvath-meshes-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  return folder;
}

/**
 * Takes all objects of the file together. The box comes out as six numbers, the three least
 * coordinates before the three greatest, and the area is the sum over the objects' triangles.
 */
async function measure(path: string): Promise<{ readonly box: readonly number[]; readonly area: number }> {
  const meshes = (await parseMeshFile(readFileSync(path), path)).objects.map(({ mesh }) => mesh);
  return {
    box: boxAround(meshes.flatMap(({ min, max }) => [min, max])).flat(),
    area: meshes.reduce((sum, { positions }) => sum + soupArea(positions), 0),
  };
}

/**
 * The tolerance grows with the value, as the digits after the point become fewer. Near 0 there are
 * 4 digits, so 0.00005 either way; 150 gives 4 - 3 = 1 digit, so 0.05; 2200 gives none, so 0.5.
 */
const about = (value: number): unknown => expect.closeTo(value, 4 - Math.ceil(Math.log10(Math.abs(value) + 1)));

describe
  .skipIf(lacksJudge("assimp-testmodels", "assimp-utils"))
  .each([
    "STL/3DSMaxExport.STL",
    "STL/Spider_ascii.stl",
    "STL/triangle_with_two_solids.stl",
    "OBJ/spider.obj",
    "OBJ/regr01.obj",
    "OBJ/cube_with_vertexcolors.obj",
    "PLY/Wuson.ply",
    "PLY/cube_binary.ply",
    "PLY/cube_uv.ply",
    "3MF/box.3mf",
  ])("%s", { timeout: 60_000 }, (name) => {
  const path = join(MODELS, name);

  it("has the size and the area that the other importer finds", async () => {
    const converted = join(scratchFolder(), "judged.stl");
    execFileSync("assimp", ["export", path, converted, "-fstlb", "-tri"]);
    const bytes = readFileSync(converted);
    // Binary STL has its triangle count at byte 80 and then 50 bytes for each triangle, from byte
    // 84. The first 12 of these are the normal, so corners start at 96. Number 9, the first of the
    // second triangle, is read at 96 + 50 = 146.
    const corners = Float32Array.from({ length: 9 * bytes.readUInt32LE(80) }, (_, at) =>
      bytes.readFloatLE(96 + 50 * Math.floor(at / 9) + 4 * (at % 9)),
    );
    const alongAxes = [0, 1, 2].map((axis) => corners.filter((_, at) => at % 3 === axis));
    // Least values of x, y and z first, then the greatest, in the order that `measure` answers.
    const box = [Math.min, Math.max].flatMap((extreme) => alongAxes.map((values) => about(extreme(...values))));
    expect(await measure(path)).toEqual({ box, area: about(soupArea(corners)) });
  });

  it("is read, or refused in words, when it is cut short or changed", async () => {
    // The seed comes from the name, so a file is damaged in the same way on each run.
    const random = seededRandom(name.length);
    const whole = readFileSync(path);
    const damaged = Array.from({ length: 16 }, (_, n) => {
      // Every fourth copy is cut at a random length; number 0 is cut and otherwise unchanged.
      // `Uint8Array.from` copies, so the writes below don't reach `whole`.
      const bytes = Uint8Array.from(whole.subarray(0, n % 4 === 0 ? random() * whole.length : undefined));
      // Odd copies are changed only within their first 400 bytes, even ones anywhere. Writes past
      // the end of a shorter array have no effect.
      const reach = n % 2 === 0 ? bytes.length : 400;
      for (let left = n; left > 0; left--) bytes[Math.floor(random() * reach)] = random() * 256;
      return bytes;
    });
    // A file that is read must have finite coordinates only. A refusal must be a plain `Error`; a
    // `TypeError` or `RangeError` is answered itself, so that it shows up in the failed
    // comparison.
    const answers = damaged.map((bytes) =>
      parseMeshFile(bytes, name).then(
        ({ objects }) => objects.every(({ mesh }) => mesh.positions.every((value) => Number.isFinite(value))),
        (error: unknown) => (error instanceof Error && error.name === "Error") || error,
      ),
    );
    expect(await Promise.all(answers)).toEqual(damaged.map(() => true));
  });
});

it.skipIf(lacksJudge("assimp-testmodels"))("covers a ring of 66 corners once", async () => {
  const path = join(MODELS, "OBJ/concave_polygon.obj");
  const lines = readFileSync(path, "utf8").split("\n");
  const wordsOf = (start: string): string[][] =>
    lines.filter((line) => line.startsWith(start)).map((line) => line.trim().split(/\s+/u).slice(1));
  const points = wordsOf("v ").map((words) => words.map(Number));
  // A word such as "12/3/4" names corner 12 first. OBJ counts from 1, so that is `points[11]`.
  const outline = wordsOf("f ")
    .flat()
    .map((word) => points[Number(word.split("/")[0]) - 1] ?? []);
  // The shoelace formula over y and z alone, which gives the true area for a ring at one x.
  // Triangles that overlap or leave the outline would make the measured sum larger.
  const shoelace = outline.reduce((sum, [, y = 0, z = 0], at) => {
    // For the first corner `at(-1)` is the last one, which closes the ring.
    const [, lastY = 0, lastZ = 0] = outline.at(at - 1) ?? [];
    return sum + (lastY * z - y * lastZ) / 2;
  }, 0);
  expect((await measure(path)).area).toBeCloseTo(Math.abs(shoelace), 5);
});

it.skipIf(lacksJudge("openscad"))("reads a 3MF in the 64-bit form of ZIP", { timeout: 60_000 }, async () => {
  const folder = scratchFolder();
  writeFileSync(join(folder, "box.scad"), "translate([1, 2, 3]) cube([10, 20, 30]);");
  execFileSync("openscad", ["-o", "box.3mf", "box.scad"], { cwd: folder, stdio: "ignore" });
  // The cube reaches from (1, 2, 3) to (11, 22, 33), and its faces add up to 2 · (200 + 300 + 600)
  // = 2200.
  expect(await measure(join(folder, "box.3mf"))).toEqual({ box: [1, 2, 3, 11, 22, 33], area: 2200 });
});
