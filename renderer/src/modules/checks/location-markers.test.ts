/*
 * Pins down which ends of the markers follow a body that is shown away from its place. The box has
 * no transform and the lid is raised by 30, so a far end at z = 2 must be drawn at 32, unless the
 * kind of check reports places that are already moved.
 */
import { expect, it } from "vitest";

import type { CheckLocation } from "#store/checks/check-outcome.ts";
import type { CheckRunResult } from "#store/checks/run-checks.ts";

import { checkLocationMarkers } from "./location-markers.ts";

/**
 * The translation stands in the last four numbers, here 30 along z.
 */
const lifted = new Map([["lid", Float32Array.of(1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 30, 1)]]);

const resultOf = (kind: string, locations: readonly CheckLocation[]): CheckRunResult => {
  const outcome = { status: "fail", message: "", locations } as const;
  return { id: "c", kind, name: "", state: "fail", outcome, ms: 0, fingerprint: "" };
};

it.each([
  ["clearance", 32],
  ["motionClearance", 2],
])("draws the end of a %s check on a lifted lid at height %d, and a point between both bodies as it is", (kind, z) => {
  const location = {
    bodyIds: ["box", "lid"],
    segment: [
      [0, 0, 1],
      [0, 0, 2],
    ],
    point: [5, 5, 5],
  } as const;
  const positions = [
    ...(checkLocationMarkers(resultOf(kind, [location]), [{ id: "box", min: [0, 0, 0], max: [0, 0, 100] }], lifted)
      ?.positions ?? []),
  ];
  expect(positions.slice(0, 6)).toEqual([0, 0, 1, 0, 0, z]);
  // The last line of the cross runs 3 each way along z from the point at 5; the point stays there
  // because box and lid move differently.
  expect(positions.slice(-6)).toEqual([5, 5, 2, 5, 5, 8]);
});

it("draws a measured distance from the resting box to the lifted lid", () => {
  const segment = [
    [0, 0, 1],
    [0, 0, 2],
  ] as const;
  // The segment's location names the box alone, so its far end has to find the lid in the location
  // after it.
  const result = resultOf("distance", [{ bodyIds: ["box"], segment }, { bodyIds: ["lid"] }]);
  expect(checkLocationMarkers(result, [], lifted)?.positions.slice(0, 6)).toEqual(Float32Array.of(0, 0, 1, 0, 0, 32));
});
