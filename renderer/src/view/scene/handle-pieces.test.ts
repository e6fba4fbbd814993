/*
 * Checks by their outermost points that the pieces of an arc cover its whole turn.
 */
import { expect, it } from "vitest";

import { handlePieces } from "./handle-pieces.ts";
import { PLAIN_SCENE } from "./scene-inputs.ts";

it.each([
  [180, false, 0],
  [-180, false, -10],
  [0, true, -10],
])("follows an arc of %i° all the way (ring: %s)", (value, ring, leastY) => {
  const arc = { handle: "", center: [0, 0, 0], axis: [0, 0, 1], ref: [1, 0, 0], radius: 10, hovered: false } as const;
  const points = handlePieces({ ...PLAIN_SCENE, angleHandles: [{ ...arc, value, ring }] }).flat();
  // Half a turn either way ends at x = -10. The lowest y tells the direction: only the negative
  // arc and the ring pass below 0.
  expect(Math.min(...points.map(([x]) => x))).toBeCloseTo(-10);
  expect(Math.min(...points.map(([, y]) => y))).toBeCloseTo(leastY);
});
