/*
 * Each case changes one dimension of an outline and checks that corners drawn level, or sides
 * drawn in line, still share a coordinate afterwards.
 */
import { expect, test } from "vitest";

import { outline } from "#test/support/sketch/outline.ts";
import { resizedPlaces } from "#test/support/sketch/resized-places.ts";
import { roundComb } from "#test/support/sketch/round-comb.ts";

test("the teeth of a comb stay level where deeper notches leave hardly any floor", async () => {
  const comb = { ...roundComb(5), dimensions: { deep: "distance r1- = 25", round: "radius r2- = 8" } };
  const places = await resizedPlaces(comb, "distance z- = 35");
  expect(["r1", "m1", "l1", "z"].map((id) => places[id]?.[1])).toEqual(
    Array.from({ length: 4 }, () => places["c"]?.[1]),
  );
});

test("the back of a hook gets thicker above its arm, too", async () => {
  const hook = {
    ...outline({
      a: [0, 0],
      b: [5, 0],
      c: [5, 10],
      d: [45, 30],
      e: [60, 30],
      f: [60, 55],
      g: [55, 55],
      h: [55, 35],
      i: [5, 35],
      j: [5, 80],
      k: [0, 80],
    }),
    dimensions: { high: "distance ka = 80", reach: "distance hi = 90", tip: "distance ef = 25" },
  };
  // The new size reaches only bc, the side below the arm. No dimension ties ij above the arm to
  // it, so ij gets to x = 8 by staying in line with bc.
  const { c, i, j } = await resizedPlaces(hook, "distance ab = 8");
  expect([c, i, j].map((corner) => corner?.[0])).toEqual([8, 8, 8]);
});
