/*
 * Runs `compareBodies` in a kernel session on shapes whose differences follow from plain formulas,
 * then on two equal large balls, where the number of samples shows which mesh was used.
 */
import { expect, it } from "vitest";

import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { shapeSteps, type MakeShape } from "#test/support/kernel/shape-steps.ts";

import { compareBodies } from "./compare-bodies.ts";

const drilled =
  (radius: number): MakeShape =>
  ({ cut, box, cylinder }) =>
    cut(box([10, 10, 10]), cylinder(radius, 10, [5, 5, 0]));

it.each<[string, MakeShape, aMinusB: number, bMinusA: number, hausdorff: number]>([
  ["its twin", drilled(2), 0, 0, 0],
  ["one with a wider bore", drilled(2.1), 10 * Math.PI * (2.1 ** 2 - 4), 0, 0.1],
  ["a block around it", ({ box }) => box([10, 10, 10]), 0, 40 * Math.PI, 0],
])("compares a drilled block with %s", async (_name, b, aMinusB, bMinusA, hausdorff) => {
  const session = await openKernelSession({ operations: { compareBodies } });
  const { pairs } = await session.compareBodies(shapeSteps({ a: drilled(2), b }), { pairs: [{ a: "a", b: "b" }] });
  expect(pairs).toMatchObject([
    {
      volumeA: expect.closeTo(1000 - 40 * Math.PI, 3),
      aMinusB: expect.closeTo(aMinusB, 3),
      bMinusA: expect.closeTo(bMinusA, 3),
      hausdorff: expect.closeTo(hausdorff, 2),
    },
  ]);
});

const largeBall: MakeShape = ({ ball }) => ball(100);

it("tells by a coarse mesh that two large balls are the same", async () => {
  const session = await openKernelSession({ operations: { compareBodies } });
  const { pairs } = await session.compareBodies(shapeSteps({ a: largeBall, b: largeBall }), {
    pairs: [{ a: "a", b: "b" }],
  });
  // The volumes must be exactly 0: only then does `compareBodies` try the coarse mesh.
  expect(pairs).toMatchObject([{ aMinusB: 0, bMinusA: 0, hausdorff: expect.closeTo(0, 3) }]);
  // The distance would be near zero with a fine mesh too, so only this limit tells that the coarse
  // one was enough.
  expect(pairs[0]?.samples).toBeLessThan(50_000);
});
