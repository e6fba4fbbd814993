/*
 * Builds random models, generates steps for them and has the path checker replay the result, which
 * must find no part driven through another. `takenApart` does this for both kinds of model: stacks
 * of boxes on a base, and cabinets with filled drawers. The random numbers come from fixed seeds,
 * so each run sees the same models. Adding, removing or moving a call to `random` changes every
 * model drawn after it.
 */
import { expect, it } from "vitest";

import { seededRandom } from "#foundation/basics/math/seeded-random.ts";
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { parseComponentRefKey } from "#foundation/model/assembly/component-ref.ts";
import type { ExplodeView } from "#foundation/model/explode/explode-view.ts";
import { explodeSceneFor } from "#foundation/model/explode/scene/explode-scene.ts";
import { boxModel } from "#test/support/values/explode-model.ts";
import { boxClearance } from "#test/support/values/overlapping-boxes.ts";

import { clearanceOf } from "../clearance/pair-overlap.ts";
import { checkExplodePaths } from "../path-check/check-paths.ts";

import { travelUntilBlocked } from "./exit-probe.ts";
import { generateExplodeSteps } from "./generate-steps.ts";

/** A base with boxes that were dropped on it, and pins through some of them. */
function randomStack(random: () => number): Parameters<typeof boxModel>[0] {
  // Gives whole numbers with both ends included; the ends come up half as often as the numbers
  // between them.
  const between = (low: number, high: number): number => Math.round(low + random() * (high - low));
  const boxes: Record<string, readonly [Vec3, Vec3]> = {
    base: [
      [0, 0, 0],
      [60, 60, 5],
    ],
  };
  const count = between(2, 8);
  for (let index = 1; index <= count; index += 1) {
    // The first two boxes are blocks and draw no number here, because the index is tested first.
    const isPin = index > 2 && random() < 0.3;
    const [width, depth, height] = isPin ? [3, 3, between(5, 25)] : [between(5, 40), between(5, 40), between(2, 15)];
    const [x, y] = [between(0, 60 - width), between(0, 60 - depth)];
    // Collects every box whose outline overlaps the new one as seen from above. Outlines that
    // merely share an edge do not count, so boxes may stand side by side.
    const below = Object.values(boxes).filter(
      ([min, max]) => min[0] < x + width && max[0] > x && min[1] < y + depth && max[1] > y,
    );
    // Resting on the highest box below keeps boxes from overlapping: above tops at 5 and 12 the
    // new one starts at 12.
    const z = Math.max(5, ...below.map(([, max]) => max[2]));
    // The number keeps the keys apart, while step names drop it, so "Pin 3" and "Pin 5" can share
    // a step.
    boxes[isPin ? `Pin ${index}` : `Block ${index}`] = [
      [x, y, z],
      [x + width, y + depth, z + height],
    ];
  }
  return boxes;
}

/** Puts some parts into the folders of others, which then carry them. */
function nested(names: readonly string[], share: number, random: () => number): Readonly<Record<string, string>> {
  // A carrier is picked from the names before it, so nesting cannot form a circle. The first name
  // can pick no other than itself and is filtered out below.
  const carriers = names.map((name, index) => [name, names[Math.floor(random() * index)] ?? name] as const);
  return Object.fromEntries(carriers.filter(([name, carrier]) => name !== carrier && random() < share));
}

const WALL = 1;

type Cabinet = Required<Pick<NonNullable<Parameters<typeof boxModel>[1]>, "inside" | "partOf">> & {
  readonly boxes: Parameters<typeof boxModel>[0];
};

/** Drawers side by side in a cabinet that is open at the front, with trays in them and boxes in those. */
function randomCabinet(levels: number, random: () => number): Cabinet {
  // The roof at 60 leaves room for the tallest contents: with three levels they can reach just
  // under 52.
  const boxes: Record<string, readonly [Vec3, Vec3]> = {
    cabinet: [
      [0, 0, -5],
      [200, 100, 0],
    ],
    roof: [
      [0, 0, 60],
      [200, 100, 65],
    ],
  };
  const inside: Record<string, string> = {};
  const partOf: Record<string, string> = { roof: "cabinet" };
  /** A floor and four walls, with one to three things side by side between them. */
  function addTray(name: string, min: Vec3, max: Vec3, level: number): void {
    const [[x0, y0, z0], [x1, y1, z1]] = [min, max];
    // The sides touch but do not overlap: all four walls stand on the floor, and front and back
    // fit between left and right.
    const sides: Readonly<Record<string, readonly [Vec3, Vec3]>> = {
      floor: [min, [x1, y1, z0 + WALL]],
      left: [
        [x0, y0, z0 + WALL],
        [x0 + WALL, y1, z1],
      ],
      right: [[x1 - WALL, y0, z0 + WALL], max],
      front: [
        [x0 + WALL, y0, z0 + WALL],
        [x1 - WALL, y0 + WALL, z1],
      ],
      back: [
        [x0 + WALL, y1 - WALL, z0 + WALL],
        [x1 - WALL, y1, z1],
      ],
    };
    for (const [side, corners] of Object.entries(sides)) {
      boxes[`${name} ${side}`] = corners;
      partOf[`${name} ${side}`] = name;
    }
    const count = 1 + Math.floor(random() * 3);
    const width = (x1 - x0 - 2 * WALL) / count;
    for (let index = 0; index < count; index += 1) {
      const content = `${name}.${index}`;
      // The contents fill the inner width without play, so they touch each other and the walls.
      const left = x0 + WALL + index * width;
      // Contents are 0.5 to 1.4 times as high as the inside. In a drawer 20 high that is 9.5 to
      // 26.6, so some stick out over the walls.
      const top = z0 + WALL + (z1 - z0 - WALL) * (0.5 + 0.9 * random());
      const corners: readonly [Vec3, Vec3] = [
        [left, y0 + WALL, z0 + WALL],
        [left + width, y1 - WALL, top],
      ];
      inside[content] = name;
      if (level > 1) addTray(content, ...corners, level - 1);
      else boxes[content] = corners;
    }
  }
  // The limit is drawn anew before each pass. The second drawer is as good as certain, the third
  // needs a number above 0.5, and a fourth is impossible.
  for (let drawer = 0; drawer < 1 + 2 * random(); drawer += 1) {
    addTray(
      `drawer${drawer}`,
      [65 * drawer, 10, 0],
      [65 * drawer + 30 + 30 * random(), 50 + 40 * random(), 20],
      levels,
    );
  }
  return { boxes, inside, partOf };
}

/** What comes of the steps that are found for the model. */
async function takenApart(...model: Parameters<typeof boxModel>) {
  const context = boxModel(...model);
  const scene = explodeSceneFor(context);
  const measure = clearanceOf({ measureClearance: boxClearance(context.bodies) }, []);
  const { steps, notes } = await generateExplodeSteps(scene, travelUntilBlocked(measure));
  const view: ExplodeView = {
    id: "v",
    name: "v",
    steps: steps.map(({ unitKeys, ...step }, index) => ({
      ...step,
      id: `s${index}`,
      components: unitKeys.flatMap((key) => parseComponentRefKey(key) ?? []),
    })),
  };
  // Left to the caller to run, so that a model with forced steps can be skipped before any
  // checking.
  const check = () => checkExplodePaths(scene, view, measure, { maxExactCalls: Infinity });
  return { steps, notes, check };
}

it.each([0, 0.3])("drives no part of a random stack through another, with %d of them nested", async (share) => {
  const random = seededRandom(17);
  let [freeViews, joinedSteps] = [0, 0];
  // oxlint-disable no-await-in-loop -- one stack after the other
  for (let round = 0; round < 300; round += 1) {
    const boxes = randomStack(random);
    // Leaves out the base, which was added first, so it neither carries nor is carried.
    const names = Object.keys(boxes).slice(1);
    const { steps, notes, check } = await takenApart(boxes, { inside: nested(names, share, random) });
    // A forced step goes through other parts by definition, so the checker would rightly object.
    if (notes.length > 0) continue;
    const { ok, violations } = await check();
    // The boxes stand on both sides so that a failure prints the stack that caused it.
    expect({ ok, violations, boxes }).toEqual({ ok: true, violations: [], boxes });
    freeViews += 1;
    joinedSteps += steps.filter(({ unitKeys }) => unitKeys.length > 1).length;
  }
  // Keeps the test from passing on skipped rounds: more than 250 of the 300 stacks must come apart
  // freely, and some steps must move several parts.
  expect(freeViews).toBeGreaterThan(250);
  expect(joinedSteps).toBeGreaterThan(10);
});

it.each([1, 2, 3])("empties drawers that hold %d levels only once they are out", async (levels) => {
  const random = seededRandom(levels);
  for (let round = 0; round < 6; round += 1) {
    const { boxes, ...fields } = randomCabinet(levels, random);
    const { notes, check } = await takenApart(boxes, fields);
    const { ok, violations } = await check();
    // No cabinet is skipped here: each must come apart without a forced step.
    expect({ notes, ok, violations }).toEqual({ notes: [], ok: true, violations: [] });
  }
});
