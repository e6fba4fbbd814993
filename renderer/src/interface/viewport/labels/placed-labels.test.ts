/*
 * Checks where values end up around arrows, cards and knobs. Most projections just drop z, so that
 * millimetres read as pixels.
 */
import { expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import { placedLabels } from "./placed-labels.ts";

it.each([false, true])("puts a value beyond its arrow's tip, wherever that points (by touch: %s)", (byTouch) => {
  for (let degrees = 0; degrees < 360; degrees += 15) {
    const pointing: Vec3 = [Math.cos((degrees * Math.PI) / 180), Math.sin((degrees * Math.PI) / 180), 0];
    const [placed] = placedLabels(
      [{ key: "a", label: "Depth", unit: "mm", value: -12.5, at: [300, 200, 0], pointing, commit() {} }],
      { size: { width: 600, height: 400 }, project: ([x, y]) => [x, y], lengthUnit: "mm", byTouch },
    );
    const [x, y] = [(placed?.x ?? 0) - 300, (placed?.y ?? 0) - 200];
    // The dot product over the distance is the cosine between arrow and label; 1 means that the
    // label lies straight ahead of the tip.
    expect((x * pointing[0] + y * pointing[1]) / Math.hypot(x, y), `at ${degrees}°`).toBeCloseTo(1, 6);
    expect(Math.abs(x) > 40 || Math.abs(y) > 20, `at ${degrees}°`).toBe(true);
  }
});

it("takes a value out from under a card", () => {
  const [placed] = placedLabels([{ key: "a", label: "Depth", unit: "mm", value: 3, at: [300, 200, 0], commit() {} }], {
    size: { width: 600, height: 400 },
    project: ([x, y]) => [x, y],
    lengthUnit: "mm",
    byTouch: false,
    covered: [{ left: 150, right: 450, top: 0, bottom: 220 }],
  });
  // The card ends at 220 and half the label's height is 11, so its centre must lie below 231.
  expect(placed?.y).toBeGreaterThan(231);
});

it("keeps a value off the whole head of its arrow where a card lies beyond that", () => {
  const label = {
    key: "a",
    label: "Depth",
    unit: "mm",
    value: -12.5,
    at: [300, 200, 0],
    pointing: [0, -1, 0],
  } as const;
  const [placed] = placedLabels([{ ...label, commit() {} }], {
    size: { width: 600, height: 400 },
    // At 20 pixels for each millimetre.
    project: ([x, y]) => [300 + 20 * (x - 300), 200 + 20 * (y - 200)],
    lengthUnit: "mm",
    byTouch: false,
    covered: [{ left: 150, right: 450, top: 0, bottom: 198 }],
  });
  // The head counts as 6 millimetres, here 120 pixels, and runs down from the tip at 200 to 320.
  // The card closes off the side above, so the value has to go sideways or far down.
  expect(Math.abs((placed?.x ?? 300) - 300) > 30 || (placed?.y ?? 0) > 280).toBe(true);
});

it("keeps a value off the knob of another handle", () => {
  const shown = { label: "Turn", unit: "deg", value: 0, commit() {} } as const;
  const [placed] = placedLabels(
    [
      { ...shown, key: "a", at: [300, 218, 0] },
      { ...shown, key: "b", at: [100, 100, 0], knob: [300, 200, 0] },
    ],
    { size: { width: 600, height: 400 }, project: ([x, y]) => [x, y], lengthUnit: "mm", byTouch: false },
  );
  // Half the knob and half the label's height make 8 + 11 = 19. The first label is placed before
  // the second, so knobs must be known before any label is placed.
  expect(Math.hypot((placed?.x ?? 300) - 300, (placed?.y ?? 200) - 200)).toBeGreaterThan(19);
});
