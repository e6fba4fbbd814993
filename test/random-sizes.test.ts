/** Steps with sizes at random, sensible and absurd: each builds the solid that geometry says, or fails in words. */
/* oxlint-disable no-await-in-loop -- a kernel builds one model after the other */
import { expect, test } from "vitest";

import type { FeatureRecord } from "#foundation/model/document/project-document.ts";

import { Dice } from "./headless/everyday/everyday-part.ts";
import { stepOf } from "./support/kernel/growing-model.ts";
import { openKernelSession } from "./support/kernel/kernel-session.ts";
import { disc, lofted, polyline, revolved, SLANTED, square, swept, xy } from "./support/kernel/profile-steps.ts";
import { blockStep, primitiveStep, worldAxis } from "./support/kernel/shown-model.ts";
import { faceRef, onXY } from "./support/kernel/solid-steps.ts";

const { PI, abs, tan } = Math;
/**
 * More rounds try more sizes; the time limit of each test grows with them.
 */
const ROUNDS = Number(process.env.KORVATH_SEEDS ?? 6);
const session = await openKernelSession();

/** The steps, and the volume of all bodies together. */
type Trial = readonly [steps: readonly FeatureRecord[], volume: number];

const CUBE = blockStep("cube", [0, 0, 0], [10, 10, 10]);
const bodyIds = ["body:cube"];
/**
 * A face reference needs the evaluated model, so the cube is built once here, before any test
 * runs.
 */
const cubeFace = async (role: string) => faceRef(await session.evaluate([CUBE]), "body:cube", `cube:${role}`);
const [bottom, side] = [await cubeFace("bottom"), await cubeFace("side:0")];
/**
 * The step under test has the id f, as in the other kinds, because the check after building asks
 * for that id.
 */
const onCube = (kind: string, fields: object, volume: number): Trial => [[CUBE, stepOf(kind, "f", fields)], volume];
/**
 * For squares with sides a and b; times π it holds for circles with these radii. Sides of 8 and 5
 * at a height of 30 give 10 · (64 + 40 + 25) = 1290.
 */
const frustum = (a: number, b: number, height: number): number => (height * (a * a + a * b + b * b)) / 3;

/** A leg shorter than half the bar's width overlaps the other by less than the mitre adds; one of no length has none. */
function mitredBar(width: number, first: number, second: number): number {
  const half = width / 2;
  // The corner gains a square of half the width on its outside and loses where the two legs
  // overlap. For long legs the two cancel out. With a width of 2 and legs of 5 and 0.1 the surplus
  // is 1 − 1 · 0.1 = 0.9, so the volume is 2 · (10.2 + 0.9) = 22.2.
  const surplus = Math.min(first, second) < 1e-6 ? 0 : half ** 2 - Math.min(first, half) * Math.min(second, half);
  return width * (width * (first + second) + surplus);
}

/**
 * Each kind makes its steps from three sizes and gives the volume by a formula that doesn't use
 * the kernel. Where abs is taken, a negative size only turns the direction and leaves the volume
 * as it is.
 */
const KINDS: Readonly<Record<string, (a: number, b: number, c: number) => Trial>> = {
  box: (width, depth, height) => [[primitiveStep("f", "box", { width, depth, height })], width * depth * height],
  sphere: (radius) => [[primitiveStep("f", "sphere", { radius })], (4 / 3) * PI * radius ** 3],
  cone: (radius, radius2, height) => [
    [primitiveStep("f", "cone", { radius, radius2, height })],
    PI * frustum(radius, radius2, height),
  ],
  torus: (radius, radius2) => [[primitiveStep("f", "torus", { radius, radius2 })], 2 * PI * PI * radius * radius2 ** 2],
  // The area times the way of its centre: 8, 5 and 30 give 64 · 5 · 30 · π / 180, about 167.6.
  revolve: (size, away, angle) => [
    revolved(SLANTED, square(size, away), { angle }),
    (size * size * abs(away * angle) * PI) / 180,
  ],
  // One and a half turns take the disc's centre 3π times its distance around the axis. The pitch
  // only lifts it and doesn't change the volume.
  coil: (size, away, pitch) => [
    revolved(SLANTED, disc(size / 9, away), { helix: { pitch, turns: 1.5 } }),
    3 * PI * PI * (size / 9) ** 2 * abs(away),
  ],
  sweep: (size, first, second) => [
    swept(SLANTED, square(size / 4), polyline([0, 0], [0, first], [second, first])),
    mitredBar(abs(size) / 4, abs(first), abs(second)),
  ],
  "twisted and scaled sweep": (length, twist, scale) => [
    swept(SLANTED, square(4), polyline([0, 0], [0, length]), { twist, scale: scale / 10 }),
    frustum(4, 0.4 * scale, abs(length)),
  ],
  loft: (from, to, height) => [
    lofted(SLANTED, [
      [disc(from), xy()],
      [disc(to), xy(height)],
    ]),
    PI * frustum(from, to, abs(height)),
  ],
  // The cube's 1000 times (factor / 10)³ is just factor³.
  scale: (factor) => onCube("scale", { bodyIds, factor: factor / 10, center: [1, 2, 3], copy: false }, factor ** 3),
  move: (angle, x, y) => onCube("rotateAxis", { bodyIds, axis: worldAxis("Y", [x, 0, y]), angle, copy: true }, 2000),
  mirror: (offset) => onCube("mirror", { bodyIds, plane: onXY(offset), keepOriginal: true }, 2000),
  // The two parts add up to the whole cube wherever the cut is.
  split: (offset) => onCube("split", { bodyId: "body:cube", plane: onXY(offset / 4) }, 1000),
  pattern: (count, spacing) =>
    onCube(
      "pattern",
      { bodyIds, pattern: { kind: "linear", direction: worldAxis("X"), count: Math.round(count), spacing } },
      1000 * Math.round(count),
    ),
  // The side leans in from the bottom edge and takes off a wedge. At 8° it is 500 · 0.1405, so
  // about 930 is left.
  draft: (angle) =>
    onCube(
      "draft",
      { faces: [side], neutral: { kind: "face", face: bottom }, angle, flip: false },
      1000 - 500 * tan((angle * PI) / 180),
    ),
};

const ABSURD = [0, -7, 1e-9, 1e-4, 0.011, 0.1, 89.9, 359.99, 5000, 1e6, 1e12];

test.each(Object.entries(KINDS))("%s", { timeout: 20_000 * ROUNDS }, async (name, make) => {
  // The seed comes from the name, so a failure can be repeated.
  const dice = new Dice(name.length);
  let built = 0;
  for (let round = 0; round < ROUNDS; round += 1) {
    // Only odd rounds mix in absurd sizes, so the even ones go on testing sensible ones.
    const size = (): number =>
      round % 2 === 1 && dice.oneOf(true, false) ? dice.oneOf(0, ...ABSURD) : dice.size(2, 40, 0.1);
    const sizes = round === 0 ? ([8, 5, 30] as const) : ([size(), size(), size()] as const);
    const [steps, volume] = make(...sizes);
    const { bodies, errors } = await session.evaluate(steps, { commitCheck: ["f"] });
    // Refusing a size is a proper answer, so such a round is left out of the count.
    if (Object.keys(errors).length > 0) continue;
    built += 1;
    // A solid built where the formula says 0 gives no finite ratio and fails, so sizes without
    // volume have to be refused.
    const ratio = bodies.reduce((sum, body) => sum + body.volume, 0) / volume;
    expect.soft([bodies.every(({ valid }) => valid), ratio], sizes.join(" ")).toEqual([true, expect.closeTo(1, 2)]);
  }
  // Round 0 has plain sizes; this keeps a kind that refuses everything from passing.
  expect(built).toBeGreaterThan(0);
});

test("the heap is level after 200 rebuilds", { timeout: 600_000 }, async () => {
  const kinds = Object.values(KINDS);
  const rebuild = async (count: number): Promise<number> => {
    for (let round = 0; round < count; round += 1) {
      await session.evaluate(kinds[round % kinds.length]?.(8 + round / 100, 5, 30)[0] ?? []);
      await session.clearCache();
    }
    return session.cacheInfo().heapBytes;
  };
  // Two passes through all kinds let the heap grow to its working size first. After that, 200 more
  // builds may add less than 16 MiB.
  const warm = await rebuild(2 * kinds.length);
  expect(await rebuild(200)).toBeLessThan(warm + 16 * 1024 ** 2);
});
