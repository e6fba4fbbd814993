/** An agent finds what a T would need support for, and turns it until it needs none. */
import { readFileSync } from "node:fs";
import { expect, test, vi } from "vitest";

import { lacksJudge } from "../support/judges/judges.mjs";
import { judgedFile, runJudge } from "../support/judges/run-judge.ts";
import { headlessForTests } from "../support/program/headless-for-tests.ts";

import { Modeller, XY } from "./parts/part.ts";

const { client, ask } = headlessForTests();

vi.setConfig({ testTimeout: 180_000, hookTimeout: 180_000 });

/** A standing T with arms half as thick as its stem is wide; answers its body's id. */
async function buildT(width: number, depth: number, armsWidth = 3 * width): Promise<string> {
  await ask("project.new");
  const part = new Modeller(client);
  const rectangle = { kind: "rectangle", y: 0, height: depth };
  const stem = await part.sketch("Stem", XY, { ...rectangle, x: -width / 2, width });
  const { bodyId } = await part.step("extrude", "T", { profile: stem, distance: 2 * width });
  const above = { ...XY, offset: 2 * width };
  const arm = await part.sketch("Arm", above, { ...rectangle, x: -armsWidth / 2, width: armsWidth });
  await part.step("extrude", "Arms", { profile: arm, distance: width / 2, operation: "join", targetBodyId: bodyId });
  return bodyId;
}

test("the overhangs go with the best orientation, and come back upright", async () => {
  const bodyId = await buildT(20, 15);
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

/** What most people take for a solid print. Its infill is laid over the walls by a quarter of a line, to bond. */
const FILLED = "--fill-density 100% --fill-pattern rectilinear";

/**
 * A print of just the part's volume: layers that add up to its height, and walls that lie side by side up to its middle.
 * On a small T the infill of the other print, and layers that end above it, make up to 3 %.
 */
const WALLS = "--layer-height 0.2 --first-layer-height 0.2 --perimeters 999";

/** How much more the slicer would use than the part weighs. */
async function excess(print: string): Promise<number> {
  const gcode = await sliced(...print.split(" "), "--filament-density", "1.24");
  const grams = Number(/filament used \[g\] = ([\d.]+)/u.exec(gcode)?.[1]);
  return grams / (await ask("print.analyze")).totals.massG - 1;
}

test.skipIf(lacksJudge("prusa-slicer")).each([
  [10, 10, 40, FILLED],
  [10, 8, 30, WALLS],
  [20, 15, 60, WALLS],
])(
  "PrusaSlicer agrees on supports and grams of a T of %d × %d × %d mm, both ways up (%s)",
  async (...[w, d, arms, print]) => {
    const bodyId = await buildT(w, d, arms);
    expect(await getsSupport()).toBe(true);
    expect(Math.abs(await excess(print))).toBeLessThan(0.02);
    await ask("print.orient", { bodyId, rank: 1 });
    expect(await getsSupport()).toBe(false);
    expect(Math.abs(await excess(print))).toBeLessThan(0.02);
  },
);
