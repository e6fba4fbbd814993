/*
 * Checks which boxes count as changed between two sets of bodies, and that handle pieces follow an
 * arc's whole sweep. Only the height range of each box is compared.
 */
import { expect, it } from "vitest";

import { boxBody } from "#test/support/view/box-body.ts";

import { changedBounds, handlePieces } from "./place-of-work.ts";
import { PLAIN_SCENE } from "./scene-inputs.ts";

/**
 * The mesh id is built from id and height, so separately made blocks of equal height count as
 * unchanged.
 */
const block = (height: number, id = "block") => boxBody(id, [0, 0, 0], [40, 30, height], { meshId: `${id}${height}` });

// Lowered from 20 to 12, the sides stay inside their old boxes, while the top moves 8, beyond the
// slack of 1 (0.02 of its diagonal of 50).
it.each([
  ["nothing of an untouched body", block(20), []],
  ["a new body whole", block(8, "other"), [[0, 8]]],
  ["a lowered face, but not its trimmed neighbours", block(12), [[12, 12]]],
  ["a raised face with its grown neighbours", block(25), [...Array.from({ length: 4 }, () => [0, 25]), [25, 25]]],
])("counts as changed %s", (_, shown, heights) => {
  const found = changedBounds([shown], [block(20)]).map(({ min, max }) => [min[2], max[2]]);
  expect(found.toSorted(([a = 0], [b = 0]) => a - b)).toEqual(heights);
});

it.each([
  [180, false, 0],
  [-180, false, -10],
  [0, true, -10],
])("follows an arc of %i° all the way (ring: %s)", (value, ring, leastY) => {
  // The arc starts at +x and turns about +z, so 180 passes through +y and -180 through -y.
  const arc = { handle: "", center: [0, 0, 0], axis: [0, 0, 1], ref: [1, 0, 0], radius: 10, hovered: false } as const;
  const points = handlePieces({ ...PLAIN_SCENE, angleHandles: [{ ...arc, value, ring }] }).flat();
  expect(Math.min(...points.map(([x]) => x))).toBeCloseTo(-10);
  expect(Math.min(...points.map(([, y]) => y))).toBeCloseTo(leastY);
});
