/*
 * Checks that a box moves to its shown place and that a point on it finds its way back.
 */
import { expect, it } from "vitest";

import { near } from "#test/support/values/near.ts";
import { boxBody } from "#test/support/view/box-body.ts";

import { pointAtRest, transformedBodies } from "./transformed-bodies.ts";

it("finds the point of the document for a point of a turned and moved body", () => {
  // Stored by columns: x becomes 100 - y, y becomes x and z grows by 5, so (10, 20, 30) lands on
  // (80, 10, 35).
  const quarterTurn = new Float32Array([0, 1, 0, 0, -1, 0, 0, 0, 0, 0, 1, 0, 100, 0, 5, 1]);
  const transforms = new Map([["box", quarterTurn]]);
  const body = boxBody("box", [0, 0, 0], [10, 20, 30]);
  const [shown] = transformedBodies([body], transforms);
  expect([shown?.min, shown?.max]).toEqual([
    [80, 0, 5],
    [100, 10, 35],
  ]);
  expect(pointAtRest([80, 10, 35], transforms, "box")).toEqual(near([10, 20, 30], 2));
  expect(pointAtRest([80, 10, 35], transforms, "other")).toEqual([80, 10, 35]);
});
