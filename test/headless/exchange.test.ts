/** Exchange files in the built program, whose kernel starts the complete CAD library by itself. */
import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";

import { buildHeadless, HeadlessClient, type HeadlessBuild } from "#test/support/program/headless-program.ts";

let build: HeadlessBuild;
let client: HeadlessClient;
const folder = mkdtempSync(join(tmpdir(), "korvath-exchange-"));

beforeAll(() => {
  build = buildHeadless();
  client = new HeadlessClient(build.program, [], folder);
}, 120_000);
afterAll(async () => {
  await client.end();
  build.remove();
  rmSync(folder, { recursive: true });
});

const bodies = async (): Promise<readonly { name: string; color: string; volume: number }[]> =>
  Object(await client.ask("bodies.list"));

async function openExample() {
  await client.ask("project.open", { path: resolve("examples/gearbox-cover.orvk") });
  const opened = await bodies();
  expect(opened.length).toBeGreaterThan(0);
  return opened;
}

test("merges the History of the example into one step", { timeout: 120_000 }, async () => {
  const before = await openExample();
  expect(await client.ask("history.merge", {})).toMatchObject({ mergedFeatureId: expect.any(String) });
  expect(await bodies()).toMatchObject(
    before.map(({ name, color, volume }) => ({ name, color, volume: expect.closeTo(volume, 1) })),
  );
});

test("writes an IGES file and reads it again", { timeout: 120_000 }, async () => {
  const before = await openExample();
  const { path } = Object(await client.ask("export.iges", { path: "cover.igs", mode: "brep" }));
  const params = { data: readFileSync(path, "base64"), fileName: "cover.igs", format: "iges" };
  await client.ask("feature.create", { kind: "importStep", params });
  expect(await bodies()).toMatchObject(
    [...before, ...before].map(({ volume }) => ({ volume: expect.closeTo(volume, 0) })),
  );
});
