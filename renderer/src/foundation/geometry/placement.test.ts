/*
 * Pins down the order and the conventions of placement steps by moving single points and
 * directions through composed transforms. Axes and normals are deliberately not of length 1, since
 * only their direction may count.
 */
import { expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { near } from "#test/support/values/near.ts";

import {
  composePlacements,
  rotationSteps,
  transformDirectionBy,
  transformPointBy,
  turnSteps,
  type PlacementStep,
} from "./placement.ts";

const close = (point: Vec3) => near(point, 12);
const QUARTER: PlacementStep = { kind: "rotate", point: [1, 0, 0], axis: [0, 0, 3], angle: Math.PI / 2 };
const MIRROR: PlacementStep = { kind: "mirror", point: [0, 0, 5], normal: [0, 0, 2] };

// The two shift cases show that order matters: [2, 0, 0] turns to [1, 1, 0] and shifts to [11, 1,
// 0], but shifted first to [12, 0, 0] it turns to [1, 11, 0].
it.each<[string, readonly PlacementStep[], from: Vec3, to: Vec3]>([
  ["nothing", [], [1, 2, 3], [1, 2, 3]],
  ["a turn about an axis beside the origin", [QUARTER], [2, 0, 0], [1, 1, 0]],
  ["a mirror plane with a long normal", [MIRROR], [1, 1, 0], [1, 1, 10]],
  ["a shift after a turn", [QUARTER, { kind: "translate", vector: [10, 0, 0] }], [2, 0, 0], [11, 1, 0]],
  ["a shift before a turn", [{ kind: "translate", vector: [10, 0, 0] }, QUARTER], [2, 0, 0], [1, 11, 0]],
])("moves a point by %s", (_case, steps, from, to) => {
  const placement = composePlacements(steps);
  expect(transformPointBy(placement, from)).toEqual(close(to));
  // Shifts and turns about Z leave this direction alone, the mirror flips it, and the result has
  // length 1.
  expect(transformDirectionBy(placement, [0, 0, 7])).toEqual(close([0, 0, steps.includes(MIRROR) ? -1 : 1]));
});

it("turns about X, Y and Z in this order, then shifts", () => {
  const steps = rotationSteps({ rx: 90, ry: 0, rz: 90, pivot: [0, 0, 1], dx: 0, dy: 0, dz: 5 });
  expect(steps.map(({ kind }) => kind)).toEqual(["rotate", "rotate", "translate"]);
  // Up, then to −Y, then to +X.
  expect(transformPointBy(composePlacements(steps), [0, 0, 2])).toEqual(close([1, 0, 6]));
});

it("takes off whole turns, however many they are", () => {
  expect(turnSteps([1, 2, 3], [0, 0, 1], 450)).toEqual(turnSteps([1, 2, 3], [0, 0, 1], 90));
  // Close to the largest finite number, yet its remainder is still exactly zero, so no step is
  // left.
  expect(turnSteps([1, 2, 3], [0, 0, 1], -360 * 2 ** 1015)).toEqual([]);
});
