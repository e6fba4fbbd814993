import { expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { parseComponentRefKey } from "#foundation/model/assembly/component-ref.ts";
import type { ExplodeView } from "#foundation/model/explode/explode-view.ts";
import { explodeSceneFor } from "#foundation/model/explode/scene/explode-scene.ts";
import { boxModel } from "#test/support/values/explode-model.ts";
import { boxClearance } from "#test/support/values/overlapping-boxes.ts";
import { seededRandom } from "#test/support/values/seeded-random.ts";

import { clearanceOf } from "../clearance/pair-overlap.ts";
import { checkExplodePaths } from "../path-check/check-paths.ts";

import { travelUntilBlocked } from "./exit-probe.ts";
import { generateExplodeSteps } from "./generate-steps.ts";

/** A base with boxes that were dropped on it, and pins through some of them. */
function randomStack(random: () => number): Parameters<typeof boxModel>[0] {
  const between = (low: number, high: number): number => Math.round(low + random() * (high - low));
  const boxes: Record<string, readonly [Vec3, Vec3]> = {
    base: [
      [0, 0, 0],
      [60, 60, 5],
    ],
  };
  const count = between(2, 8);
  for (let index = 1; index <= count; index += 1) {
    const isPin = index > 2 && random() < 0.3;
    const [width, depth, height] = isPin ? [3, 3, between(5, 25)] : [between(5, 40), between(5, 40), between(2, 15)];
    const [x, y] = [between(0, 60 - width), between(0, 60 - depth)];
    const below = Object.values(boxes).filter(
      ([min, max]) => min[0] < x + width && max[0] > x && min[1] < y + depth && max[1] > y,
    );
    const z = Math.max(5, ...below.map(([, max]) => max[2]));
    boxes[isPin ? `Pin ${index}` : `Block ${index}`] = [
      [x, y, z],
      [x + width, y + depth, z + height],
    ];
  }
  return boxes;
}

/** Puts some parts into the folders of others, which then carry them. */
function nested(names: readonly string[], share: number, random: () => number): Readonly<Record<string, string>> {
  const carriers = names.map((name, index) => [name, names[Math.floor(random() * index)] ?? name] as const);
  return Object.fromEntries(carriers.filter(([name, carrier]) => name !== carrier && random() < share));
}

it.each([0, 0.3])("drives no part of a random stack through another, with %d of them nested", async (share) => {
  const random = seededRandom(17);
  let [freeViews, joinedSteps] = [0, 0];
  // oxlint-disable no-await-in-loop -- one stack after the other
  for (let round = 0; round < 300; round += 1) {
    const boxes = randomStack(random);
    const names = Object.keys(boxes).slice(1);
    const context = boxModel(boxes, { inside: nested(names, share, random) });
    const scene = explodeSceneFor(context);
    const measure = clearanceOf({ measureClearance: boxClearance(context.bodies) }, []);
    const { steps } = await generateExplodeSteps(scene, travelUntilBlocked(measure));
    if (steps.some(({ forced }) => forced)) continue;
    const view: ExplodeView = {
      id: "v",
      name: "v",
      steps: steps.map(({ unitKeys, ...step }, index) => ({
        ...step,
        id: `s${index}`,
        components: unitKeys.flatMap((key) => parseComponentRefKey(key) ?? []),
      })),
    };
    const { ok, violations } = await checkExplodePaths(scene, view, measure);
    expect({ ok, violations, boxes }).toEqual({ ok: true, violations: [], boxes });
    freeViews += 1;
    joinedSteps += steps.filter(({ unitKeys }) => unitKeys.length > 1).length;
  }
  expect(freeViews).toBeGreaterThan(250);
  expect(joinedSteps).toBeGreaterThan(10);
});
