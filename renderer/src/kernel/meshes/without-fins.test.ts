/*
 * Checks which of several triangles over the same points are taken out, by their direction and
 * their number.
 */
import { expect, it } from "vitest";

import { withoutFins } from "./without-fins.ts";

it("leaves out what two faces span back to back at their common border, not what looks the same way", () => {
  const corners = [0, 0, 0, 2, 1, 0, 4, 0, 0, 2, 5, 1];
  const mesh = {
    positions: Float32Array.of(...corners, ...corners),
    normals: new Float32Array(2 * corners.length),
    indices: Uint32Array.of(0, 1, 2, 0, 2, 3, 5, 4, 6, 4, 6, 7),
    triangleFaces: Uint32Array.of(0, 0, 1, 1),
  };
  const { indices, triangleFaces } = withoutFins(mesh);
  // Corners 5, 4, 6 lie on points 1, 0, 2, which is the first triangle turned round, so both go;
  // 4, 6, 7 runs like 0, 2, 3, so both stay.
  expect([...indices]).toEqual([0, 2, 3, 4, 6, 7]);
  expect([...triangleFaces]).toEqual([0, 1]);
});

it("leaves the third of three triangles between the same corners, without which the mesh would be open", () => {
  const { indices } = withoutFins({
    positions: Float32Array.of(0, 0, 0, 2, 1, 0, 4, 0, 0),
    normals: new Float32Array(9),
    indices: Uint32Array.of(0, 2, 1, 0, 1, 2, 1, 2, 0),
    triangleFaces: Uint32Array.of(0, 1, 1),
  });
  // The first two cancel out, and a triangle already paired cannot take a second partner.
  expect([...indices]).toEqual([1, 2, 0]);
});
