/*
 * Changes one size of a drawn plate, frame or clamp and checks where a few other points end up. A
 * sketch is written as points, curves, constraints and dimensions; `resizedPlaces` takes it with
 * the new size as text, and gives back places by the names of points. The sizes leave more than
 * one answer open, and the expected places say which of them is wanted.
 */
import { expect, test } from "vitest";

import { directionAt } from "#foundation/basics/math/direction.ts";
import { roundTo } from "#foundation/basics/math/round-to.ts";
import { scale2 } from "#foundation/basics/math/vec2.ts";
import { outline, rectangle, together } from "#test/support/sketch/outline.ts";
import { resizedPlaces } from "#test/support/sketch/resized-places.ts";
import { arc, circle, line, type WrittenSketch } from "#test/support/sketch/written-sketch.ts";

test("a small window in the middle of a plate stays there, as large as it is", async () => {
  const [level, upright] = [
    ["ab", "cd", "ef", "gh"],
    ["bc", "da", "fg", "he"],
  ];
  // The id of a curve names its two ends. Nothing written here gives the window a size or a
  // distance to the plate, so the constraints alone would let it move or stretch.
  const plate = {
    points: { a: [0, 0], b: [80, 0], c: [80, 80], d: [0, 80], e: [30, 30], f: [50, 30], g: [50, 50], h: [30, 50] },
    curves: Object.fromEntries([...level, ...upright].map((id) => [id, line(id.charAt(0), id.charAt(1))])),
    constraints: [...level.map((id) => `horizontal ${id}`), ...upright.map((id) => `vertical ${id}`)],
  } as const;
  const { e, g } = await resizedPlaces(plate, "distance ab = 100");
  // The plate gets 20 wider, so the window goes 10 to the right and still measures 20 by 20.
  expect([e, g]).toEqual([
    [40, 30],
    [60, 50],
  ]);
});

test("the window of a frame stays in the middle when it gets lower, though a nail hole is next to it", async () => {
  const frame = together(rectangle("abcd", [0, 0], [100, 80]), rectangle("efgh", [15, 15], [85, 65]), {
    points: { nail: [50, 73] },
    curves: { hole: circle("nail", 2.5) },
    constraints: ["coincident a origin"],
    dimensions: {
      wide: "distance ab = 150",
      high: "distance bc = 80",
      window: "distance ef = 118",
      below: "distance nail cd = 7",
    },
  });
  const { e, g } = await resizedPlaces(frame, "distance fg = 28");
  // Of the height, 80 - 28 = 52 is left, so 26 belongs on either side of the window.
  expect([e?.[1], 80 - (g?.[1] ?? 0)]).toEqual([26, 26]);
});

test("both feet of a saddle clamp stay equal when its wall gets thicker, though only one was measured", async () => {
  const feet = ["ab", "bc", "cd", "de", "ef", "gh", "hi", "ij", "jk", "kl"];
  const clamp: WrittenSketch = {
    points: {
      a: [-10, 20],
      b: [-10, 0],
      c: [-30, 0],
      d: [-30, 5],
      e: [-15, 5],
      f: [-15, 20],
      g: [10, 20],
      h: [10, 0],
      i: [30, 0],
      j: [30, 5],
      k: [15, 5],
      l: [15, 20],
      m: [0, 20],
      n: [0, 20],
    },
    curves: {
      ...Object.fromEntries(feet.map((id) => [id, line(id.charAt(0), id.charAt(1))])),
      inner: arc("m", "g", "a"),
      outer: arc("n", "l", "f"),
    },
    constraints: [
      ...["ab", "cd", "ef", "gh", "ij", "kl"].map((side) => `vertical ${side}`),
      ...["bc", "de", "hi", "jk"].map((side) => `horizontal ${side}`),
      ...["ab inner", "gh inner", "ef outer", "kl outer"].map((ends) => `tangent ${ends}`),
      "concentric inner outer",
    ],
    dimensions: {
      opening: "distance ab gh = 32",
      foot: "distance cd = 5",
      left: "distance bc = 20",
      right: "distance hi = 20",
    },
  };
  // Only the left foot, `cd`, has a size. The right one, `ij`, is beside the wall that goes from 5
  // to 8, and still has to end at 5.
  const { j } = await resizedPlaces(clamp, "distance gh kl = 8");
  expect(j?.[1]).toBe(5);
});

const hexagon = (corners: string, radius: number) =>
  outline(
    Object.fromEntries(
      [...corners].map((corner, i) => [corner, scale2(directionAt((i * Math.PI) / 3), radius)] as const),
    ),
  );

test("a hole to hang it stays within the wall of a hexagonal frame that gets larger", async () => {
  // The wall is measured straight across, but corners lie further out by 1 / cos 30°, so the inner
  // radius is 40 - 9.24 = 30.76.
  const frame = together(hexagon("abcdef", 40), hexagon("ghijkl", 40 - 8 / Math.cos(Math.PI / 6)), {
    // As the polygon tool draws it
    points: { m: [0, 0], hole: [0, -30] },
    curves: { round: { ...circle("m", 40), construction: true }, hanger: circle("hole", 2) },
    constraints: [..."abcdef"].map((corner) => `pointOnObject ${corner} round`).concat("coincident m origin"),
    dimensions: { wall: "distance bc hi = 8" },
  });
  const { e, k, hole } = await resizedPlaces(frame, "distance ab = 60");
  // As drawn, the sides are at -34.64 and -26.64 and the hole is at -30, which splits the wall of
  // 8 into 4.64 and 3.36. The larger frame keeps that split.
  expect([(hole?.[1] ?? 0) - (e?.[1] ?? 0), (k?.[1] ?? 0) - (hole?.[1] ?? 0)].map((gap) => roundTo(gap, 2))).toEqual([
    4.64, 3.36,
  ]);
});
