import { afterEach, expect, it } from "vitest";

import { preferencesStore } from "#store/preferences/preferences-store.ts";
import { assemblyOf, jointOf } from "#test/support/values/assemblies.ts";

import { motionCheckStore } from "../motion-check-store.ts";

import { clearanceCardOptions } from "./clearance-card-options.ts";

afterEach(() => preferencesStore.getState().resetPreferences());

it("names joints as the user does, and tells a collision in the user's unit", () => {
  const named = [
    jointOf("joint-1", "base", "a", { name: "Lid" }),
    jointOf("joint-2", "a", "b", { name: "Piston", kind: "cylindrical" }),
  ];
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
  const options = clearanceCardOptions(
    { ...motionCheckStore.getState(), report },
    { assembly, motionStudies: [], explodeViews: [] },
    (id) => id,
  );
  const [over] = options;
  expect(over && "options" in over && over.options.map(({ label }) => label)).toEqual([
    "Lid",
    "Piston turn",
    "Piston travel",
    "Gears",
  ]);
  expect(options).toContainEqual(expect.objectContaining({ text: "Rod and Bore touch at 1 in (clear up to 0.5 in)." }));
});
