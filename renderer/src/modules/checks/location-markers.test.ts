import { expect, it } from "vitest";

import type { CheckRunResult } from "#store/checks/run-checks.ts";

import { checkLocationMarkers } from "./location-markers.ts";

const lifted = new Map([["lid", Float32Array.of(1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 30, 1)]]);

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
  const outcome = { status: "fail", message: "", locations: [location] } as const;
  const result: CheckRunResult = { id: "c", kind, name: "", state: "fail", outcome, ms: 0, fingerprint: "" };
  const positions = [
    ...(checkLocationMarkers(result, [{ id: "box", min: [0, 0, 0], max: [0, 0, 100] }], lifted)?.positions ?? []),
  ];
  expect(positions.slice(0, 6)).toEqual([0, 0, 1, 0, 0, z]);
  expect(positions.slice(-6)).toEqual([5, 5, 2, 5, 5, 8]);
});
