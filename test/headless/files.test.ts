/** Files of a real part, as other programs find them. */
import { execFileSync } from "node:child_process";
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { beforeAll, expect, test } from "vitest";

import { readStepProductStructure } from "#foundation/formats/step/product-structure.ts";

import { solidsInStep } from "../support/kernel/step-solids.ts";
import { headlessForTests } from "../support/program/headless-for-tests.ts";

import { ENCLOSURE } from "./parts/enclosure.ts";
import { modelPart } from "./parts/part.ts";

const { client, folder } = headlessForTests();

// One project with the modelled part serves the whole file, so the tests below may export from it
// and measure it but must leave its steps alone.
beforeAll(async () => {
  await client.ask("project.new", { name: ENCLOSURE.name });
  await modelPart(client, ENCLOSURE);
});

test("writes exact solids, whose volumes are those of the geometry", async () => {
  const { path } = Object(await client.ask("export.step", { path: "enclosure.step", unit: "in" }));
  const file = readFileSync(path);
  const volumes = Object.values(ENCLOSURE.volumes(ENCLOSURE.parameters));
  // Dividing makes the tolerance relative, so the ratio has to lie within 5e-7 of 1 for large and
  // small solids alike. A solid beyond the expected ones is divided by 0, and the Infinity or NaN
  // fails the comparison.
  const read = solidsInStep(file).map(([volume = 0], index) => volume / (volumes[index] ?? 0));
  expect(read).toEqual(volumes.map(() => expect.closeTo(1, 6)));
  const { roots } = readStepProductStructure(file.toString());
  const bodies: unknown = await client.ask("bodies.list");
  expect(bodies).toMatchObject(roots.map(({ name, color }) => ({ name, color })));
});

const sizeOf = async (params: object): Promise<number> => {
  const { path, triangles } = Object(await client.ask("export.stl", { path: "enclosure.stl", ...params }));
  const { length } = readFileSync(path);
  // A binary STL is an 80-byte header, a 4-byte count and 50 bytes per triangle, so 12 triangles
  // take 684 bytes.
  expect(length).toBe(84 + 50 * triangles);
  return length;
};

test("writes triangles, finer on demand", async () => {
  expect(await sizeOf({ resolution: "fine" })).toBeGreaterThan(await sizeOf({ resolution: "coarse" }));
});

// Opening a named pipe that has no writer blocks the reader, hence the refusal before reading.
// Windows has no mkfifo to make one.
test.skipIf(process.platform === "win32")("reads no pipe, for which all later requests would wait", async () => {
  execFileSync("mkfifo", [join(folder, "pipe")]);
  expect(await client.ask("project.open", { path: "pipe" })).toEqual({
    code: "notFound",
    message: 'Could not read "pipe": pipe is not an ordinary file',
  });
});
