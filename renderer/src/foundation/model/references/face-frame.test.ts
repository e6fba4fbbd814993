/*
 * Checks that the axes of a face run on while it tilts little by little, and start afresh once it
 * has turned away. Each tilt builds on the axes recorded after the one before.
 */
import { expect, it } from "vitest";

import { vecDot, vecNormalize, type Vec3 } from "#foundation/basics/math/vec3.ts";

import { faceFrame, recordedAxes } from "./face-frame.ts";
import { frameFromNormal } from "./plane-frame.ts";

const ORIGIN: Vec3 = [0, 0, 0];

it.each<readonly [name: string, from: Vec3, tilts: readonly Vec3[]]>([
  [
    "a left wall that gets a draft, and more of it",
    [-1, 0, 0],
    [
      [-1, 0, 0.03],
      [-1, 0, 0.3],
      [-1, 0, 0],
    ],
  ],
  [
    "a right wall whose outline turns",
    [1, 0, 0],
    [
      [1, 0.05, 0],
      [1, 0.4, 0],
      [1, 0.4, 0.1],
    ],
  ],
  [
    "a foot that slopes",
    [0, 0, -1],
    [
      [0.1, 0, -1],
      [0.1, 0.2, -1],
    ],
  ],
  [
    "a slope that is straightened",
    [0, 0.2, 1],
    [
      [0, 0, 1],
      [0.2, 0, 1],
    ],
  ],
])("lets the axes run on with %s", (_name, from, tilts) => {
  let drawn: Parameters<typeof faceFrame>[0] = { normal: from };
  let { u, v } = faceFrame(drawn, from, ORIGIN);
  for (const tilt of tilts) {
    const next = faceFrame(drawn, tilt, ORIGIN);
    // 0.9 leaves room for about 25 degrees between one tilt and the next; a leap by a quarter turn
    // would give about 0, by a half turn about -1.
    expect(vecDot(next.u, u)).toBeGreaterThan(0.9);
    expect(vecDot(next.v, v)).toBeGreaterThan(0.9);
    expect(vecDot(next.u, vecNormalize(tilt))).toBeCloseTo(0);
    // As the reference is recorded after each change.
    drawn = { normal: tilt, ...recordedAxes(drawn, tilt, ORIGIN) };
    ({ u, v } = next);
  }
});

it("gives a face that looks another way the axes of its new side", () => {
  // The normals are 90 degrees apart, past the limit of 45, so nothing of the former axes is kept.
  expect(faceFrame({ normal: [0, 0, 1] }, [1, 0, 0], ORIGIN)).toEqual(frameFromNormal([1, 0, 0], ORIGIN));
});
