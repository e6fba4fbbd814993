import { expect, it } from "vitest";

import { cylinderBody } from "#test/support/view/display-bodies.ts";

import { PLAIN_SCENE } from "../scene/scene-inputs.ts";

import { surfacePoint } from "./surface-point.ts";

it("finds the point that is seen: on the body, past what the section takes away, or on the cut", () => {
  const bodies = [cylinderBody("a")];
  const ray = { origin: [1, 1, 50], direction: [0, 0, -1] } as const;
  const section = { ...PLAIN_SCENE.section, enabled: true, offset: 4 };
  const height = (...rest: readonly [typeof section, Parameters<typeof surfacePoint>[3]]) =>
    surfacePoint(bodies, ray, ...rest)?.[2];
  expect(height({ ...section, enabled: false }, null)).toBe(10);
  expect(height(section, null)).toBeCloseTo(0);
  expect(height(section, { kind: "body", bodyId: "a" })).toBe(4);
});
