import { expect, it } from "vitest";

import { movedHole, projectedHole } from "#test/support/sketch/moved-hole.ts";

import { resolveOutline } from "./placement.ts";

it("outlines a relief where the source of projected geometry is now", async () => {
  const context = { readFeatures: () => [projectedHole], readEvaluation: () => Promise.resolve(movedHole) };
  const { polygons } = await resolveOutline(context, { featureId: "s" });
  expect(Math.min(...polygons.flat().map(([x]) => x))).toBeCloseTo(37, 1);
});
