import { readFileSync } from "node:fs";
import { expect, it } from "vitest";

import type { DesktopBridge } from "#interface/host/desktop-bridge.ts";
import { REAL_FILES } from "#test/support/judges/real-files.ts";
import { createAppHome } from "#test/support/program/start-app.ts";

it(
  "reads an IGES file and deletes a face with the complete CAD library, under the script policy",
  { timeout: 120_000 },
  async () => {
    const { page } = await createAppHome().start();
    await page.waitForSelector("[data-kernel-status=ready]", { state: "attached" });
    const bridge = await page.evaluateHandle<DesktopBridge>("korvath");
    const { url, token } = await bridge.evaluate(({ automation }) => automation.setEnabled(true));
    const ask = async (method: string, params: object = {}): Promise<unknown> => {
      const body = JSON.stringify({ jsonrpc: "2.0", id: 1, method, params });
      const response = await fetch(url ?? "", { method: "POST", headers: { Authorization: `Bearer ${token}` }, body });
      return response.json();
    };

    const data = readFileSync(`${REAL_FILES.importer}/cube-10x10mm/Cube 10x10.igs`, "base64");
    const params = { data, fileName: "cube.igs", format: "iges" };
    expect(await ask("feature.create", { kind: "importStep", params })).not.toHaveProperty("error");
    expect(await ask("bodies.list")).toMatchObject({ result: [{ name: "Solid1", volume: expect.closeTo(1000, 3) }] });

    // Only the complete library takes rounded corners off.
    await ask("feature.create", { kind: "primitive", params: { shape: "box", width: 10, depth: 10, height: 20 } });
    const bodyId = Object(await ask("bodies.list")).result[1].id;
    const edges = [{ bodyId, select: "%LINE" }];
    expect(await ask("feature.create", { kind: "fillet", params: { edges, radius: 2 } })).not.toHaveProperty("error");
    const faces = ["%CYLINDER", "%SPHERE"].map((select) => ({ bodyId, select }));
    expect(await ask("feature.create", { kind: "deleteFace", params: { faces } })).not.toHaveProperty("error");
    expect(await ask("bodies.list")).toMatchObject({ result: [{}, { volume: expect.closeTo(2000, 3) }] });
  },
);
