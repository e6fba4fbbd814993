/*
 * Spreads the prongs of a mirrored fork and checks that each moves as a whole.
 */
import { expect, test } from "vitest";

import { mirroredOutline, together } from "#test/support/sketch/outline.ts";
import { resizedPlaces } from "#test/support/sketch/resized-places.ts";

test("the prongs of a mirrored fork stay as wide as they are when they go further apart", async () => {
  const fork = together(
    mirroredOutline({ a: [0, -43], b: [35, -43], c: [35, -35], d: [21, 32], e: [11, 32], f: [11, 0], g: [0, 0] }),
    { constraints: ["coincident g origin"] },
  );
  const { c, d, e } = await resizedPlaces(fork, "distance ef EF = 34");
  // The gap grows from 22 to 34, so e and d both move by 6, while c stays at 35.
  expect([c, d, e]).toEqual([
    [35, -35],
    [27, 32],
    [17, 32],
  ]);
});
