/*
 * Checks that a sketch selected whole gives a box around its open curves too, while one of its
 * profiles gives a box around its own outline.
 */
import { expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { EvaluatedSketch } from "#foundation/model/evaluation/evaluated-sketch.ts";
import { principalPlaneFrame } from "#foundation/model/references/plane-frame.ts";

import { itemBounds } from "./item-bounds.ts";

it("takes in the open curves of a whole sketch, but not for one of its profiles", () => {
  const [a, b, c]: readonly [Vec3, Vec3, Vec3] = [
    [0, 0, 0],
    [4, 0, 0],
    [0, 3, 0],
  ];
  // The line runs from (4, 0) to (90, −7), well outside the 4 by 3 triangle, so x = 90 and y = −7
  // can reach a box only through the curves.
  const sketch: EvaluatedSketch = {
    featureId: "drawing",
    frame: principalPlaneFrame("XY", 0),
    curves: [{ entityId: "l1", kind: "line", construction: false, points: [b, [90, -7, 0]] }],
    profiles: [{ key: "r", outline: [a, b, c], holes: [], triangles: [], center: [1, 1, 0], area: 6 }],
  };
  const whole = { kind: "sketchProfile", featureId: "drawing" } as const;
  expect(itemBounds({ bodies: [], datums: [], sketches: [sketch] }, [whole, { ...whole, regionKey: "r" }])).toEqual([
    { min: [0, -7, 0], max: [90, 3, 0] },
    { min: [0, 0, 0], max: [4, 3, 0] },
  ]);
});
