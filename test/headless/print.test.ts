/** An agent finds what a T would need support for, and turns it until it needs none. */
import { readFileSync } from "node:fs";
import { afterAll, beforeAll, beforeEach, expect, test, vi } from "vitest";

import { lacksJudge } from "#test/support/judges/judges.mjs";
import { judgedFile, runJudge } from "#test/support/judges/run-judge.ts";
import { buildHeadless, HeadlessClient, type HeadlessBuild } from "#test/support/program/headless-program.ts";

import { Modeller, XY } from "./parts/part.ts";

vi.setConfig({ testTimeout: 180_000, hookTimeout: 180_000 });

let build: HeadlessBuild;
let client: HeadlessClient;
let bodyId: string;

const ask = async (method: string, params: object = {}) => Object(await client.ask(method, params));

beforeAll(() => {
  build = buildHeadless();
  client = new HeadlessClient(build.program);
});
beforeEach(async () => {
  await ask("project.new");
  const part = new Modeller(client);
  const stem = await part.sketch("Stem", XY, { kind: "rectangle", x: -10, y: 0, width: 20, height: 15 });
  ({ bodyId } = await part.step("extrude", "T", { profile: stem, distance: 40 }));
  const arm = await part.sketch(
    "Arm",
    { ...XY, offset: 40 },
    { kind: "rectangle", x: -30, y: 0, width: 60, height: 15 },
  );
  await part.step("extrude", "Arms", { profile: arm, distance: 10, operation: "join", targetBodyId: bodyId });
});
afterAll(async () => {
  await client.end();
  build.remove();
});

test("the overhangs go with the best orientation, and come back upright", async () => {
  const kinds = async () => (await ask("print.analyze")).findings.map(({ kind }: { kind: string }) => kind);
  expect(await kinds()).toEqual(["overhang", "overhang", "supportVolume"]);
  expect((await ask("print.orient", { bodyId, rank: 1 })).candidate).toMatchObject({ label: "+Y down", heightMm: 15 });
  expect(await kinds()).toEqual([]);
  await ask("print.placeOnPlate", { face: { bodyId, select: "<Y" } });
  expect(await kinds()).toEqual(["overhang", "overhang", "supportVolume"]);
  const { triangles, stlBinaryBytes } = await ask("export.meshStats");
  expect([triangles, stlBinaryBytes]).toEqual([28, Buffer.from((await ask("export.stl")).data, "base64").length]);
});

async function sliced(...options: readonly string[]): Promise<string> {
  const stl = judgedFile("part.stl", Buffer.from((await ask("export.stl")).data, "base64"));
  runJudge("prusa-slicer", "-g", "--skirts", "0", ...options, "-o", `${stl}.gcode`, stl);
  return readFileSync(`${stl}.gcode`, "utf8");
}

const getsSupport = async (): Promise<boolean> =>
  (await sliced("--support-material", "--support-material-threshold", "40")).includes(";TYPE:Support");

/** Layers of a height that the part's is a multiple of: what is printed is as high as the part. */
const SOLID =
  "--layer-height 0.2 --first-layer-height 0.2 --fill-density 100% --fill-pattern rectilinear --filament-density 1.24";

/** How much more the slicer would use than the part weighs: it lays the infill a little over the walls, to bond. */
async function excess(): Promise<number> {
  const grams = Number(/filament used \[g\] = ([\d.]+)/u.exec(await sliced(...SOLID.split(" ")))?.[1]);
  return grams / (await ask("print.analyze")).totals.massG - 1;
}

test.skipIf(lacksJudge("prusa-slicer"))("PrusaSlicer agrees on supports and grams, standing and lying", async () => {
  expect(await getsSupport()).toBe(true);
  expect(Math.abs(await excess())).toBeLessThan(0.02);
  await ask("print.orient", { bodyId, rank: 1 });
  expect(await getsSupport()).toBe(false);
  expect(Math.abs(await excess())).toBeLessThan(0.02);
});
