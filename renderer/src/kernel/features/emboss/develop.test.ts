import { expect, it } from "vitest";

import { principalPlaneFrame } from "#foundation/model/references/plane-frame.ts";

import { developSurface, type RoundSurface } from "./develop.ts";

const post: RoundSurface = { kind: "cylinder", point: [0, 0, 0], axis: [0, 0, 1], radius: 20 };

it.each([
  ["XZ", 0, [0, -1, 0]],
  ["XZ", -30, [0, -1, 0]],
  ["XZ", 30, [0, 1, 0]],
  ["YZ", 0, [1, 0, 0]],
] as const)("lays a sketch on %s at %d mm onto the side towards it, or that it is read from", (plane, offset, side) => {
  const { facing, place } = developSurface(post, principalPlaneFrame(plane, offset), [], 0);
  expect(facing.map((value) => value + 0)).toEqual(side);
  // Seen from there, what is on the right stays on the right, unless the sketch was drawn from behind.
  expect(place([10, 5])).toEqual([offset > 0 ? -0.5 : 0.5, 5]);
});
