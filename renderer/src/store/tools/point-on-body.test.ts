/*
 * Checks `pointOnBody` with clicks on a box, a round pin and a bar: a row for each kind of snap,
 * one for the rounding of corners and one for a missing body.
 */
import { expect, it } from "vitest";

import { EMPTY_EVALUATION } from "#foundation/model/evaluation/evaluation-result.ts";
import { boxBody } from "#test/support/view/box-body.ts";
import { cylinderBody } from "#test/support/view/cylinder-body.ts";

import { pointOnBody, type BodyPointPick } from "./point-on-body.ts";

/**
 * The bar's sizes are there for the rounding: 5.55625 needs five decimals, while 150.1 must come
 * back without a tail.
 */
const evaluation = {
  ...EMPTY_EVALUATION,
  bodies: [
    boxBody("box", [0, 0, 0], [40, 40, 10]),
    cylinderBody("pin"),
    boxBody("bar", [0, 0, 0], [150.1, 5.55625, 9]),
  ],
};
const top = { kind: "face", bodyId: "box", faceKey: "+z" } as const;
const rim = { kind: "edge", bodyId: "box", edgeKey: "-y|+z" } as const;
/**
 * Looks straight down, half a millimetre beside the rim at y = 0, so the point has to be brought
 * onto the edge.
 */
const down = (x: number) => ({ origin: [x, 0.5, 50], direction: [0, 0, -1] }) as const;

// On the 40 by 40 top the reach is about 11.3 mm: [3, 1] is 3.2 mm from its corner, but [10, 30]
// is 14.1 mm from the centre and the nearest corner. On the rim it is 8 mm, so x = 17 snaps to the
// middle and x = 10 doesn't.
it.each<[string, BodyPointPick, unknown]>([
  ["the middle of a face", top, { point: [20, 20, 10], snap: "face center" }],
  ["a corner nearby", { ...top, point: [3, 1, 10] }, { point: [0, 0, 10], snap: "vertex" }],
  [
    "a corner as it was drawn",
    { kind: "face", bodyId: "bar", faceKey: "+z", point: [149, 5, 9] },
    { point: [150.1, 5.55625, 9], snap: "vertex" },
  ],
  ["the place itself", { ...top, point: [10, 30, 10] }, { point: [10, 30, 10], snap: "on face" }],
  ["the middle of an edge", { ...rim, ray: down(17) }, { point: [20, 0, 10], snap: "midpoint" }],
  ["a place on an edge", { ...rim, ray: down(10) }, { point: [10, 0, 10], snap: "on edge" }],
  [
    "the centre of a circle",
    { kind: "edge", bodyId: "pin", edgeKey: "top|wall" },
    { point: [expect.closeTo(0), expect.closeTo(0), 10], snap: "center" },
  ],
  ["nothing on a body that is gone", { ...top, bodyId: "gone" }, null],
])("takes %s", (_case, pick, found) => expect(pointOnBody(evaluation, pick)).toEqual(found));
