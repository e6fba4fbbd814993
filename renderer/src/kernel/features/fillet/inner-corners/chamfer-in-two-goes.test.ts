/*
 * Chamfers the whole outline of a spanner's end face in one step and checks that there are no
 * errors, that the right volume is gone and that each side has its bevel. The expected volume
 * comes from areaAt, which measures the outline at three insets and so needs nothing from the
 * kernel.
 */
import { expect, it } from "vitest";

import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { extrudeStep, faceRef, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { arc, line } from "#test/support/sketch/written-sketch.ts";

const HEAD = 24;
const HANDLE = { end: 130, top: 10.87, bottom: -5.13 };
const JAW = { top: 8.77, bottom: -8.23 };
const onHead = (y: number, side: 1 | -1): Vec2 => [side * Math.sqrt(HEAD ** 2 - y ** 2), y];

/** Of the outline that lies further in by this much. */
function areaAt(inset: number): number {
  const radius = HEAD - inset;
  // Adds up 2000 thin strips, each as wide as at its middle height; widthAt gets half the width of
  // the disc there.
  const between = (bottom: number, top: number, widthAt: (halfHead: number) => number): number => {
    const step = (top - bottom) / 2000;
    const widths = Array.from({ length: 2000 }, (_, index) =>
      widthAt(Math.sqrt(radius ** 2 - (bottom + (index + 0.5) * step) ** 2)),
    );
    return step * widths.reduce((sum, width) => sum + width, 0);
  };
  // The handle narrows from both sides and loses inset at its end; counting starts at the head's
  // circle, as the disc is added whole below.
  const handle = between(HANDLE.bottom + inset, HANDLE.top - inset, (halfHead) => HANDLE.end - inset - halfHead);
  // The jaw widens instead, and its floor at x 0 moves inset to the right, hence halfHead + inset.
  const jaw = between(JAW.bottom - inset, JAW.top + inset, (halfHead) => halfHead + inset);
  return Math.PI * radius ** 2 + handle - jaw;
}

it("bevels all round the outline of a spanner, whose handle joins its head at an angle", async () => {
  const { end, top, bottom } = HANDLE;
  const points = {
    middle: [0, 0],
    a: onHead(top, 1),
    b: onHead(JAW.top, -1),
    c: [0, JAW.top],
    d: [0, JAW.bottom],
    e: onHead(JAW.bottom, -1),
    f: onHead(bottom, 1),
    g: [end, bottom],
    h: [end, top],
  } as const;
  const handle = { l1: line("f", "g"), l2: line("g", "h"), l3: line("h", "a") };
  const jaw = { l4: line("e", "d"), l5: line("d", "c"), l6: line("c", "b") };
  // The library fails only where the outline begins like this.
  const outline = { points, curves: { a1: arc("middle", "e", "f"), ...handle, ...jaw, a2: arc("middle", "a", "b") } };
  const session = await openKernelSession();
  const steps = [sketchStep("s", outline), extrudeStep("e", "s")];
  const plain = await session.evaluate(steps);
  // The face is named on the unbevelled body, and the rule takes in its whole outline, so edges
  // can stay empty.
  const rule = { kind: "faceEdges", face: faceRef(plain, "body:e", "e:end:0") };
  const chamfer = { id: "f", name: "F", kind: "chamfer", suppressed: false, distance: 1, edges: [], rules: [rule] };
  const { errors, bodies } = await session.evaluate([...steps, chamfer]);
  expect(errors).toEqual({});
  // Between the outlines at the foot, in the middle and at the top of the bevel.
  const removed = (areaAt(0) * 5 - 4 * areaAt(0.5) - areaAt(1)) / 6;
  // The bevelled layer is 1 high and keeps (A0 + 4 · A0.5 + A1) / 6; taken from A0, that leaves
  // the factor 5 above.
  expect((plain.bodies[0]?.volume ?? 0) - (bodies[0]?.volume ?? 0)).toBeCloseTo(removed, 2);
  // Two arcs and six lines make eight sides.
  expect(bodies[0]?.faces.filter(({ key }) => key.startsWith("f:chamfer"))).toHaveLength(8);
});
