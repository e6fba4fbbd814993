/*
 * Compares directionAt and angleOf with Math.cos, Math.sin and Math.atan2 over several turns, then
 * checks huge angles and the exact results on the axes.
 */
import { expect, it } from "vitest";

import { angleOf, directionAt } from "./direction.ts";

// The steps run to about 25.7 radians, just over four turns each way.
it("agrees with the engine's own functions but for last bits, turn after turn", () => {
  let largest = 0;
  for (let i = -20_000; i <= 20_000; i++) {
    const angle = i / 777;
    const [cos, sin] = directionAt(angle);
    // Three times the length, since angleOf must not depend on it.
    const back = angleOf([cos * 3, sin * 3]);
    largest = Math.max(largest, Math.abs(cos - Math.cos(angle)), Math.abs(sin - Math.sin(angle)));
    largest = Math.max(largest, Math.abs(back - Math.atan2(sin, cos)));
  }
  expect(largest).toBeLessThan(1e-15);
});

it.each([2e6, -1e12, 1e18, 1e308])("gives a direction for %d radians, too", (angle) => {
  const [cos, sin] = directionAt(angle);
  expect(Math.hypot(cos, sin)).toBeCloseTo(1, 12);
});

it.each([
  { vector: [0, 0], angle: 0 },
  { vector: [5, 0], angle: 0 },
  { vector: [0, 5], angle: Math.PI / 2 },
  { vector: [-5, 0], angle: Math.PI },
  { vector: [0, -5], angle: -Math.PI / 2 },
  { vector: [-5, -5], angle: (-3 * Math.PI) / 4 },
] as const)("gives the angle of $vector exactly", ({ vector, angle }) => {
  // toBe tells 0 from -0, so the sign of zero counts as well.
  expect(angleOf(vector)).toBe(angle);
});
