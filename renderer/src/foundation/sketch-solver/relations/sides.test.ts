import { expect, test } from "vitest";

import { together } from "#test/support/sketch/outline.ts";
import { resizedPlaces } from "#test/support/sketch/resized-places.ts";
import { line, type WrittenSketch } from "#test/support/sketch/written-sketch.ts";

/** From the middle of the foot to the middle of the floor between both prongs. */
const halfFork = (ends: string, way: 1 | -1): WrittenSketch => {
  const [b = "", c = "", d = "", e = "", f = ""] = ends;
  return {
    points: {
      [b]: [35 * way, -43],
      [c]: [35 * way, -35],
      [d]: [21 * way, 32],
      [e]: [11 * way, 32],
      [f]: [11 * way, 0],
    },
    curves: {
      [`foot${b}`]: line("foot", b),
      [b + c]: line(b, c),
      [c + d]: line(c, d),
      [d + e]: line(d, e),
      [e + f]: line(e, f),
      [`${f}floor`]: line(f, "floor"),
    },
  };
};

const mirrorLine: WrittenSketch = {
  points: { low: [0, -60], high: [0, 50], foot: [0, -43], floor: [0, 0] },
  curves: { axis: { ...line("low", "high"), construction: true } },
  constraints: ["vertical axis", "vertical origin low", "pointOnObject foot axis", "coincident floor origin"],
};

const mirrored = {
  constraints: ["horizontal footb", "vertical bc", "horizontal de", "vertical ef", "horizontal ffloor"].concat(
    ["b B", "c C", "d D", "e E", "f F"].map((corners) => `symmetric ${corners} axis`),
  ),
};

test("the prongs of a mirrored fork stay as wide as they are when they go further apart", async () => {
  const fork = together(mirrorLine, halfFork("bcdef", 1), halfFork("BCDEF", -1), mirrored);
  const { c, d, e } = await resizedPlaces(fork, "distance ef EF = 34");
  expect([c, d, e]).toEqual([
    [35, -35],
    [27, 32],
    [17, 32],
  ]);
});
