/*
 * Checks how `sketchCurveChain` follows curves from a given one through shared end points, and
 * whether `isChainClosed` recognises a loop. The sketches are small enough to trace by hand: a
 * rectangle, a zigzag with mixed directions, a junction that gains curves step by step, and a lone
 * circle.
 */
import { expect, it } from "vitest";

import { addRectangle } from "#foundation/model/sketch/shapes.ts";
import { EMPTY_SKETCH } from "#foundation/model/sketch/sketch.ts";

import { isChainClosed, sketchCurveChain } from "./chain.ts";
import { SketchComposer } from "./composer.ts";

it("runs around a closed loop from the given curve", () => {
  const { sketch, lineIds } = addRectangle(EMPTY_SKETCH, [0, 0], [2, 1]);
  const [l1, l2, l3, l4] = lineIds;
  const chain = sketchCurveChain(sketch, l3);
  // The forward walk collects l4, l1 and l2 and stops at l3, already seen; the backward walk then
  // finds nothing left, so no curve appears twice.
  expect(chain.map(({ id }) => id)).toEqual([l3, l4, l1, l2]);
  expect(isChainClosed(sketch, chain)).toBe(true);
});

it("turns curves around that run against the given one, before and after it", () => {
  const composer = new SketchComposer(EMPTY_SKETCH);
  // A zigzag through (0, 0), (1, 1), (2, 0), (3, 1) and (4, 0).
  const points = [0, 1, 2, 3, 4].map((x) => composer.addPoint([x, x % 2]));
  const [p0 = "", p1 = "", p2 = "", p3 = "", p4 = ""] = points;
  // Drawn from p1 to p0, while the chain runs from p0 to p4, so it is passed from its end to its
  // start.
  const before = composer.addLine(p1, p0);
  const given = composer.addLine(p1, p2);
  const after = composer.addLine(p3, p2);
  const last = composer.addLine(p3, p4);
  const chain = sketchCurveChain(composer.data, given);
  expect(chain).toEqual([
    { id: before, reversed: true },
    { id: given, reversed: false },
    { id: after, reversed: true },
    { id: last, reversed: false },
  ]);
  expect(isChainClosed(composer.data, chain)).toBe(false);
});

it("stops where three curves meet, and does not mix with construction geometry", () => {
  const composer = new SketchComposer(EMPTY_SKETCH);
  const [a, b, c, d] = [
    composer.addPoint([0, 0]),
    composer.addPoint([1, 0]),
    composer.addPoint([2, 1]),
    composer.addPoint([2, -1]),
  ];
  const line = composer.addLine(a, b);
  // The third argument makes this construction geometry, which does not count at `b` for a plain
  // line.
  composer.addLine(b, c, true);
  expect(sketchCurveChain(composer.data, line)).toHaveLength(1);
  const next = composer.addLine(b, d);
  expect(sketchCurveChain(composer.data, line).map(({ id }) => id)).toEqual([line, next]);
  // Now three plain lines meet at `b`, so the chain no longer reaches even `next`.
  composer.addLine(b, c);
  expect(sketchCurveChain(composer.data, line)).toHaveLength(1);
});

it("gives a closed curve alone, and nothing for points", () => {
  const composer = new SketchComposer(EMPTY_SKETCH);
  const center = composer.addPoint([0, 0]);
  const circle = composer.addCircle(center, 1);
  expect(sketchCurveChain(composer.data, circle)).toEqual([{ id: circle, reversed: false }]);
  expect(sketchCurveChain(composer.data, center)).toEqual([]);
});
