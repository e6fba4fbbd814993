/*
 * Checks which regions `profilesFromSelection` stores for a selected sketch: holes are left out of
 * a whole sketch, but a region chosen by its key is kept.
 */
import { expect, it } from "vitest";

import { EMPTY_EVALUATION } from "#foundation/model/evaluation/evaluation-result.ts";
import { circles, rectangle, sketchStep, together } from "#test/support/kernel/solid-steps.ts";

import { profilesFromSelection } from "./selected-references.ts";

const PLATE = rectangle([0, 0], 40, 20);
const EDGE = "line0+line1+line2+line3";

// The last two columns are the selected region and the regions expected; undefined there means a
// reference without `regions`, as when nothing had to be left out. With a pin in the hole, the
// ring `circle0` goes and the pin `circle1` stays.
it.each([
  ["a plate", PLATE, undefined, undefined],
  ["a plate with a hole", together(PLATE, circles([10, 10, 5])), undefined, [EDGE]],
  ["a plate with a pin in its hole", together(PLATE, circles([10, 10, 5], [10, 10, 2])), undefined, ["circle1", EDGE]],
  ["two discs", circles([0, 0, 5], [20, 0, 5]), undefined, undefined],
  ["the hole alone", together(PLATE, circles([10, 10, 5])), "circle0", ["circle0"]],
])("takes of %s what is drawn as solid", (_what, written, regionKey, regions) => {
  // Profiles are read from the sketch step in `features`, so an empty evaluation is enough.
  const [profile] = profilesFromSelection({
    selection: [{ kind: "sketchProfile", featureId: "s", ...(regionKey !== undefined && { regionKey }) }],
    features: [sketchStep("s", written)],
    evaluation: EMPTY_EVALUATION,
  });
  expect(profile).toEqual({ kind: "sketch", featureId: "s", ...(regions && { regions }) });
});
