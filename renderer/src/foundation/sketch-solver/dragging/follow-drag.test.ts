/*
 * Drags points of small sketches through the solver and checks where the outlines end up. Each
 * test shifts the drawn places of some points to get targets, solves once and reads the places
 * from the solved sketch. Many of the drags ask for something that the dimensions rule out, and
 * there the expected answer is the sketch as it was drawn. The others check that what isn't
 * dragged follows evenly or as a whole. The coordinates are chosen to fit the dimensions, so a
 * change to one needs the other changed too.
 */
import { expect, test } from "vitest";

import { roundTo } from "#foundation/basics/math/round-to.ts";
import { add2, dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { entityMap, pointOf, type Sketch } from "#foundation/model/sketch/sketch.ts";
import { roundSketchCorner } from "#foundation/sketch-edit/corner/round-corner.ts";
import { together } from "#test/support/sketch/outline.ts";
import { shoulderedPlate } from "#test/support/sketch/shouldered-plate.ts";
import { sketchSolver } from "#test/support/sketch/sketch-solver.ts";
import { steppedOutline } from "#test/support/sketch/stepped-outline.ts";
import { arc, circle, line, writtenSketch, type WrittenSketch } from "#test/support/sketch/written-sketch.ts";

/** With a bore on the origin; these pairs of corners mirror each other about a level axis through it. */
function bored(corners: readonly Vec2[], dimensions: Readonly<Record<string, string>>, pairs: readonly string[] = []) {
  // The corners become p0, p1 and so on, and their sides l0, l1 and so on, in the order of the
  // list; the pairs and dimensions rely on these names.
  const outline = steppedOutline(corners, dimensions);
  const bore = writtenSketch({
    points: { middle: [0, 0], left: [-80, 0], right: [80, 0] },
    curves: { bore: circle("middle", 4), axis: line("left", "right") },
    constraints: ["coincident middle origin", "horizontal axis", ...pairs.map((pair) => `symmetric ${pair} axis`)],
  });
  // Entities keep their names, as constraints refer to them, so an outline may not use those of
  // the bore. Only the constraint ids get a prefix, which keeps the two lists apart.
  return {
    ...outline,
    entities: [...outline.entities, ...bore.entities],
    constraints: [
      ...outline.constraints,
      ...bore.constraints.map((each) => Object.assign({}, each, { id: `bore-${each.id}` })),
    ],
  };
}

/**
 * Its sides l6 and l0 lie at -50 and 50, so the width is 100. With p1 taken from 50 to 62 the left
 * side would have to come to -38, and the origin would no longer be in the middle.
 */
const cross: readonly Vec2[] = [
  [50, -10],
  [50, 10],
  [16, 10],
  [16, 50],
  [-16, 50],
  [-16, 10],
  [-50, 10],
  [-50, -10],
];

/**
 * The notch from 10 to 20 is held through p5. Taking p2 from 80 to 88 with a bottom of 150 would
 * bring the left end from -70 to -62, past that notch.
 */
const comb: readonly Vec2[] = [
  [-70, -15],
  [80, -15],
  [80, 15],
  [20, 15],
  [20, 0],
  [10, 0],
  [10, 15],
  [-70, 15],
];

/**
 * Its width of 100 and height of 52 are given, but not the length of the top, which may grow about
 * the bore: p2 goes from 18 to 26 and p3 from -18 to -26.
 */
const plate: readonly Vec2[] = [
  [50, -10],
  [50, 10],
  [18, 26],
  [-18, 26],
  [-50, 10],
  [-50, -10],
  [-18, -26],
  [18, -26],
];

const square: readonly Vec2[] = [
  [30, -30],
  [30, 30],
  [-30, 30],
  [-30, -30],
];

/**
 * The corner keeps its name, so a test can still drag it. Where no rounding comes about, the
 * sketch is returned as it was.
 */
function rounded(sketch: Sketch, corner: string): Sketch {
  const edit = roundSketchCorner(sketch, corner, 5, "fillet");
  return "sketch" in edit ? edit.sketch : sketch;
}

/** A tray on a leg that stands right of the origin. */
const tray: readonly Vec2[] = [
  [45, 0],
  [45, 20],
  [-50, 20],
  [-50, 0],
  [10, 0],
  [10, -30],
  [20, -30],
  [20, 0],
];

// Each row gives the end of the title, the sketch, the dragged point, how far it is dragged and
// the places expected afterwards. Rows whose places equal the drawn ones expect the drag to be
// refused. The tray has nothing that holds it, so all its listed points go by -8.
test.each<[string, Sketch, string, Vec2, readonly (readonly [string, Vec2])[]]>([
  [
    "of a given width doesn't leave the bore in its middle",
    bored(cross, { wide: "distance l6 l0 = 100" }),
    "p1",
    [12, 0],
    [
      ["p1", [50, 10]],
      ["p4", [-16, 50]],
    ],
  ],
  [
    "of given sizes doesn't leave the bore in its middle for its rounded corner",
    rounded(bored(square, { wide: "distance l1 = 60", high: "distance l0 = 60" }), "p1"),
    "p1",
    [10, -10],
    [
      ["p1", [30, 30]],
      ["p3", [-30, -30]],
    ],
  ],
  [
    "of a given width doesn't slide past the notch that is held",
    steppedOutline(comb, { wide: "distance l0 = 150", left: "horizontalDistance origin p5 = 10" }),
    "p2",
    [8, 0],
    [
      ["p2", [80, 15]],
      ["p0", [-70, -15]],
    ],
  ],
  [
    "gets a longer side rather than slide past its bore",
    bored(plate, { wide: "distance l0 l4 = 100", high: "distance l2 l6 = 52" }, ["p2 p7", "p3 p6", "p1 p0", "p4 p5"]),
    "p2",
    [8, 0],
    [
      ["p2", [26, 26]],
      ["p3", [-26, 26]],
    ],
  ],
  [
    "goes whole where its width is given from side to side",
    steppedOutline(tray, { wide: "distance l0 l2 = 95" }),
    "p1",
    [-8, 0],
    [
      ["p1", [37, 20]],
      ["p2", [-58, 20]],
      ["p5", [2, -30]],
    ],
  ],
])("an outline %s", async (_what, sketch, pointId, by, places) => {
  const target = add2(pointOf(entityMap(sketch), pointId) ?? [0, 0], by);
  const after = entityMap((await sketchSolver.solve({ sketch, drag: [{ pointId, target }] })).sketch);
  // A point that is gone gives undefined here, which equals no place, so it fails the test as
  // well.
  for (const [id, place] of places) expect(pointOf(after, id)?.map((value) => roundTo(value, 4))).toEqual(place);
});

test("the top between two rounded shoulders goes up evenly", async () => {
  // Each corner is rounded in the result of the one before, so the order of the names is the order
  // of the edits.
  const sketch = ["p2", "p3", "p6", "p7"].reduce(rounded, steppedOutline(shoulderedPlate, {}));
  const drag = ["p0", "p1"].map((pointId, i) => ({ pointId, target: add2(shoulderedPlate[i] ?? [0, 0], [0, 10]) }));
  const after = entityMap((await sketchSolver.solve({ sketch, drag })).sketch);
  const [left, right] = [pointOf(after, "p0"), pointOf(after, "p1")];
  // The ends lie evenly about the upright axis when their x values add up to 0. A missing point
  // gives NaN, which is close to nothing.
  expect((left?.[0] ?? Number.NaN) + (right?.[0] ?? Number.NaN)).toBeCloseTo(0);
  expect(right?.[1]).toBeCloseTo(40);
});

/**
 * The knuckle lies about 0.22 from the pin and no constraint joins them. As the top is 28 long, b
 * can go left by 6 only if a goes too, which would take the round end off the pin.
 */
const hinge = writtenSketch({
  points: { a: [0, 6], b: [28, 6], c: [28, 4], d: [4.8, 4], knuckle: [0.2, -0.1], pin: [0, 0] },
  curves: {
    ab: line("a", "b"),
    bc: line("b", "c"),
    cd: line("c", "d"),
    da: arc("knuckle", "a", "d"),
    c1: circle("pin", 3),
  },
  constraints: ["horizontal ab", "vertical bc", "horizontal cd", "coincident pin origin"],
  dimensions: { long: "distance ab = 28", thick: "distance bc = 2" },
});

/**
 * The corner b is held 28.86 from the middle, as √(7² + 28²) gives. Raised by 8 it would be about
 * 36.67 away, so the nose can't follow the drag.
 */
const cam = writtenSketch({
  points: { a: [-18, 6], b: [-7, 28], c: [7, 28], d: [18, 6], nose: [0, 22], middle: [0, 0] },
  curves: { ab: line("a", "b"), bc: arc("nose", "c", "b"), cd: line("c", "d"), da: arc("middle", "a", "d") },
  constraints: ["coincident middle origin"],
  dimensions: { wide: "distance b c = 14", high: "distance middle b = 28.86" },
});

/**
 * The roots of both wings are fixed, and only the span of 70 ties the tips together. With b taken
 * from 35 to 41, g would have to come from -35 to -29.
 */
const wings = writtenSketch({
  points: { a: [10, 2], b: [35, 8], c: [35, -8], d: [10, -2], e: [-10, -2], f: [-35, -8], g: [-35, 8], h: [-10, 2] },
  curves: Object.fromEntries(
    ["ab", "bc", "cd", "de", "ef", "fg", "gh", "ha"].map((id) => [id, line(id.charAt(0), id.charAt(1))]),
  ),
  constraints: ["fixed a", "fixed d", "fixed e", "fixed h"],
  dimensions: { span: "distance b g = 70" },
});

/**
 * The jaws leave a mouth from 14 to 66. For a square angle the tip lies on the circle over that
 * width, with radius 26 about [40, 30], so its lowest place is 4, where it is drawn. The height is
 * given on the right only, so the left jaw could sink to let the tip go deeper.
 */
const groove = writtenSketch({
  points: { a: [0, 0], b: [80, 0], c: [80, 30], d: [66, 30], tip: [40, 4], e: [14, 30], f: [0, 30] },
  curves: {
    ab: line("a", "b"),
    bc: line("b", "c"),
    cd: line("c", "d"),
    right: line("d", "tip"),
    left: line("tip", "e"),
    ef: line("e", "f"),
    fa: line("f", "a"),
  },
  constraints: [
    "coincident a origin",
    ...["ab", "cd", "ef"].map((id) => `horizontal ${id}`),
    ...["bc", "fa"].map((id) => `vertical ${id}`),
    "perpendicular left right",
  ],
  dimensions: {
    wide: "distance ab = 80",
    high: "distance bc = 30",
    one: "distance cd = 14",
    other: "distance ef = 14",
  },
});

test.each<[string, Sketch, readonly string[], Vec2]>([
  ["a hinge of given length stays on its pin, which was drawn a little aside", hinge, ["b", "c"], [-6, 0]],
  ["a nose whose corner can't go farther out doesn't get crooked", cam, ["nose", "b", "c"], [0, 8]],
  ["a wing of given span doesn't turn the other one", wings, ["b", "c"], [6, 0]],
  ["the tip of a square groove that can't get deeper doesn't lower one of its jaws", groove, ["tip"], [0, -4]],
])("%s", async (_what, sketch, pointIds, by) => {
  const before = entityMap(sketch);
  const drag = pointIds.map((pointId) => ({ pointId, target: add2(pointOf(before, pointId) ?? [0, 0], by) }));
  const { entities } = (await sketchSolver.solve({ sketch, drag })).sketch;
  // Shifts up to 0.1 are let pass, as the arcs are drawn with rounded numbers and may settle a
  // little. A failing test lists the entities that moved.
  const moved = entities.filter(
    ({ id }) => dist2(pointOf(entityMap({ entities }), id) ?? [0, 0], pointOf(before, id) ?? [0, 0]) > 0.1,
  );
  expect(moved).toEqual([]);
});

test("the inside of a clip goes along with its outer arc", async () => {
  // The arcs share no centre: m and n lie 0.02 apart. The inner one is tied to the outer one
  // through the lines ab and cd, and is not dragged itself.
  const sketch = writtenSketch({
    points: { a: [-4.5, -5.33], b: [-8.7, -10.93], c: [8.7, -10.93], d: [4.5, -5.33], m: [0, 0.05], n: [0, 0.03] },
    curves: { ab: line("a", "b"), outer: arc("m", "c", "b"), cd: line("c", "d"), inner: arc("n", "d", "a") },
    dimensions: { large: "radius outer = 14", small: "radius inner = 7", mouth: "distance a d = 9" },
  });
  const places = entityMap(sketch);
  const drag = ["m", "b", "c"].map((pointId) => ({
    pointId,
    target: add2(pointOf(places, pointId) ?? [0, 0], [0, 1.5]),
  }));
  const after = entityMap((await sketchSolver.solve({ sketch, drag })).sketch);
  // Drawn at 0.03 and taken along by 1.5, n comes to 1.53; one digit lets it be off by less than
  // 0.05.
  expect(pointOf(after, "n")?.[1]).toBeCloseTo(1.53, 1);
});

/** One line of a bin's wall. */
const bin = (width: number, floor: number, [a = "", b = "", c = "", d = "", m = ""]: string): WrittenSketch => ({
  points: { [a]: [-width, floor], [b]: [width, floor], [c]: [width, 50], [d]: [-width, 50], [m]: [0, 50] },
  curves: { [a + b]: line(a, b), [b + c]: line(b, c), [c + d]: arc(m, c, d), [d + a]: line(d, a) },
});

test("the round top of a bin is pulled up with its wall, and the bottom stays", async () => {
  const constraints = ["horizontal ab", "vertical bc", "vertical da", "tangent bc cd", "tangent da cd"];
  // The constraints listed here name only curves of the outer line, and none ties the inner line
  // to it. The letters of the two lines must differ, as they become ids in one sketch.
  const drawn = together(bin(110, 0, "abcdm"), bin(105, 5, "efghn"), { constraints });
  const sketch = writtenSketch({ ...drawn, dimensions: { wide: "distance ab = 220" } });
  const drag = ["m", "c", "d"].map((pointId) => {
    const [x, y] = pointOf(entityMap(sketch), pointId) ?? [0, 0];
    return { pointId, target: [x, y + 15] } as const;
  });
  const after = entityMap((await sketchSolver.solve({ sketch, drag })).sketch);
  // The floors a and e stay at 0 and 5. Of the top only the outer c is dragged, from 50 to 65, and
  // the inner g has to arrive at the same height.
  const heights = ["a", "e", "c", "g"].map((id) => roundTo(pointOf(after, id)?.[1] ?? 0, 3));
  expect(heights).toEqual([0, 5, 65, 65]);
});
