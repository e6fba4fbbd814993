import { expect, test } from "vitest";

import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { resizedPlaces } from "#test/support/sketch/resized-places.ts";
import { line, type WrittenSketch } from "#test/support/sketch/written-sketch.ts";

/** From the bore outwards, with every side level or upright. */
const bush: readonly Vec2[] = [
  [5, 0],
  [15, 0],
  [15, 4],
  [9, 4],
  [9, 30],
  [5, 30],
];
const spacer: readonly Vec2[] = [
  [8, 0],
  [20, 0],
  [20, 5],
  [8, 5],
];

test.each([
  ["flange", bush, 22, [5, 22, 22, 9, 9, 5]],
  ["smaller flange", bush, 11, [5, 11, 11, 9, 9, 5]],
  ["spacer", spacer, 30, [8, 30, 30, 8]],
  ["smaller spacer", spacer, 11, [8, 11, 11, 8]],
])("a half section beside its axis keeps its bore: %s", async (_, corners, radius, expected) => {
  const names = corners.map((_corner, i) => `p${i}`);
  const side = (i: number) => line(names[i] ?? "", names[(i + 1) % names.length] ?? "");
  const places = await resizedPlaces(
    {
      points: { low: [0, -10], high: [0, 40], ...Object.fromEntries(corners.map((corner, i) => [`p${i}`, corner])) },
      curves: {
        axis: { ...line("low", "high"), construction: true },
        ...Object.fromEntries(names.map((_name, i) => [`l${i}`, side(i)])),
      },
      constraints: [
        "vertical axis",
        "vertical low origin",
        ...names.map((_name, i) => `${i % 2 === 0 ? "horizontal" : "vertical"} l${i}`),
      ],
    },
    `distance axis l1 = ${radius}`,
  );
  expect(names.map((name) => places[name]?.[0])).toEqual(expected);
});

/** From the axis along the bottom, with a collar of 6 around the top. */
const stopper: WrittenSketch = {
  points: { a: [0, 0], b: [12, 0], c: [12, 20], d: [18, 20], e: [18, 26], f: [0, 26], low: [0, -10], high: [0, 40] },
  curves: {
    ab: line("a", "b"),
    bc: line("b", "c"),
    cd: line("c", "d"),
    de: line("d", "e"),
    ef: line("e", "f"),
    fa: line("f", "a"),
  },
  constraints: [
    "coincident a origin",
    ...["ab", "cd", "ef"].map((side) => `horizontal ${side}`),
    ...["bc", "de", "fa"].map((side) => `vertical ${side}`),
  ],
};
const axis = { ...line("low", "high"), construction: true };

test.each([
  ["closed along the upright axis", stopper],
  ["on a dashed line", { ...stopper, curves: { ...stopper.curves, axis } }],
])("the collar of a stopper goes along with its side: %s", async (_, drawn) => {
  const { c, d, e } = await resizedPlaces(drawn, "distance ab = 16");
  expect([c, d, e]).toEqual([
    [16, 20],
    [22, 20],
    [22, 26],
  ]);
});

test("a stopper that lies on its axis, with nothing to hold it there, doesn't cross it when it gets slimmer", async () => {
  const [, ...constraints] = stopper.constraints ?? [];
  const loose = {
    ...stopper,
    curves: { ...stopper.curves, axis },
    constraints: ["vertical low origin", ...constraints],
  };
  const { a, c, d } = await resizedPlaces(loose, "distance axis bc = 8");
  expect([a, c, d].map((place) => place?.[0])).toEqual([0, 8, 18]);
});

/** Half of a bottle beside its axis, open at the neck. */
const bottle: WrittenSketch = {
  points: {
    low: [0, -10],
    high: [0, 110],
    a: [0, 0],
    b: [32, 0],
    c: [32, 60],
    d: [12, 80],
    e: [12, 100],
    f: [7, 100],
    g: [7, 78],
    h: [27, 58],
    i: [27, 5],
    j: [0, 5],
  },
  curves: {
    axis: { ...line("low", "high"), construction: true },
    ab: line("a", "b"),
    bc: line("b", "c"),
    cd: line("c", "d"),
    de: line("d", "e"),
    ef: line("e", "f"),
    fg: line("f", "g"),
    gh: line("g", "h"),
    hi: line("h", "i"),
    ij: line("i", "j"),
    ja: line("j", "a"),
  },
  constraints: [
    "vertical low origin",
    "pointOnObject a axis",
    "pointOnObject j axis",
    ...["axis", "bc", "de", "fg", "hi"].map((side) => `vertical ${side}`),
    ...["ab", "ef", "ij"].map((side) => `horizontal ${side}`),
  ],
};

test.each([45, 24])("a bottle's neck stays about its axis when the body's radius is %s", async (radius) => {
  const { c, d, f } = await resizedPlaces(bottle, `distance axis bc = ${radius}`);
  expect([c, d, f].map((place) => place?.[0])).toEqual([radius, 12, 7]);
});
