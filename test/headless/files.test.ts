/** Files of a real part, as other programs find them. */
import { execFileSync } from "node:child_process";
import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";

import { readStepProductStructure } from "#foundation/formats/step/product-structure.ts";
import { solidsInStep } from "#test/support/kernel/step-solids.ts";
import { buildHeadless, HeadlessClient, type HeadlessBuild } from "#test/support/program/headless-program.ts";

import { ENCLOSURE } from "./parts/enclosure.ts";
import { modelPart } from "./parts/part.ts";

let build: HeadlessBuild;
let client: HeadlessClient;
const folder = mkdtempSync(join(tmpdir(), "korvath-files-"));

beforeAll(async () => {
  build = buildHeadless();
  client = new HeadlessClient(build.program, [], folder);
  await client.ask("project.new", { name: ENCLOSURE.name });
  await modelPart(client, ENCLOSURE);
});
afterAll(async () => {
  await client.end();
  build.remove();
  rmSync(folder, { recursive: true });
});

test("writes exact solids, whose volumes are those of the geometry", async () => {
  const { path } = Object(await client.ask("export.step", { path: "enclosure.step", unit: "in" }));
  const file = readFileSync(path);
  const volumes = Object.values(ENCLOSURE.volumes(ENCLOSURE.parameters));
  const read = solidsInStep(file).map(([volume = 0], index) => volume / (volumes[index] ?? 0));
  expect(read).toEqual(volumes.map(() => expect.closeTo(1, 6)));
  const { roots } = readStepProductStructure(file.toString());
  const bodies: unknown = await client.ask("bodies.list");
  expect(bodies).toMatchObject(roots.map(({ name, color }) => ({ name, color })));
});

const sizeOf = async (params: object): Promise<number> => {
  const { path, triangles } = Object(await client.ask("export.stl", { path: "enclosure.stl", ...params }));
  const { length } = readFileSync(path);
  expect(length).toBe(84 + 50 * triangles);
  return length;
};

test("writes triangles, finer on demand", async () => {
  expect(await sizeOf({ resolution: "fine" })).toBeGreaterThan(await sizeOf({ resolution: "coarse" }));
});

test.skipIf(process.platform === "win32")("reads no pipe, for which all later requests would wait", async () => {
  execFileSync("mkfifo", [join(folder, "pipe")]);
  expect(await client.ask("project.open", { path: "pipe" })).toEqual({
    code: "notFound",
    message: 'Could not read "pipe": pipe is not an ordinary file',
  });
});
