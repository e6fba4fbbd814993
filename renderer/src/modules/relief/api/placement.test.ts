/*
 * Tests that `resolveOutline` follows the current evaluation, both for the frame of a sketch and
 * for the geometry projected into it.
 */
import { expect, it } from "vitest";

import { principalPlaneFrame } from "#foundation/model/references/plane-frame.ts";
import { movedHole, projectedHole } from "#test/support/sketch/moved-hole.ts";

import { resolveOutline } from "./placement.ts";

it("outlines a relief where the sketch and the source of its projected geometry are now", async () => {
  // Each evaluated sketch gets the XY plane at offset 7, which is where the expected origin [0, 0,
  // 7] comes from.
  const sketches = movedHole.sketches.map((sketch) => ({ ...sketch, frame: principalPlaneFrame("XY", 7) }));
  const readEvaluation = () => Promise.resolve({ ...movedHole, sketches });
  const context = { readFeatures: () => [projectedHole], readEvaluation };
  const { polygons, frame } = await resolveOutline(context, { featureId: "s" });
  expect(frame?.origin).toEqual([0, 0, 7]);
  expect(Math.min(...polygons.flat().map(([x]) => x))).toBeCloseTo(37, 1);
});
