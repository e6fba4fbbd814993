/*
 * Finds the regions of written sketches and checks by key which of them count as material.
 */
import { expect, it } from "vitest";

import { rectangle, together } from "#test/support/kernel/solid-steps.ts";
import { writtenSketch, type WrittenSketch } from "#test/support/sketch/written-sketch.ts";

import { sketchProfiles } from "./sketch-profiles.ts";
import { solidRegions } from "./solid-regions.ts";

/** A frame with a square in its middle, as a "®" has its letter. */
const outline = "M0 0L9 0L9 9L0 9ZM1 1L1 8L8 8L8 1ZM3 3L6 3L6 6L3 6Z";
const REGISTERED: WrittenSketch = {
  points: { at: [5, 5] },
  curves: { t: { kind: "text", anchor: "at", text: "®", font: "", outline, height: 1, angle: 0 } },
};

// Ring and letter share the text "t", so the ring doesn't count as around the letter; the plate
// does for both, and one outline around a region is odd, so it is no material.
it.each<[what: string, sketch: WrittenSketch, solid: string[]]>([
  ["the letter within the ring of a sign", REGISTERED, ["t.0", "t.2"]],
  [
    "none of it where it is cut out of a plate",
    together(REGISTERED, rectangle([0, 0], 60, 40)),
    ["line0+line1+line2+line3"],
  ],
])("takes for solid %s", (_what, sketch, solid) => {
  // Order matters here too: the filter keeps the regions sorted by key.
  expect(solidRegions(sketchProfiles(writtenSketch(sketch))).map(({ key }) => key)).toEqual(solid);
});
