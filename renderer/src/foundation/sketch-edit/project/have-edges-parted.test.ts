/*
 * Checks `haveEdgesParted` on two separately projected lines whose ends share one place in the
 * older sketch, and in the newer one either move together or come apart.
 */
import { expect, it } from "vitest";

import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";
import { writtenSketch } from "#test/support/sketch/written-sketch.ts";

import { haveEdgesParted } from "./have-edges-parted.ts";

const signature = { curve: "line", midpoint: [0, 0, 0], length: 40, direction: null } as const;
const projections = ["south", "east"].map((side) => ({
  id: `j-${side}`,
  source: { kind: "edge", ref: { bodyId: "b", key: `top|${side}`, signature } } as const,
  entities: [side],
}));

/** Two sides, each projected by itself. */
const sides = (southEnd: Vec2, eastStart: Vec2): Sketch => ({
  ...writtenSketch({
    points: { a: [0, 0], b: southEnd, c: eastStart, d: [60, 40] },
    curves: { south: { kind: "line", a: "a", b: "b" }, east: { kind: "line", a: "c", b: "d" } },
  }),
  projections,
});

it.each<[now: Sketch, haveParted: boolean]>([
  [sides([90, 0], [90, 0]), false],
  [sides([55, 0], [60, 5]), true],
])("tells a corner that was rounded from one that has moved", (now, haveParted) => {
  // Before, b and c both lie at (60, 0). Moved to (90, 0) together they still have no gap, while
  // (55, 0) and (60, 5) are about 7.07 apart, far over the allowed 0.02.
  expect(haveEdgesParted(sides([60, 0], [60, 0]), now)).toBe(haveParted);
});
