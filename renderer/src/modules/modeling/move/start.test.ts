/*
 * Checks that a sketch move begins with its pivot in the profile's evaluated position when its
 * source has moved.
 */
import { expect, it } from "vitest";

import { movedHole, projectedHole } from "#test/support/sketch/moved-hole.ts";

import { startSketchMove } from "./start.ts";

it("takes hold of a profile where the source of its projected geometry is now", () => {
  const state = { features: [projectedHole], evaluation: movedHole };
  expect(startSketchMove({ kind: "sketchProfile", featureId: "s" }, state)?.pivot).toEqual([40, 0, 0]);
});
