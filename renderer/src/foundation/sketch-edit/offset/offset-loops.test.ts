/*
 * Exercises the state of the offset tool and the signs of its distances on one sketch that holds
 * loops drawn either way round. The shapes are built in sequence, each call taking the sketch that
 * the one before returned, so the sketch of the last call holds them all and ids of every shape
 * are valid in it. A bow that crosses itself gets a sketch of its own.
 */
import { expect, it } from "vitest";

import { addCircle, addPolyline } from "#foundation/model/sketch/shapes.ts";
import { EMPTY_SKETCH } from "#foundation/model/sketch/sketch.ts";

import { offsetLoopDistances, offsetLoopIndex, offsetToolFromSelection } from "./offset-loops.ts";
import { offsetOutsideSign } from "./outside-sign.ts";

/** A square drawn clockwise, one drawn counter-clockwise, a circle and an open line. */
const clockwise = addPolyline(
  EMPTY_SKETCH,
  [
    [0, 0],
    [0, 9],
    [9, 9],
    [9, 0],
  ],
  { closed: true },
);
const counterClockwise = addPolyline(
  clockwise.sketch,
  [
    [20, 0],
    [29, 0],
    [29, 9],
    [20, 9],
  ],
  { closed: true },
);
const circle = addCircle(counterClockwise.sketch, [50, 0], 5);
const open = addPolyline(circle.sketch, [
  [70, 0],
  [80, 0],
]);
const { sketch } = open;
const [first = "", next = ""] = clockwise.lineIds;
const [second = ""] = counterClockwise.lineIds;
const [line = ""] = open.lineIds;

it("takes each selected loop once", () => {
  // The point is no curve and is skipped; `next` is joined to `first`, so it counts as a loop of
  // its own in "single" mode alone, which gives three.
  const ids = [clockwise.pointIds[0] ?? "", first, next, circle.circleId];
  const chains = offsetToolFromSelection(sketch, ids);
  expect(chains.curveId).toBe(first);
  expect(chains.loops.map(({ curveId }) => curveId)).toEqual([first, circle.circleId]);
  expect([next, circle.circleId, second].map((id) => offsetLoopIndex(sketch, chains, id))).toEqual([0, 1, -1]);
  expect(offsetToolFromSelection(sketch, ids, "single").loops).toHaveLength(3);
  expect(offsetToolFromSelection(sketch, []).curveId).toBeNull();
});

it("moves closed loops to the same side, whichever way they were drawn", () => {
  const tool = offsetToolFromSelection(sketch, [first, second, circle.circleId, line]);
  const distances = (distance: number) => offsetLoopDistances(sketch, tool, distance).map((loop) => loop.distance);
  // Outside signs are 1, -1, -1 and 0. Each is multiplied by the first, and the product 0 of the
  // open line falls back to 1.
  expect(distances(2)).toEqual([2, -2, -2, 2]);
  expect(distances(-2)).toEqual([-2, 2, 2, -2]);
  const loops = tool.loops.map((loop, i) => (i === 1 ? { ...loop, flip: true } : loop));
  expect(offsetLoopDistances(sketch, { ...tool, loops }, 2)[1]?.distance).toBe(2);
  // Alone, lines close no loop.
  expect(offsetLoopDistances(sketch, { ...tool, mode: "single" }, 2).map((loop) => loop.distance)).toEqual([
    2, 2, 2, 2,
  ]);
});

it("tells each lobe of a loop that crosses itself its own outside", () => {
  // Drawn once around on the left, where it is larger, and the other way round on the right.
  const bow = addPolyline(
    EMPTY_SKETCH,
    [
      [0, 0],
      [30, 10],
      [30, 2],
      [0, 20],
    ],
    { closed: true },
  );
  // Both lines run downwards, so their left is at greater x: inside the left lobe, outside the
  // right one.
  const [, right = "", , left = ""] = bow.lineIds;
  expect([offsetOutsideSign(bow.sketch, left), offsetOutsideSign(bow.sketch, right)]).toEqual([-1, 1]);
});
