/*
 * Runs modelling steps through the window's agent that need the kernel's complete library: it
 * reads an IGES cube, then rounds a box and takes the rounding off again. Volumes tell whether the
 * geometry came out right, since a step can be committed and still have the wrong shape.
 */
import { readFileSync } from "node:fs";
import { expect, it } from "vitest";

import { REAL_FILES } from "../support/judges/real-files.ts";
import { createAppHome } from "../support/program/start-app.ts";
import { windowAgent } from "../support/program/window-agent.ts";

it(
  "reads an IGES file and deletes a face with the complete CAD library, under the script policy",
  { timeout: 120_000 },
  async () => {
    const { page } = await createAppHome().start();
    await page.waitForSelector("[data-kernel-status=ready]", { state: "attached" });
    const ask = await windowAgent(page);

    const data = readFileSync(`${REAL_FILES.importer}/cube-10x10mm/Cube 10x10.igs`, "base64");
    const params = { data, fileName: "cube.igs", format: "iges" };
    expect(await ask("feature.create", { kind: "importStep", params })).toMatchObject({ committed: true });
    // A cube with sides of 10 holds 10³ = 1000.
    expect(await ask("bodies.list")).toMatchObject([{ name: "Solid1", volume: expect.closeTo(1000, 3) }]);

    // Only the complete library takes rounded corners off.
    await ask("feature.create", { kind: "primitive", params: { shape: "box", width: 10, depth: 10, height: 20 } });
    // The imported cube comes first in the list, so the box is at index 1.
    const bodyId = Object(await ask("bodies.list"))[1].id;
    const edges = [{ bodyId, select: "%LINE" }];
    expect(await ask("feature.create", { kind: "fillet", params: { edges, radius: 2 } })).toMatchObject({
      committed: true,
    });
    // Rounding the straight edges leaves cylinders along them and spheres where they meet at the
    // corners; both kinds have to go.
    const faces = ["%CYLINDER", "%SPHERE"].map((select) => ({ bodyId, select }));
    expect(await ask("feature.create", { kind: "deleteFace", params: { faces } })).toMatchObject({ committed: true });
    // The full 10 × 10 × 20 = 2000 is back only if the neighbouring faces were extended to sharp
    // edges again.
    expect(await ask("bodies.list")).toMatchObject([{}, { volume: expect.closeTo(2000, 3) }]);
  },
);
