/*
 * Checks which of two places a projected hole is shown at: the one a later step gave it, or its
 * moved source's.
 */
import { expect, it } from "vitest";

import { movedHole, projectedHole } from "#test/support/sketch/moved-hole.ts";

import { sketchAsShown } from "./sketch-as-shown.ts";

it("leaves a profile that a later step has turned where that has put it", () => {
  // Without projections nothing is left to follow, so the very same object comes back.
  const { projections: _untied, ...sketch } = projectedHole;
  const turned = { ...sketch, entities: [{ id: "centre0", kind: "point", x: 0, y: 40 }] } as const;
  expect(sketchAsShown(projectedHole, { ...movedHole, editedSketches: { s: turned } })).toBe(turned);
  expect(sketchAsShown(projectedHole, movedHole).entities).toContainEqual({
    id: "centre0",
    kind: "point",
    x: 40,
    y: 0,
  });
});
