/*
 * Tests the clearance card's options from end to end, with the real preferences store and the real
 * text functions. A made-up report in millimetres goes in, and the menu labels and result notes
 * are compared in inches.
 */
import { afterEach, expect, it } from "vitest";

import { preferencesStore } from "#store/preferences/preferences-store.ts";
import { assemblyOf, jointOf } from "#test/support/values/assemblies.ts";

import { motionCheckStore } from "../motion-check-store.ts";
import type { MotionSweepReport } from "../sweep/sweep-motion.ts";

import { clearanceCardOptions } from "./clearance-card-options.ts";

// The unit lives in a store that the tests share, so it is put back after each one.
afterEach(() => preferencesStore.getState().resetPreferences());

it("names joints as the user does, and tells collisions and gaps in the user's unit", () => {
  const named = [
    jointOf("joint-1", "base", "a", { name: "Lid" }),
    jointOf("joint-2", "a", "b", { name: "Piston", kind: "cylindrical" }),
  ];
  // The coupling gets an entry of its own after the joints. The cylindrical joint gives two, turn
  // and travel, so two joints and a coupling make four labels.
  const assembly = assemblyOf(named, { couplings: [{ id: "coupling-1", name: "Gears", gears: { "joint-1": 1 } }] });
  preferencesStore.setState({ units: "in" });
  const touch = { relation: "contact", distance: 0, overlapVolume: 0, pointA: [0, 0, 0], pointB: [0, 0, 0] } as const;
  const report = {
    label: "joint-2.travel",
    unit: "mm",
    from: 0,
    to: 50.8,
    minClearance: 0,
    step: 0.25,
    pairs: [],
    firstViolation: { a: "Rod", b: "Bore", at: 25.4, lastClear: 12.7, ...touch },
    minDistance: 0,
    lowerBound: null,
    proven: false,
    exactCalls: 9,
    ms: 1,
    cancelled: false,
    truncated: false,
    bodies: 2,
  } as const;
  const optionsFor = (shown: MotionSweepReport) =>
    clearanceCardOptions(
      { ...motionCheckStore.getState(), report: shown },
      { assembly, motionStudies: [], explodeViews: [] },
      (id) => id,
    );
  const options = optionsFor(report);
  // The target menu comes first in the options; the "in" check narrows the union to an option that
  // has choices.
  const [over] = options;
  expect(over && "options" in over && over.options.map(({ label }) => label)).toEqual([
    "Lid",
    "Piston turn",
    "Piston travel",
    "Gears",
  ]);
  // 25.4 mm reads as 1 in, and the last clear place, 12.7 mm, as 0.5 in.
  expect(options).toContainEqual(expect.objectContaining({ text: "Rod and Bore touch at 1 in (clear up to 0.5 in)." }));

  // The smallest gap that was measured is no bound.
  const clear = { ...report, firstViolation: null, minDistance: 76.2, lowerBound: 12.7, proven: true };
  // The text has to show the lower bound of 12.7 mm, 0.5 in, and not the measured 76.2 mm, which
  // would read 3 in.
  const text = "Clear over 0 in…2 in: ≥ 0.5 in (proven, 9 exact samples).";
  expect(optionsFor(clear)).toContainEqual(expect.objectContaining({ text }));
});
