/*
 * Checks the exploded layout from box models through to offsets. Each model becomes a scene,
 * explodeLayoutOf plans the moves of its units, and layoutOffsets gives the shift of each unit at
 * an amount from 0 to 1. A unit that stays has no entry in those offsets.
 */
import { expect, it } from "vitest";

import { boxModel } from "#test/support/values/explode-model.ts";

import { explodeSceneFor } from "../scene/explode-scene.ts";
import { boundsOverlap, shiftBounds } from "../unit-bounds.ts";

import { explodeLayoutOf, layoutOffsets } from "./explode-layout.ts";

type Boxes = Parameters<typeof boxModel>[0];

/**
 * Both screws reach from z = 6 to 18, through the plate and into the base, so the boxes overlap
 * until they are spread.
 */
const stack: Boxes = {
  base: [
    [0, 0, 0],
    [60, 60, 10],
  ],
  plate: [
    [0, 0, 10],
    [60, 60, 14],
  ],
  M3x8: [
    [5, 5, 6],
    [8, 8, 18],
  ],
  "Screw 2": [
    [50, 50, 6],
    [53, 53, 18],
  ],
};

it("takes a stack apart without an overlap, with its screws along their axes", () => {
  const scene = explodeSceneFor(boxModel(stack));
  expect(scene.units.map(({ fastener, shape }) => [fastener, shape?.kind])).toEqual([
    [false, "flat"],
    [false, "flat"],
    [true, "long"],
    [true, "long"],
  ]);
  const offsets = layoutOffsets(explodeLayoutOf(scene), 1);
  // No shift in x or y: the screw leaves along z, its long side.
  expect(offsets.get("component:M3x8")?.slice(0, 2)).toEqual([0, 0]);
  const placed = scene.units.map(({ key, bounds }) => shiftBounds(bounds, offsets.get(key) ?? [0, 0, 0]));
  // Each pair is compared once.
  placed.forEach((a, index) => placed.slice(index + 1).forEach((b) => expect(boundsOverlap(a, b)).toBeNull()));
  expect(layoutOffsets(explodeLayoutOf(scene), 0).size).toBe(0);
});

it("moves sub-assemblies first, and then what is in them", () => {
  const layout = explodeLayoutOf(
    explodeSceneFor(
      boxModel(
        {
          base: [
            [0, 0, 0],
            [60, 60, 10],
          ],
          wheel: [
            [0, 0, 10],
            [10, 10, 20],
          ],
          tyre: [
            [0, 0, 20],
            [10, 10, 30],
          ],
        },
        { inside: { wheel: "axle", tyre: "axle" } },
      ),
    ),
  );
  expect(layout.levelCount).toBe(2);
  const windows = layout.entries.map(({ id, contributions }) => [id, contributions.map(({ window }) => window[0])]);
  // The tyre moves twice: with its sub-assembly from 0, and within it from a third of the way.
  expect(Object.fromEntries(windows)).toMatchObject({ "component:tyre": [0, 1 / 3] });
});

it("lets the first of several parts in one place stay, and sends the others to either side", () => {
  const cube = [
    [0, 0, 0],
    [10, 10, 10],
  ] as const;
  const layout = explodeLayoutOf(explodeSceneFor(boxModel({ a: cube, b: cube, c: cube }, { loose: ["a", "b", "c"] })));
  const offsets = layoutOffsets(layout, 1);
  // The cubes are 10 wide, so a shift of 11 either way leaves a gap of 1 beside the first.
  expect([offsets.get("body:a"), offsets.get("body:b")?.[0], offsets.get("body:c")?.[0]]).toEqual([undefined, 11, -11]);
  expect(explodeLayoutOf(explodeSceneFor(boxModel({ a: cube }))).entries).toEqual([]);
});
