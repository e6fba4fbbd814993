import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, it } from "vitest";

import { parseMeshFile } from "#foundation/formats/mesh-files/read-mesh-file.ts";
import { lacksJudge } from "#test/support/judges/judges.mjs";

import { compareMeshDeviation } from "./compare-mesh-deviation.ts";

it
  .skipIf(lacksJudge("assimp-testmodels", "occt-misc", "prusa-slicer"))
  .each(["/usr/share/assimp/models/STL", "/usr/share/opencascade/data/stl", "/usr/share/PrusaSlicer/shapes"])(
  "matches each mesh in %s with itself, and not with itself moved",
  async (folder) => {
    const names = readdirSync(folder).filter((name) => /\.stl$/iu.test(name));
    const files = await Promise.all(names.map((name) => parseMeshFile(readFileSync(join(folder, name)), name)));
    const meshes = files.flatMap(({ objects }, at) => objects.map(({ mesh }) => ({ name: names[at], mesh })));
    expect(meshes.length).toBeGreaterThan(5);
    const options = { tolerance: 0.2, samples: 500 };
    for (const { name, mesh } of meshes) {
      expect.soft(compareMeshDeviation(mesh, mesh, options), name).toMatchObject({ score: 100, pass: true });
      const positions = mesh.positions.map((value, at) => (at % 3 === 0 ? value + 0.4 : value));
      const moved = compareMeshDeviation({ ...mesh, positions }, mesh, options);
      expect.soft(moved, name).toMatchObject({ pass: false, hausdorff: expect.closeTo(0.4, 3) });
    }
  },
  300_000,
);
