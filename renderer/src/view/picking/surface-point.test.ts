/*
 * Sends a ray down from z = 50 onto a cylinder: it meets the top at 10, the bottom at 0 once a cut
 * at 4 removes the top, or the cut itself.
 */
import { expect, it } from "vitest";

import { cylinderBody } from "#test/support/view/cylinder-body.ts";

import { surfacePoint } from "./surface-point.ts";

it("finds the point that is seen: on the body, past what the section takes away, or on the cut", () => {
  const bodies = [cylinderBody("a")];
  const ray = { origin: [1, 1, 50], direction: [0, 0, -1] } as const;
  const cut = { normal: [0, 0, 1], offset: 4 } as const;
  expect(surfacePoint(bodies, ray, null, null)?.[2]).toBe(10);
  expect(surfacePoint(bodies, ray, cut, null)?.[2]).toBeCloseTo(0);
  expect(surfacePoint(bodies, ray, cut, { kind: "body", bodyId: "a" })?.[2]).toBe(4);
});
