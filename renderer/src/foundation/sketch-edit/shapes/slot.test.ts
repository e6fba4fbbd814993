/*
 * Checks both modes: (5, 0) lies 40 / 10 = 4 off the line, (0, -7) lies 3 inside radius 10.
 */
import { expect, it } from "vitest";

import { slotHalfWidthAt } from "./slot.ts";

it("measures a slot's width from its centre line or its arc", () => {
  const places = { first: [0, 0], second: [6, 8] } as const;
  expect(slotHalfWidthAt({ mode: "straight", ...places }, [5, 0])).toBeCloseTo(4);
  expect(slotHalfWidthAt({ mode: "arc", ...places }, [0, -7])).toBeCloseTo(3);
});
