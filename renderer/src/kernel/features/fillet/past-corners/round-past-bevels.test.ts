/*
 * Rounds upright edges of a box below an already blended top, checking the volume taken off
 * against a sum over thin level slices, and expects a refusal where the rounds cannot fit.
 */
import { expect, it } from "vitest";

import { blendBlock, roundedOff } from "#test/support/kernel/blend-block.ts";
import { blended, make } from "#test/support/kernel/edited-part.ts";

/** 20 by 30 and 10 high, with its whole top bevelled or rounded by 0.5. */
const blendedTop = (kind: "chamfer" | "fillet") => () =>
  blended(kind, make.box([20, 30, 10]), 0.5, [10, 0, 10], [20, 15, 10], [10, 30, 10], [0, 15, 10]);

/** What a round of 2 takes off a square corner whose sides stand back by that much. */
function offCorner(inset: number): number {
  // The arc's centre is `far` from each side and the arc crosses a side at `near`. An inset of 0
  // gives 4 - π, one of 0.5 about 0.015; beyond 2 - √2 the arc would miss the corner.
  const far = 2 - inset;
  const near = Math.sqrt(4 - far ** 2);
  return far * (far - near) - 2 * (Math.asin(far / 2) - Math.asin(near / 2));
}

it("rounds upright edges below a bevelled top through its bevels", async () => {
  const { removed, keys } = await blendBlock(blendedTop("chamfer"), ["front|right", "back|left"], {
    kind: "fillet",
    radius: 2,
  });
  const steps = 1000;
  // Taken mid-slice: the bevel stands back by as much as it rises.
  const insets = Array.from({ length: steps }, (_, step) => ((step + 0.5) * 0.5) / steps);
  const amongBevels = insets.reduce((sum, inset) => sum + (offCorner(inset) * 0.5) / steps, 0);
  expect(removed).toBeCloseTo(2 * (roundedOff(2) * 9.5 + amongBevels), 4);
  expect(keys.filter((key) => key.startsWith("f:"))).toEqual(["f:round:0", "f:round:1"]);
});

it.each(["fillet", "chamfer"] as const)(
  "refuses rounds wider than half a box with a %s round its top",
  async (kind) => {
    // Two rounds of 10.5 would need 21 along a side of 20.
    const corners = ["front|left", "front|right", "back|left", "back|right"];
    await expect(blendBlock(blendedTop(kind), corners, { kind: "fillet", radius: 10.5 })).rejects.toThrow(
      "Fillet failed",
    );
  },
);
