/*
 * Checks that drawnRegions, given a sketch with one point moved, finds the same areas as a full
 * search and keeps the regions that the move leaves alone.
 */
import { expect, it } from "vitest";

import { sketchProfiles } from "#foundation/model/profiles/sketch-profiles.ts";
import type { SketchEntity } from "#foundation/model/sketch/sketch.ts";
import { circles, rectangle, together } from "#test/support/kernel/solid-steps.ts";
import { writtenSketch } from "#test/support/sketch/written-sketch.ts";

import { drawnRegions } from "./drawn-regions.ts";

const solved = writtenSketch(together(rectangle([0, 0], 40, 20), circles([10, 10, 4], [30, 10, 3], [90, 10, 5])));
/**
 * Fixed digits and sorting keep rounding noise and the order of the regions out of the comparison.
 */
const sizes = (regions: readonly { readonly area: number }[]) => regions.map(({ area }) => area.toFixed(6)).toSorted();

it.each([
  ["corner2", 50, 30],
  ["centre0", 0, 10],
])("the regions follow a drag of %s, and those beside it are kept", (id, x, y) => {
  const moved: SketchEntity = { id, kind: "point", x, y };
  const drawn = { ...solved, entities: solved.entities.map((entity) => (entity.id === id ? moved : entity)) };
  const regions = drawnRegions(solved, drawn);
  expect(sizes(regions)).toEqual(sizes(sketchProfiles(drawn)));
  // toContain compares by identity: the circle around x = 90 must be the very same object, not an
  // equal one.
  expect(regions).toContain(sketchProfiles(solved).find(({ sample }) => sample[0] > 80));
});
