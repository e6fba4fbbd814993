/*
 * Turns or widens parts of two outlines and checks that a square end stays square, and that
 * lengths which agree by chance aren't tied together.
 */
import { expect, test } from "vitest";

import { outline } from "#test/support/sketch/outline.ts";
import { resizedPlaces } from "#test/support/sketch/resized-places.ts";

/** A level arm and one that rises by 45°, with a square end that nothing else keeps square. */
const lever = outline({
  a: [-50, 0],
  b: [0, 0],
  c: [40, 40],
  d: [30, 50],
  e: [-5.858, 14.142],
  f: [-50, 14.142],
});

test("the end of a lever's arm stays square when the arm turns", async () => {
  const { b = [0, 0], c = [0, 0], d = [0, 0] } = await resizedPlaces(lever, "angle ab bc = 70");
  const [along, across] = [Math.atan2(c[1] - b[1], c[0] - b[0]), Math.atan2(d[1] - c[1], d[0] - c[0])];
  // Both directions are in radians, and two decimals have to agree, which is within about 0.3°.
  expect(across - along).toBeCloseTo(Math.PI / 2);
});

test("the neck of a slider isn't as long as half of its top, where an axis parts that", async () => {
  const slider = outline({
    a: [0, 30],
    b: [20, 30],
    c: [20, 15],
    d: [10, 5],
    e: [10, -10],
    f: [30, -10],
    g: [30, -25],
    h: [0, -25],
    i: [-30, -25],
    j: [-30, -10],
    k: [-10, -10],
    l: [-10, 5],
    m: [-20, 15],
    n: [-20, 30],
  });
  const dimensions = { top: "distance bc mn = 40" };
  const { d, e, f } = await resizedPlaces({ ...slider, dimensions }, "distance fg ij = 90");
  // Half of the top, ab, and the step ef are both drawn 20 long. The foot's half width goes from
  // 30 to 45, so ef grows to 35 while the neck and the top stay.
  expect([d, e, f?.[0]]).toEqual([[10, 5], [10, -10], 45]);
});
