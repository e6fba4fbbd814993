/*
 * Checks edge keys made from handwritten face lists, without the kernel library.
 */
import { expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import { edgeKeysFromFaces } from "./edge-keys.ts";

it("names edges after their faces in the order of the texts, and tells equal ones apart by their places", () => {
  const edges: readonly (readonly [faces: readonly number[], midpoint: Vec3])[] = [
    [
      [0, 1],
      [0, 0, 0],
    ],
    [[2], [5, 0, 0]],
    [
      [2, 1],
      [9, 0, 1],
    ],
    // Noise in the last digits of x leaves the decision to z.
    [
      [1, 2],
      [9.000_000_001, 0, 0],
    ],
    [
      [3, 0],
      [0, 0, 0],
    ],
    [[], [0, 0, 0]],
  ];
  const edgeGeoms = edges.map(
    ([, midpoint]) => ({ curve: "other", midpoint, length: 1, direction: null, radius: null }) as const,
  );
  // There is no face 3, so an edge that refers to it gets "?" on that side.
  const faces = [{ key: "f:side:0:l2" }, { key: "f:end:0" }, { key: "f:round#1" }];
  // The third and fourth edges have the same two faces; the fourth has z 0 against 1, so it
  // becomes ~1 although it is listed later.
  expect(edgeKeysFromFaces({ edgeFaces: edges.map(([of]) => of), edgeGeoms }, faces)).toEqual([
    "f:end:0|f:side:0:l2",
    "f:round#1|f:round#1",
    "f:end:0|f:round#1~2",
    "f:end:0|f:round#1~1",
    "?|f:side:0:l2",
    "?|?",
  ]);
});
