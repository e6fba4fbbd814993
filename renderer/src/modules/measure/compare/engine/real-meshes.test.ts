/*
 * Runs the whole comparison on mesh files installed on the machine, and is skipped where the
 * needed packages are lacking. One test compares each mesh with itself, in place and shifted; the
 * other holds closedness and volume against what admesh reports.
 */
import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, it } from "vitest";

import { parseMeshFile } from "#foundation/formats/mesh-files/read-mesh-file.ts";
import { lacksJudge } from "#test/support/judges/judges.mjs";
import { judgedFile, runJudge } from "#test/support/judges/run-judge.ts";

import { compareMeshDeviation } from "./compare-mesh-deviation.ts";

it
  .skipIf(lacksJudge("assimp-testmodels", "occt-misc", "prusa-slicer"))
  .each(["/usr/share/assimp/models/STL", "/usr/share/opencascade/data/stl", "/usr/share/PrusaSlicer/shapes"])(
  "matches each mesh in %s with itself, and not with itself moved",
  async (folder) => {
    const names = readdirSync(folder).filter((name) => /\.stl$/iu.test(name));
    const files = await Promise.all(names.map((name) => parseMeshFile(readFileSync(join(folder, name)), name)));
    const meshes = files.flatMap(({ objects }, at) => objects.map(({ mesh }) => ({ name: names[at], mesh })));
    // Without this, a folder with no meshes would pass, as the loop below would check nothing.
    expect(meshes.length).toBeGreaterThan(5);
    const options = { tolerance: 0.2, samples: 500 };
    for (const { name, mesh } of meshes) {
      // Soft expectations let the loop go on, so one run names each mesh that fails.
      expect.soft(compareMeshDeviation(mesh, mesh, options), name).toMatchObject({ score: 100, pass: true });
      // Moves x alone, by twice the tolerance. The vertex farthest along x ends up exactly 0.4
      // from the unmoved mesh, and no point can be farther than that from its own old place, so
      // the Hausdorff distance is known for any shape.
      const positions = mesh.positions.map((value, at) => (at % 3 === 0 ? value + 0.4 : value));
      const moved = compareMeshDeviation({ ...mesh, positions }, mesh, options);
      expect.soft(moved, name).toMatchObject({ pass: false, hausdorff: expect.closeTo(0.4, 3) });
    }
  },
  300_000,
);

it
  .skipIf(lacksJudge("admesh", "assimp-testmodels", "prusa-slicer"))
  .each([
    "PrusaSlicer/shapes/bunny.stl",
    "PrusaSlicer/shapes/M3x10_screw.stl",
    "PrusaSlicer/shapes/torus.stl",
    "assimp/models/STL/sphereWithHole.stl",
    "assimp/models/STL/Wuson.stl",
  ])(
  "agrees with admesh on whether %s is closed, and on its volume",
  async (path) => {
    const bytes = readFileSync(join("/usr/share", path));
    const judged = runJudge("admesh", judgedFile("mesh.stl", bytes));
    const isClosed = /Total disconnected facets\s*:\s*0\s/u.test(judged);
    // If the report has no volume this is NaN, which fails the last expectation for a closed mesh.
    const volume = Number(/Volume\s*:\s*(\S+)/u.exec(judged)?.[1]);
    const { objects } = await parseMeshFile(bytes, path);
    const results = objects.map(({ mesh }) => compareMeshDeviation(mesh, mesh, { tolerance: 0.2, samples: 100 }));
    // The array must match in length too, so the file has to hold exactly one object.
    expect(results).toMatchObject([{ meshClosed: isClosed }]);
    // The volume of an open mesh is a matter of taste.
    expect(isClosed ? (results[0]?.meshVolume ?? 0) / volume : 1).toBeCloseTo(1, 3);
  },
  120_000,
);
