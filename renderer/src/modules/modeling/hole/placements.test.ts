/*
 * Checks that a placement tied to a sketch circle resolves to the circle's present centre, laid
 * onto the given plane, here at z = 5.
 */
import { expect, it } from "vitest";

import { principalPlaneFrame } from "#foundation/model/references/plane-frame.ts";
import { movedHole, projectedHole } from "#test/support/sketch/moved-hole.ts";

import { holePlacementPoint } from "./placements.ts";

it("shows a hole at a projected centre where that is now", () => {
  const plane = principalPlaneFrame("XY", 5);
  const centre = { kind: "sketchPoint", featureId: "s", entityId: "circle0" } as const;
  expect(holePlacementPoint(movedHole, [projectedHole], plane, centre)).toEqual([40, 0, 5]);
});
