/*
 * Pins down which solution the solver picks when a dimension leaves many open: what nobody asked
 * to change keeps its place, size and shape as far as it can. The tests draw a sketch, give it a
 * new or changed dimension, solve it and compare the points with places worked out by hand, mostly
 * rounded to absorb the solver's remainder. `boxes` and `solvedBoxes` write and read rectangles as
 * a corner with two signed sizes, while later tables name outline corners by index and list only
 * those that move. The outlines are shared constants, so a test builds a sketch from them and
 * leaves them as they are.
 */
import { expect, test } from "vitest";

import { roundTo } from "#foundation/basics/math/round-to.ts";
import { dist2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { idAllocator } from "#foundation/model/sketch/ids.ts";
import { addConstraints, addDimension, addRectangle } from "#foundation/model/sketch/shapes.ts";
import { CONSTRAINT_KINDS, EMPTY_SKETCH, entityMap, pointOf, type Sketch } from "#foundation/model/sketch/sketch.ts";
import { SketchComposer } from "#foundation/sketch-edit/composer.ts";
import { linearSketchPattern } from "#foundation/sketch-edit/copy/linear-pattern.ts";
import { roundSketchCorner, type CornerMode } from "#foundation/sketch-edit/corner/round-corner.ts";
import { addPolygonShape } from "#foundation/sketch-edit/shapes/polygon.ts";
import { addSlotShape } from "#foundation/sketch-edit/shapes/slot.ts";
import { sketchSolver } from "#test/support/sketch/sketch-solver.ts";
import { steppedOutline } from "#test/support/sketch/stepped-outline.ts";
import { arc, circle, line, writtenSketch, type WrittenSketch } from "#test/support/sketch/written-sketch.ts";

/** Where a rectangle begins, and its sizes, which are negative when it is inside out. */
type Box = readonly [x: number, y: number, width: number, height: number];

/** Rectangles without sizes, each with its sides n, e, s and w after its name, below a locked line. */
function boxes(written: Readonly<Record<string, Box>>, dimensions: Readonly<Record<string, string>>): Sketch {
  const names = Object.keys(written);
  // Corner 1 is where the rectangle begins, 2 lies along its width, 3 opposite and 4 along its
  // height. The sides s, e, n and w follow in that order, from 1 to 2 up to 4 back to 1. A
  // rectangle with negative sizes therefore has its s at the top: [40, 30, -20, -15] begins at its
  // upper right corner and has corner 3 at (20, 15).
  return writtenSketch({
    points: Object.fromEntries([
      ["l", [0, 100]],
      ["r", [50, 100]],
      ...Object.entries(written).flatMap(([name, [x, y, width, height]]) => [
        [`${name}1`, [x, y]],
        [`${name}2`, [x + width, y]],
        [`${name}3`, [x + width, y + height]],
        [`${name}4`, [x, y + height]],
      ]),
    ]),
    curves: Object.fromEntries([
      ["top", line("l", "r")],
      ...names.flatMap((name) =>
        [..."senw"].map((side, i) => [`${name}.${side}`, line(`${name}${i + 1}`, `${name}${((i + 1) % 4) + 1}`)]),
      ),
    ]),
    constraints: [
      "fixed top",
      ...names.flatMap((name) => [..."senw"].map((side, i) => `${i % 2 ? "vertical" : "horizontal"} ${name}.${side}`)),
    ],
    dimensions,
  });
}

async function solvedBoxes(sketch: Sketch, corners: readonly (readonly [first: string, third: string])[]) {
  const { message, sketch: solved } = await sketchSolver.solve({ sketch });
  // Checked before the places, so that a sketch that didn't solve fails with the solver's own
  // words.
  expect(message).toBeNull();
  // A missing point becomes NaN, which equals none of the expected numbers.
  const at = (id: string): Vec2 => pointOf(entityMap(solved), id) ?? [Number.NaN, Number.NaN];
  // The first corner and the way to the third give the same four numbers as a `Box`, signs
  // included, so results can be compared with what was drawn.
  return corners.map(([first, third]) =>
    [...at(first), ...sub2(at(third), at(first))].map((value) => roundTo(value, 6)),
  );
}

/**
 * Reaches from (5, 5) to (105, 65), clear of both axes, so that no side of it is at home on one.
 */
const plate: Box = [5, 5, 100, 60];

// Each row has the rectangles before, the typed dimensions, and the rectangles after. In the
// first, the top side lies at 85, 15 below the locked line at 100; a distance of 35 takes it to
// 65, and the whole rectangle goes down by 20 to y = 50. In the last, the plate grows from 100 to
// 130, so the one between its sides stretches from 80 to 110, and the third moves by 30 and keeps
// its width of 30.
test.each<[string, Record<string, Box>, Record<string, string>, Record<string, Box>]>([
  ["moves away from what is locked", { a: [10, 70, 20, 15] }, { d: "distance top a.n = 35" }, { a: [10, 50, 20, 15] }],
  ["leaves an axis", { a: [10, 0, 20, 15] }, { d: "distance top a.n = 90" }, { a: [10, -5, 20, 15] }],
  [
    "grows from the axis that it reaches",
    { a: [0, 5, 20, 15] },
    { d: "distance origin a.e = 30" },
    { a: [0, 5, 30, 15] },
  ],
  ["grows to the right", { a: [10, 5, 20, 15] }, { d: "distance a.n = 35" }, { a: [10, 5, 35, 15] }],
  [
    "grows away from the corner where it was begun",
    { a: [40, 30, -20, -15] },
    { w: "distance a.n = 35", h: "distance a.e = 10" },
    { a: [40, 30, -35, -10] },
  ],
  [
    "grows away from the corner where it was begun with its opening, and stays as thick",
    { plate: [85, 65, -80, -60], a: [15, 15, 60, 40] },
    { d: "distance plate.n = 100" },
    { plate: [85, 65, -100, -60], a: [-5, 15, 80, 40] },
  ],
  ["grows about the axis of its middle", { a: [-10, 5, 20, 15] }, { d: "distance a.n = 30" }, { a: [-15, 5, 30, 15] }],
  [
    "moves within a plate, which stays",
    { plate, a: [15, 15, 30, 20] },
    { d: "distance plate.w a.w = 25" },
    { plate, a: [30, 15, 30, 20] },
  ],
  [
    "stretches rather than leave the plate that it lies in",
    { plate, a: [15, 15, 80, 20] },
    { d: "distance plate.w a.w = 25" },
    { plate, a: [30, 15, 65, 20] },
  ],
  [
    "moves around another that has its place",
    { plate, a: [15, 15, 30, 20] },
    { x: "horizontalDistance origin a1 = 15", d: "distance plate.w a.w = 25" },
    { plate: [-10, 5, 100, 60], a: [15, 15, 30, 20] },
  ],
  [
    "stays when the next one grows",
    { plate, a: [115, 5, 20, 15] },
    { gap: "distance plate.e a.w = 10", d: "distance a.s = 35" },
    { plate, a: [115, 5, 35, 15] },
  ],
  [
    "stretches between two sides of a plate, which stays",
    { plate, a: [15, 15, 80, 20] },
    { l: "distance plate.w a.w = 25", r: "distance plate.e a.e = 10" },
    { plate, a: [30, 15, 65, 20] },
  ],
  [
    "stretches between two others, while the next one moves",
    { plate: [0, 0, 100, 60], a: [10, 10, 80, 10], b: [60, 30, 30, 20] },
    {
      w: "distance plate.s = 130",
      l: "distance plate.w a.w = 10",
      r: "distance plate.e a.e = 10",
      b: "distance plate.e b.e = 10",
    },
    { plate: [0, 0, 130, 60], a: [10, 10, 110, 10], b: [90, 30, 30, 20] },
  ],
])("a rectangle without sizes %s", async (_what, before, dimensions, after) => {
  // Two opposite corners are enough, because the constraints keep all sides level or upright.
  // Names come from the expected record, so both lists have the same order.
  const corners = Object.keys(after).map((name) => [`${name}1`, `${name}3`] as const);
  expect(await solvedBoxes(boxes(before, dimensions), corners)).toEqual(Object.values(after));
});

// The loose rectangle has its corners at (115, 25), (135, 25), (135, 40) and (115, 40). Tying its
// fourth corner to the plate's third at (105, 65) takes it to (105, 50). A tie that leaves one
// direction open moves it in the other only: on the plate's right side it gets x = 105 and keeps y
// = 25.
test.each<[string, Box]>([
  ["coincident plate3 a4", [105, 50, 20, 15]],
  ["horizontal plate1 a1", [115, 5, 20, 15]],
  ["pointOnObject a1 plate.e", [105, 25, 20, 15]],
  ["midpoint a4 plate.n", [55, 50, 20, 15]],
  ["coincident a3 origin", [-20, -15, 20, 15]],
])("a rectangle without sizes moves to what it is tied to by %s", async (tie, after) => {
  const sketch = boxes({ plate, a: [115, 25, 20, 15] }, {});
  const [kind, ...refs] = tie.split(" ");
  // Filtering the known kinds turns the text into a typed kind. A misspelt one would add no
  // constraint, and the row would fail because the rectangle stayed at (115, 25).
  const tied = addConstraints(
    sketch,
    CONSTRAINT_KINDS.filter((each) => each === kind).map((each) => ({ kind: each, refs })),
  );
  // The plate is as free as the other one, so its unchanged place is part of what is tested.
  expect(
    await solvedBoxes(tied, [
      ["plate1", "plate3"],
      ["a1", "a3"],
    ]),
  ).toEqual([plate, after]);
});

// The copy stands 15 to the right of the first rectangle, at x = 25; a spacing of 25 has to take
// it to 35 and leave the first at 10.
test("copies without sizes are spaced anew from the first, which stays", async () => {
  const { sketch } = addRectangle(EMPTY_SKETCH, [10, 10], [20, 16], {});
  const sides = sketch.entities.flatMap(({ id, kind }) => (kind === "line" ? [id] : []));
  const pattern = linearSketchPattern(sketch, sides, { direction: [1, 0], spacing: 15, count: 2, horizontal: true });
  // Without a pattern the sketch is empty, and the comparison below fails on NaN.
  const spaced = pattern?.sketch ?? EMPTY_SKETCH;
  // Overwrites each dimension there is, which works only as long as the rectangles have no sizes
  // of their own.
  const dimensions = spaced.dimensions.map((each) => Object.assign({}, each, { value: 25 }));
  // The copy's corners continue the numbering of the first rectangle's.
  const corners = [
    ["p1", "p3"],
    ["p5", "p7"],
  ] as const;
  expect(await solvedBoxes({ ...spaced, dimensions }, corners)).toEqual([
    [10, 10, 10, 6],
    [35, 10, 10, 6],
  ]);
});

// Errors or shared-out movement would add up along the row: the last hole goes from 12 + 6 · 27 =
// 174 to 12 + 6 · 35 = 222, while the first must not give way at all.
test("a long row of holes is spaced anew from the first, which stays", async () => {
  const hole = writtenSketch({ points: { a: [12, 25] }, curves: { hole: circle("a", 4) } });
  const direction = { direction: [1, 0], spacing: 27, count: 7, horizontal: true } as const;
  const row = linearSketchPattern(hole, ["hole"], direction)?.sketch ?? EMPTY_SKETCH;
  const dimensions = row.dimensions.map((each) => Object.assign({}, each, { value: 35 }));
  const { sketch: solved } = await sketchSolver.solve({ sketch: { ...row, dimensions } });
  // Only the x of each center is read, in the order of the entities, which is that of the row.
  const places = solved.entities.flatMap((each) => (each.kind === "point" ? [roundTo(each.x, 6)] : []));
  expect(places).toEqual([12, 47, 82, 117, 152, 187, 222]);
});

/**
 * Names the corners as `steppedOutline` does, where side `l0` runs from `p0` to `p1`, `l1` from
 * `p1` to `p2`, and so on.
 */
const placesOf = (corners: readonly Vec2[]) => Object.fromEntries(corners.map((corner, i) => [`p${i}`, corner]));

/**
 * An L, 80 wide and 60 high, with both legs 10 thick.
 */
const bracket: readonly Vec2[] = [
  [15, 25],
  [95, 25],
  [95, 35],
  [25, 35],
  [25, 85],
  [15, 85],
];

// A longer foot takes the right end from 95 to 15 + 100 = 115. The inner side goes from 70 to 60,
// and again it is the right end that moves, from 95 to 85, rather than the upright leg. A
// thickness of 14 moves the inner corners to 15 + 14 = 29 and leaves the outer left side alone.
test.each([
  ["foot", "distance l0 = 100", { p1: [115, 25], p2: [115, 35] }],
  ["inner side", "distance l2 = 60", { p1: [85, 25], p2: [85, 35] }],
  ["thickness", "distance l4 = 14", { p3: [29, 35], p4: [29, 85] }],
])("an L without sizes grows to the right when its %s is typed", async (_what, typed, moved) => {
  const sketch = steppedOutline(bracket, { typed });
  const { sketch: solved } = await sketchSolver.solve({ sketch });
  const places = bracket.map((_, i) => pointOf(entityMap(solved), `p${i}`)?.map((value) => roundTo(value, 6)));
  // Spreading the moved corners over all of them replaces values but keeps the order of the keys,
  // so corners that aren't listed are expected where they were drawn.
  expect(places).toEqual(Object.values({ ...placesOf(bracket), ...moved }));
});

// Two arms around a gap, the lower one with a hook below it. No dimension says how thick they are,
// so a smaller gap could as well be had by thickening an arm.
test("a clamp's arms and hook stay as thick as they are when its gap gets small", async () => {
  const clamp: readonly Vec2[] = [
    [-40, 45],
    [22, 45],
    [22, 35],
    [-30, 35],
    [-30, -10],
    [22, -10],
    [22, -45],
    [-28, -45],
    [-28, -30],
    [-23, -30],
    [-23, -40],
    [17, -40],
    [17, -20],
    [-40, -20],
  ];
  // Only the gap changes, from 45 to 18; the width of 62 and the hook's 50 are what is drawn
  // already.
  const sketch = steppedOutline(clamp, {
    gap: "distance l3 = 18",
    width: "distance l0 = 62",
    hook: "distance l6 = 50",
  });
  const { sketch: solved } = await sketchSolver.solve({ sketch });
  const heights = solved.entities.flatMap((each) => (each.kind === "point" ? [each.y] : []));
  const thickness = (one: number, other: number) => roundTo((heights[one] ?? 0) - (heights[other] ?? 0), 6);
  // The pairs are the upper and lower side of the upper arm, of the lower arm, and of the hook's
  // foot, which were drawn 10, 10 and 5 apart.
  expect([thickness(1, 2), thickness(5, 12), thickness(11, 6)]).toEqual([10, 10, 5]);
});

// Many widths and heights have the typed diagonal. The expected one is 130 by 6: the long sides
// take up the growth, and the bar stays as thick as it was.
test("a bar grows along its sides when the distance of two opposite corners is typed", async () => {
  const bar = boxes({ a: [10, 20, 100, 6] }, { d: `distance a1 a3 = ${Math.hypot(130, 6)}` });
  expect(await solvedBoxes(bar, [["a1", "a3"]])).toEqual([[10, 20, 130, 6]]);
});

test("a rectangle that nothing keeps upright, as offset ones are, stays one when a side gets a length", async () => {
  const { sketch, pointIds, lineIds } = addRectangle(EMPTY_SKETCH, [15, 25], [75, 65]);
  // With the constraints dropped, the new length is the only rule, and the right angles have to
  // survive without being asked for.
  const typed = addDimension({ ...sketch, constraints: [] }, idAllocator(sketch), "distance", [lineIds[0]], 80);
  // One diagonal would look right even if the other two corners had slipped, so both are compared.
  // The second runs from (95, 25) to (15, 65), hence the negative width.
  expect(
    await solvedBoxes(typed, [
      [pointIds[0], pointIds[2]],
      [pointIds[1], pointIds[3]],
    ]),
  ).toEqual([
    [15, 25, 80, 40],
    [95, 25, -80, 40],
  ]);
});

// The place moves the outline by 75 to the right as a whole. The foot gets thinner, from 10 to 8,
// while the upright leg keeps its thickness of 10 and its full height of 60.
test("an L that gets a place along with a thickness moves there", async () => {
  const sketch = steppedOutline(bracket, { x: "horizontalDistance origin p0 = 90", thickness: "distance l1 = 8" });
  expect(
    await solvedBoxes(sketch, [
      ["p0", "p2"],
      ["p0", "p4"],
    ]),
  ).toEqual([
    [90, 25, 80, 8],
    [90, 25, 10, 60],
  ]);
});

// Width and corner size are tested on the same rounded sketch, one after the other, to tell a
// change of the plate from a change of its corner.
test.each<[string, CornerMode]>([
  ["rounded", "fillet"],
  ["bevelled", "chamfer"],
])("a rectangle with a %s corner grows to the right, but not with the size of that", async (_what, mode) => {
  const { sketch, pointIds, lineIds } = addRectangle(EMPTY_SKETCH, [15, 25], [75, 65]);
  const rounded = roundSketchCorner(sketch, pointIds[2], 5, mode);
  // A corner that can't be rounded comes back as a reason instead of a sketch; throwing it also
  // narrows the type for what follows.
  if ("reason" in rounded) throw new Error(rounded.reason);
  // The corner that is cut off keeps its point, so the size of the whole rectangle can still be
  // read from it.
  const corners = [[pointIds[0], pointIds[2]]] as const;
  const wider = addDimension(rounded.sketch, idAllocator(rounded.sketch), "distance", [lineIds[0]], 80);
  expect(await solvedBoxes(wider, corners)).toEqual([[15, 25, 80, 40]]);
  // Starts from the rounded sketch, not the wider one, whose length of 80 would be overwritten
  // with 8 too.
  const dimensions = rounded.sketch.dimensions.map((each) => Object.assign({}, each, { value: 8 }));
  expect(await solvedBoxes({ ...rounded.sketch, dimensions }, corners)).toEqual([[15, 25, 60, 40]]);
});

// The middle lies on the origin and nothing ties it there. A radius going from 12 to 8 concerns
// one corner only, so neither the place nor the size of 120 by 60 may change.
test("a plate around the origin stays there when one of its rounded corners gets another radius", async () => {
  const { sketch, pointIds } = addRectangle(EMPTY_SKETCH, [-60, -30], [60, 30], {});
  const rounded = roundSketchCorner(sketch, pointIds[2], 12, "fillet");
  if ("reason" in rounded) throw new Error(rounded.reason);
  const dimensions = rounded.sketch.dimensions.map((each) => Object.assign({}, each, { value: 8 }));
  const corners = [[pointIds[0], pointIds[2]]] as const;
  expect(await solvedBoxes({ ...rounded.sketch, dimensions }, corners)).toEqual([[-60, -30, 120, 60]]);
});

// The way from one hole to the other is (3, 4), which is 5 long. Typing 10 doubles it to (6, 8)
// and puts the second at (16, 18). In the other row the distance is right already, and placing the
// first at 15 takes the second along by the same 5, from 13 to 18.
test.each<[string, Record<string, string>, Vec2, Vec2]>([
  ["moves away along the line between them", { d: "distance a b = 10" }, [10, 10], [16, 18]],
  ["goes along with it", { d: "distance a b = 5", x: "horizontalDistance origin a = 15" }, [15, 10], [18, 14]],
])("a hole at a slanting distance from another %s", async (_what, dimensions, a, b) => {
  const curves = { first: circle("a"), second: circle("b") };
  const sketch = writtenSketch({ points: { a: [10, 10], b: [13, 14] }, curves, dimensions });
  const { sketch: solved } = await sketchSolver.solve({ sketch });
  const places = ["a", "b"].map((id) => pointOf(entityMap(solved), id)?.map((value) => roundTo(value, 6)));
  expect(places).toEqual([a, b]);
});

test("a rectangle that was drawn from its center grows about it", async () => {
  const { sketch, pointIds, lineIds } = addRectangle(EMPTY_SKETCH, [10, 20], [50, 90], {});
  const [first, , third] = pointIds;
  // The diagonal is a construction line between opposite corners, and its middle is (30, 55),
  // where the center is drawn.
  const entities = [
    ...sketch.entities,
    { id: "center", kind: "point", x: 30, y: 55 },
    { id: "diagonal", ...line(first, third), construction: true },
  ] as const;
  // This tie makes the center the middle of the rectangle, though nothing says that the center
  // itself has to stay.
  const centered = addConstraints({ ...sketch, entities }, [{ kind: "midpoint", refs: ["center", "diagonal"] }]);
  const longer = addDimension(centered, idAllocator(centered), "distance", [lineIds[1]], 90);
  // The right side grows from 70 to 90, by 10 at each end: from 20 to 10 below and from 90 to 100
  // above.
  expect(await solvedBoxes(longer, [[first, third]])).toEqual([[10, 10, 40, 90]]);
});

// The ends lie (30, 15) apart, and the typed length is that of (24, 12), which has the same slope.
// Turning the slot would satisfy the length as well, so the slope is what the test is about.
test("a slanting slot keeps its angle when its length is typed, also when one end has a place", async () => {
  const composer = new SketchComposer(EMPTY_SKETCH);
  const [start, end] = [composer.addPoint([30, 30]), composer.addPoint([60, 45])];
  const places = [
    { pos: [30, 30], pointId: start },
    { pos: [60, 45], pointId: end },
  ] as const;
  // Has to come before `composer.data` is read for the next dimension, which must find the slot in
  // it.
  addSlotShape(composer, ...places, 4, { length: Math.hypot(24, 12) });
  // The end is at 60 already; the dimension only takes away its freedom to move sideways.
  const sketch = addDimension(composer.data, idAllocator(composer.data), "horizontalDistance", ["origin", end], 60);
  const { sketch: solved } = await sketchSolver.solve({ sketch });
  const [a = [0, 0], b = [0, 0]] = [start, end].map((id) => pointOf(entityMap(solved), id));
  // Compares the way from start to end, not the places, so it doesn't matter here which of them
  // gave way.
  expect(sub2(b, a).map((value) => roundTo(value, 6))).toEqual([24, 12]);
});

/**
 * A U that is open at the top, 40 wide and 30 high, with walls and floor 5 thick.
 */
const channel: readonly Vec2[] = [
  [10, 10],
  [50, 10],
  [50, 40],
  [45, 40],
  [45, 15],
  [15, 15],
  [15, 40],
  [10, 40],
];
/**
 * The ridge is in the middle, 15 above walls that are 40 apart: a slope of 15 in 20 on both sides.
 */
const house: readonly Vec2[] = [
  [10, 10],
  [50, 10],
  [50, 30],
  [30, 45],
  [10, 30],
];
/**
 * A plate with a point on its top side, between two level shoulders at y = 40.
 */
const pointed: readonly Vec2[] = [
  [10, 10],
  [70, 10],
  [70, 40],
  [50, 40],
  [40, 55],
  [30, 40],
  [10, 40],
];
/**
 * A shaft from x = 10 to 50 with a head whose tip is at 70; corners 1 to 5 belong to the head.
 */
const arrow: readonly Vec2[] = [
  [10, 20],
  [50, 20],
  [50, 10],
  [70, 25],
  [50, 40],
  [50, 30],
  [10, 30],
];
/**
 * Corners 2 and 4 are the barbs. Pulled back by 5, they lie behind the end of the shaft at 50.
 */
const sweptArrow = arrow.map(([x, y], i): Vec2 => [i === 2 || i === 4 ? x - 5 : x, y]);
/** Their heads point down and up. */
const doubleArrow: readonly Vec2[] = [
  [25, 10],
  [40, 25],
  [30, 25],
  [30, 60],
  [40, 60],
  [25, 75],
  [10, 60],
  [20, 60],
  [20, 25],
  [10, 25],
];
/** Two arms with a gap between them, and hooks at their ends. */
const clip: readonly Vec2[] = [
  [10, 10],
  [40, 10],
  [40, 5],
  [50, 15],
  [15, 15],
  [15, 35],
  [50, 35],
  [40, 45],
  [40, 40],
  [10, 40],
];
/** The corners from one to another, all gone as far. */
const shifted = (corners: readonly Vec2[], first: number, last: number, [dx, dy]: Vec2) =>
  Object.fromEntries(
    corners.flatMap(([x, y], i) => (i >= first && i <= last ? [[i, [x + dx, y + dy] as const] as const] : [])),
  );

/**
 * Each x in the list makes a notch from x + 10 back to x, 25 deep, so four notches leave five
 * teeth, all ending at y = 10.
 */
const comb: readonly Vec2[] = [
  [10, 50],
  [120, 50],
  [120, 10],
  ...[90, 70, 50, 30].flatMap((x): readonly Vec2[] => [
    [x + 10, 10],
    [x + 10, 35],
    [x, 35],
    [x, 10],
  ]),
  [10, 10],
];

/** A base with two leaning prongs. */
const rack: readonly Vec2[] = [
  [10, 10],
  [115, 10],
  [115, 20],
  [78, 20],
  [93, 70],
  [83, 70],
  [68, 20],
  [40, 20],
  [55, 70],
  [45, 70],
  [30, 20],
  [10, 20],
];

/** A pulley, cut along its axis. */
const grooved: readonly Vec2[] = [
  [10, 10],
  [70, 10],
  [70, 50],
  [50, 50],
  [45, 35],
  [35, 35],
  [30, 50],
  [10, 50],
];

/**
 * The right side goes from 40 to 50. The tips of the teeth go down from 10 to 0 together, while
 * the back and the floors of the notches stay.
 */
const longerComb = Object.fromEntries(comb.map(([x, y], i) => [i, [x, y === 10 ? 0 : y] as const]));

// Each row gives the outline, the index of the side that gets a length, that length, and the
// corners that move. The house shows how a shape is kept: with walls 60 instead of 40 apart its
// ridge moves to x = 40, and the slope of 15 in 20 over half the width of 30 gives 22.5, so the
// ridge rises from 45 to 52.5. The groove shows how a middle is kept: the plate gets 12 wider, and
// the groove moves by 6.
test.each<[string, readonly Vec2[], side: number, length: number, Readonly<Record<number, Vec2>>]>([
  [
    "a channel keeps its walls when it gets wider",
    channel,
    0,
    60,
    { 1: [70, 10], 2: [70, 40], 3: [65, 40], 4: [65, 15] },
  ],
  [
    "a channel's arms stay as long as each other",
    channel,
    7,
    42,
    { 2: [50, 52], 3: [45, 52], 6: [15, 52], 7: [10, 52] },
  ],
  ["a house keeps its gable in the middle and its slant", house, 0, 60, { 1: [70, 10], 2: [70, 30], 3: [40, 52.5] }],
  ["a house's roof goes along with a higher wall", house, 4, 32, shifted(house, 2, 4, [0, 12])],
  ["a plate's point goes along when that gets higher", pointed, 1, 40, shifted(pointed, 2, 6, [0, 10])],
  ["an arrow's head goes along with a longer shaft", arrow, 0, 50, shifted(arrow, 1, 5, [10, 0])],
  ["an arrow's head goes along with a shaft that gets beyond its tip", arrow, 5, 90, shifted(arrow, 1, 5, [50, 0])],
  ["a head with swept barbs goes along with a shorter shaft", sweptArrow, 0, 25, shifted(sweptArrow, 1, 5, [-15, 0])],
  [
    "a clip's arms stay as long as each other, and its back as thick",
    clip,
    0,
    25,
    { ...shifted(clip, 1, 3, [-5, 0]), ...shifted(clip, 6, 8, [-5, 0]) },
  ],
  ["the teeth of a comb stay level when it gets higher", comb, 1, 50, longerComb],
  ["a base stays flush between its prongs when it gets thicker", rack, 1, 14, shifted(rack, 2, 11, [0, 4])],
  [
    "a groove stays in the middle of what it is cut into",
    grooved,
    0,
    72,
    { ...shifted(grooved, 1, 2, [12, 0]), ...shifted(grooved, 3, 6, [6, 0]) },
  ],
  ["one of two heads goes along with a longer shaft", doubleArrow, 2, 55, shifted(doubleArrow, 3, 7, [0, 20])],
])("%s", async (_what, corners, side, length, moved) => {
  const sketch = steppedOutline(corners, { d: `distance l${side} = ${length}` });
  const { sketch: solved } = await sketchSolver.solve({ sketch });
  const after = corners.map((_, i) => pointOf(entityMap(solved), `p${i}`)?.map((value) => roundTo(value, 6)));
  // Corners that a row doesn't list have to stay where they were drawn, so a side that moves
  // unasked fails the test as well.
  expect(after).toEqual(corners.map((corner, i) => moved[i] ?? corner));
});

/** The corners of a slanting rectangle, from where it was begun along its base. */
const slanting = (x: number, y: number, base: number, height: number): readonly Vec2[] => [
  [x, y],
  [x + 0.8 * base, y + 0.6 * base],
  [x + 0.8 * base - 0.6 * height, y + 0.6 * base + 0.8 * height],
  [x - 0.6 * height, y + 0.8 * height],
];

// The base runs along (0.8, 0.6) and the height along (-0.6, 0.8), both of length 1, so sizes are
// true lengths. Negative sizes begin at the opposite corner: in the last row the inner one begins
// at (111, 87) and its base ends at (39, 33). Lengthened by 10, it moves its beginning by (8, 6)
// to (119, 93) and keeps that end, as the outer one keeps its lower left corner.
test.each<[string, readonly (readonly Vec2[])[], Readonly<Record<string, string>>, readonly (readonly Vec2[])[]]>([
  [
    "keeps its base when it gets higher",
    [slanting(-40, -60, 100, 30)],
    { h: "distance a1 = 35" },
    [slanting(-40, -60, 100, 35)],
  ],
  [
    "keeps the corner where it was begun when its base gets longer",
    [slanting(-40, -60, 100, 30)],
    { w: "distance a0 = 110" },
    [slanting(-40, -60, 110, 30)],
  ],
  [
    "grows the same way as one in it that was begun at another corner",
    [slanting(50, 10, 100, 30), slanting(111, 87, -90, -20)],
    { a: "distance a0 = 110", b: "distance b0 = 100" },
    [slanting(50, 10, 110, 30), slanting(119, 93, -100, -20)],
  ],
])("a slanting rectangle %s", async (_what, before, dimensions, after) => {
  const names = ["a", "b"].slice(0, before.length);
  // The constraints hold right angles and parallels but no direction, so the rectangle could also
  // turn. The expected corners demand that it doesn't.
  const sketch = writtenSketch({
    points: Object.fromEntries(names.flatMap((name, k) => (before[k] ?? []).map((at, i) => [`${name}p${i}`, at]))),
    curves: Object.fromEntries(
      names.flatMap((name) => [0, 1, 2, 3].map((i) => [`${name}${i}`, line(`${name}p${i}`, `${name}p${(i + 1) % 4}`)])),
    ),
    constraints: names.flatMap((name) => [
      `perpendicular ${name}0 ${name}1`,
      `parallel ${name}0 ${name}2`,
      `parallel ${name}1 ${name}3`,
    ]),
    dimensions,
  });
  const { sketch: solved } = await sketchSolver.solve({ sketch });
  const places = solved.entities.flatMap((each) => (each.kind === "point" ? [[each.x, each.y]] : []));
  // Points are compared in the order in which they were written, all of the first rectangle before
  // those of the second.
  expect(places).toEqual(after.flat().map((corner) => corner.map((value) => expect.closeTo(value, 6))));
});

// The slot and the hexagon share a sketch without being tied to each other, and each gets one new
// diameter. Growing from an edge would move a center, which is what may not happen.
test("slots and hexagons keep their centres when they get another size", async () => {
  const composer = new SketchComposer(EMPTY_SKETCH);
  const [, end] = addSlotShape(composer, { pos: [20, 15] }, { pos: [50, 15] }, 4, {});
  const { circleId, centerId } = addPolygonShape(
    composer,
    { pos: [90, 30] },
    { pos: [99, 33] },
    { sides: 6, inscribed: true },
  );
  const slot = addDimension(composer.data, idAllocator(composer.data), "diameter", [end], 12);
  // Built on the sketch that has the first dimension, so both are solved at once and their ids
  // come from the same, up-to-date sketch.
  const { sketch } = await sketchSolver.solve({
    sketch: addDimension(slot, idAllocator(slot), "diameter", [circleId], 30),
  });
  const at = (id: string) => pointOf(entityMap(sketch), id)?.map((value) => roundTo(value, 6));
  expect(["p1", "p2", centerId].map(at)).toEqual([
    [20, 15],
    [50, 15],
    [90, 30],
  ]);
});

// The bite has a radius of 6 around (35, 30), the middle of a plate from 10 to 60, and no
// dimension or constraint says so. The foot grows from 50 to 70 and the side from 20 to 32, so its
// center has to reach (45, 42), with its ends still 6 to either side.
test("a round bite stays as large as it is, and in the middle, when its plate gets higher or wider", async () => {
  const bitten = writtenSketch({
    points: { a: [10, 10], b: [60, 10], c: [60, 30], d: [41, 30], m: [35, 30], e: [29, 30], f: [10, 30] },
    curves: {
      foot: line("a", "b"),
      right: line("b", "c"),
      s: line("c", "d"),
      bite: arc("m", "e", "d"),
      t: line("e", "f"),
    },
    constraints: ["horizontal foot", "vertical right", "horizontal s", "pointOnObject e s", "pointOnObject f s"],
    dimensions: { d1: "distance foot = 70", d2: "distance right = 32" },
  });
  const { sketch: solved } = await sketchSolver.solve({ sketch: bitten });
  const at = (id: string) => pointOf(entityMap(solved), id)?.map((value) => roundTo(value, 6));
  expect(["m", "e", "d"].map(at)).toEqual([
    [45, 42],
    [39, 42],
    [51, 42],
  ]);
});

// A placed corner leaves the hexagon free to turn about it while it grows, and both ways of
// drawing it round a circle have to resist that.
test.each([
  ["in", true],
  ["around", false],
])("a hexagon %s a circle doesn't turn with another size when a corner has a place", async (_where, inscribed) => {
  const composer = new SketchComposer(EMPTY_SKETCH);
  // The second place is (6, 8) from the center, 10 away, so the circle starts with a diameter of
  // 20.
  const { circleId } = addPolygonShape(composer, { pos: [40, 30] }, { pos: [46, 38] }, { sides: 6, inscribed });
  const before = composer.data;
  // The center is the first point, and the corners follow it.
  const [center = "", ...corners] = before.entities.flatMap(({ id, kind }) => (kind === "point" ? [id] : []));
  const [x = 0] = pointOf(entityMap(before), corners[1] ?? "") ?? [];
  // Takes the corner's present x as its distance, so this dimension alone moves nothing.
  const placed = addDimension(before, idAllocator(before), "horizontalDistance", ["origin", corners[1] ?? ""], x);
  const sized = addDimension(placed, idAllocator(placed), "diameter", [circleId], 30);
  const { sketch: solved } = await sketchSolver.solve({ sketch: sized });
  // The ways from the center to the corners, scaled. The center may move, as a placed corner can
  // force it to; only directions and lengths count.
  const waysIn = (sketch: Sketch, scale: number) => {
    const [middle = [0, 0], ...ends] = [center, ...corners].map((id) => pointOf(entityMap(sketch), id));
    return ends.map((end = middle) => sub2(end, middle).map((value) => roundTo(value * scale, 6)));
  };
  // From 20 to 30 is a factor of 1.5. Each way has to be that much longer in the same direction,
  // which a turned hexagon wouldn't give.
  expect(waysIn(solved, 1)).toEqual(waysIn(before, 1.5));
});

// A quarter turn about the center takes (40, 10) to (-10, 40). When the first hole goes to x = 43,
// its copy has to follow to (-10, 43). The center isn't locked, so moving it would be another way
// to satisfy the rotation, but it would upset the second pair.
test("a hole takes its copies along, and their center stays where it is", async () => {
  const holes: Record<string, Vec2> = { a1: [40, 10], a2: [40, 20], b1: [-10, 40], b2: [-20, 40] };
  const sketch = writtenSketch({
    points: { ...holes, center: [0, 0] },
    curves: Object.fromEntries(Object.keys(holes).map((id) => [`${id}.hole`, circle(id)])),
    constraints: ["rotate a1 b1 center 90", "rotate a2 b2 center 90"],
    dimensions: { x: "horizontalDistance origin a1 = 43", y: "verticalDistance origin a1 = 10" },
  });
  const { sketch: solved } = await sketchSolver.solve({ sketch });
  const entities = entityMap(solved);
  // Places are compared without rounding here, so the second pair has to be exactly where it was
  // drawn.
  expect(["a1", "a2", "b1", "b2", "center"].map((id) => pointOf(entities, id))).toEqual([
    [43, 10],
    holes.a2,
    [-10, 43],
    holes.b2,
    [0, 0],
  ]);
});

// The bar lies between y = 30 and 40. A stem of 40 would leave it without thickness if its top
// stayed, and one of 70 would turn it inside out, so the top has to go up along with the
// shoulders.
test.each([
  ["onto its top", 40],
  ["beyond it", 70],
])("a T whose stem grows %s keeps its bar as thick as it was", async (_what, stem) => {
  const corners: readonly Vec2[] = [
    [0, 0],
    [20, 0],
    [20, 30],
    [40, 30],
    [40, 40],
    [-20, 40],
    [-20, 30],
    [0, 30],
  ];
  const outline = steppedOutline(corners, { stem: `distance l1 = ${stem}` });
  // Holds the foot of the stem, so that it has to grow upwards.
  const sketch = addConstraints(outline, [{ kind: "coincident", refs: ["p0", "origin"] }]);
  // The first pair spans the stem, the second the bar from its lower left to its upper right
  // corner, still 60 by 10.
  expect(
    await solvedBoxes(sketch, [
      ["p0", "p2"],
      ["p6", "p4"],
    ]),
  ).toEqual([
    [0, 0, 20, stem],
    [-20, stem, 60, 10],
  ]);
});

// The inner line has a tangent constraint, but the upright one is smooth only because it was drawn
// so, and has to stay smooth all the same. The side of 12 puts the inner line at y = 12, and the
// upright stays at x = 10. A radius of 14 then gives the center (10 + 14, 12 + 14) = (24, 26),
// with the arc's ends straight below it and level with it.
test("lines that go on from an arc stay smooth with another radius or height", async () => {
  const corner = writtenSketch({
    points: { a: [0, 0], b: [60, 0], c: [60, 10], d: [20, 10], m: [20, 20], e: [10, 20], f: [10, 50], g: [0, 50] },
    curves: {
      foot: line("a", "b"),
      right: line("b", "c"),
      inner: line("c", "d"),
      bend: arc("m", "e", "d"),
      upright: line("e", "f"),
      top: line("f", "g"),
      left: line("g", "a"),
    },
    constraints: [
      ...["foot", "inner", "top"].map((id) => `horizontal ${id}`),
      ...["right", "upright", "left"].map((id) => `vertical ${id}`),
      "tangent inner bend",
      "coincident a origin",
    ],
    dimensions: { r: "radius bend = 14", h: "distance right = 12" },
  });
  const { sketch: solved } = await sketchSolver.solve({ sketch: corner });
  const at = (id: string) => pointOf(entityMap(solved), id)?.map((value) => roundTo(value, 6));
  expect(["c", "d", "m", "e", "f"].map(at)).toEqual([
    [60, 12],
    [24, 12],
    [24, 26],
    [10, 26],
    [10, 50],
  ]);
});

test("a spanner's handle gets wider to both sides, and its heads stay", async () => {
  // Where lines at y = 5 and -5 meet the circles with radii 15 and 10, so the sketch fulfils its
  // constraints as drawn.
  const [left, right] = [-60 + Math.sqrt(15 ** 2 - 5 ** 2), 60 - Math.sqrt(10 ** 2 - 5 ** 2)];
  const spanner = writtenSketch({
    points: { m: [-60, 0], n: [60, 0], a: [left, 5], b: [right, 5], c: [left, -5], d: [right, -5] },
    curves: { head: circle("m", 15), tail: circle("n", 10), top: line("a", "b"), foot: line("c", "d") },
    constraints: [
      ...["a head", "c head", "b tail", "d tail"].map((ends) => `pointOnObject ${ends}`),
      "horizontal top",
      "horizontal foot",
    ],
    dimensions: { head: "diameter head = 30", tail: "diameter tail = 20" },
  });
  // The sides of the handle are 10 apart, and 12 leaves open which of them moves. Both are to go
  // out by 1.
  const { sketch } = await sketchSolver.solve({
    sketch: addDimension(spanner, idAllocator(spanner), "distance", ["top", "foot"], 12),
  });
  const at = (id: string) => pointOf(entityMap(sketch), id)?.map((value) => roundTo(value, 6));
  // At y = ±6 the ends slide along the circles. On the smaller one √(100 − 36) = 8, so the corner
  // comes to 60 − 8 = 52.
  expect(["m", "n", "a", "d"].map(at)).toEqual([
    [-60, 0],
    [60, 0],
    [roundTo(-60 + Math.sqrt(15 ** 2 - 6 ** 2), 6), 6],
    [52, -6],
  ]);
});

/** The corners of a plate 50 mm high. */
const bevelled = (from: number, to: number): readonly Vec2[] => [
  [from + 10, 0],
  [to - 10, 0],
  [to, 10],
  [to, 40],
  [to - 10, 50],
  [from + 10, 50],
  [from, 40],
  [from, 10],
];

// The foot runs between the bevels, so the plate is 20 wider than the typed length. In the last
// row it reaches from -35 to 35 around the axis; a foot of 80 makes it 100 wide, from -50 to 50,
// whereas the others grow or shrink from their left side at 0.
test.each([
  ["wider", 0, 80, 0],
  ["narrower", 0, 30, 0],
  ["wider about an axis", -35, 80, -50],
])("a plate keeps its bevelled corners when it gets %s", async (_how, left, foot, leftAfter) => {
  const drawn = bevelled(left, left + 70);
  const sketch = steppedOutline(drawn, { d: `distance l0 = ${foot}` });
  const { sketch: solved } = await sketchSolver.solve({ sketch });
  const places = drawn.map((_, i) => pointOf(entityMap(solved), `p${i}`)?.map((value) => roundTo(value, 6)));
  // The whole outline is drawn anew at its expected width, so the bevels have to be 10 by 10
  // still.
  expect(places).toEqual(bevelled(leftAfter, leftAfter + foot + 20));
});

// The ends of the sides are tied to the circles but could slide around them. They were straight
// above and below the centers, and have to be so again when the tail has gone from 70 to 100. Its
// radius of 10 has no dimension and must stay as well.
test("the sides of a link go along with its end", async () => {
  const link = writtenSketch({
    points: { m: [0, 0], n: [70, 0], a: [0, 15], b: [70, 10], c: [0, -15], d: [70, -10] },
    curves: { head: circle("m", 15), tail: circle("n", 10), top: line("a", "b"), foot: line("c", "d") },
    constraints: [
      "coincident m origin",
      ...["a head", "c head", "b tail", "d tail"].map((on) => `pointOnObject ${on}`),
    ],
    dimensions: { r: "diameter head = 30", d: "distance m n = 100" },
  });
  const { sketch: solved } = await sketchSolver.solve({ sketch: link });
  const at = (id: string) => pointOf(entityMap(solved), id)?.map((value) => roundTo(value, 6));
  expect(["a", "b", "c", "d"].map(at)).toEqual([
    [0, 15],
    [100, 10],
    [0, -15],
    [100, -10],
  ]);
});

// A new radius at either end should leave both centers where they are; only the distance of 75
// moves one, from 80 to 20 + 75 = 95.
test.each<[size: string, end: Vec2]>([
  ["radius tail = 9", [80, 30]],
  ["radius head = 15", [80, 30]],
  ["distance m n = 75", [95, 30]],
])("the holes in a lever's ends stay where they are with %s, as far as they can", async (size, end) => {
  // There are no constraints, and each hole shares its center with the arc around it, so a center
  // that moves takes the hole along.
  const lever = writtenSketch({
    points: { m: [20, 30], n: [80, 30], a: [21, 42], b: [80.6, 37], c: [21, 18], d: [80.6, 23] },
    curves: {
      head: arc("m", "a", "c"),
      tail: arc("n", "d", "b"),
      top: line("a", "b"),
      foot: line("c", "d"),
      hole: circle("m", 5),
      pin: circle("n", 3),
    },
    dimensions: { size },
  });
  const { sketch: solved } = await sketchSolver.solve({ sketch: lever });
  // Rounded to one decimal only: the centers may give way a little, but not visibly.
  const at = (id: string) => pointOf(entityMap(solved), id)?.map((value) => roundTo(value, 1));
  expect(["m", "n"].map(at)).toEqual([[20, 30], end]);
});

/**
 * The curve runs around (20, 20) with a radius of 40, from the right side to the top.
 */
const curvedBracket: readonly Vec2[] = [
  [0, 60],
  [0, 0],
  [60, 0],
  [60, 20],
  [20, 60],
];
/**
 * Its first three corners alone make a right triangle with legs of 60.
 */
const gusset = curvedBracket.slice(0, 3);

// The foot grows from 60 to 90 while the height stays 60. On the triangle's slanting side, the
// level rib at 15 then ends at 90 · (1 − 15/60) = 67.5, and the upright one at x = 15 ends at 60 ·
// (1 − 15/90) = 50. Under the curve the rib moves by 30 together with the arc and keeps its length
// of 52.
test.each<[what: string, corners: readonly Vec2[], rib: readonly [from: Vec2, to: Vec2], Record<string, Vec2>]>([
  [
    "gusset with a level rib",
    gusset,
    [
      [0, 15],
      [45, 15],
    ],
    { p2: [90, 0], s: [67.5, 15] },
  ],
  [
    "gusset with an upright rib",
    gusset,
    [
      [15, 0],
      [15, 45],
    ],
    { p2: [90, 0], s: [15, 50] },
  ],
  [
    "bracket with a rib up to its curve",
    curvedBracket,
    [
      [44, 0],
      [44, 52],
    ],
    { p2: [90, 0], p3: [90, 20], p4: [50, 60], r: [74, 0], s: [74, 52] },
  ],
])("a %s gets wider, and no higher or lower", async (_what, corners, [from, to], moved) => {
  // Compares the array itself, not its contents, so the table has to pass this very constant.
  const isRound = corners === curvedBracket;
  // A rib that begins at x = 0 begins on the left side, and so lies level; the others stand on the
  // foot.
  const isLevel = from[0] === 0;
  const sketch = writtenSketch({
    points: { ...Object.fromEntries(corners.map((corner, i) => [`p${i}`, corner])), m: [20, 20], r: from, s: to },
    curves: {
      left: line("p0", "p1"),
      foot: line("p1", "p2"),
      ...(isRound
        ? { right: line("p2", "p3"), skew: arc("m", "p3", "p4"), top: line("p4", "p0") }
        : { skew: line("p2", "p0") }),
      rib: line("r", "s"),
    },
    constraints: [
      "coincident p1 origin",
      "vertical left",
      "horizontal foot",
      "pointOnObject s skew",
      ...(isRound ? ["vertical right", "horizontal top"] : []),
      ...(isLevel ? ["horizontal rib", "pointOnObject r left"] : ["vertical rib", "pointOnObject r foot"]),
    ],
    dimensions: { d: "distance foot = 90" },
  });
  const { sketch: solved } = await sketchSolver.solve({ sketch });
  // Later entries win: the drawn corners, then the rib's ends, then whatever the row says has
  // moved.
  const places = { ...Object.fromEntries(corners.map((corner, i) => [`p${i}`, corner])), r: from, s: to, ...moved };
  for (const [id, place] of Object.entries(places)) {
    // The id is part of both lists, so a failure says which point is off.
    expect([id, ...(pointOf(entityMap(solved), id) ?? []).map((value) => roundTo(value, 6))]).toEqual([id, ...place]);
  }
});

// The foot doubles from 80 to 160. The rib was drawn at x = 70, halfway up the slanting side, and
// its upper end is tied only to the line through that side, which goes on beyond the corners.
test("a rib goes along with its slanting side where it would stand out of the outline otherwise", async () => {
  const trapezoid = writtenSketch({
    points: { a: [0, 0], b: [80, 0], c: [60, 40], d: [20, 40], r: [70, 0], s: [70, 20] },
    curves: {
      foot: line("a", "b"),
      right: line("b", "c"),
      top: line("c", "d"),
      left: line("d", "a"),
      rib: line("r", "s"),
    },
    constraints: [
      "coincident a origin",
      "horizontal foot",
      "horizontal top",
      "vertical rib",
      "pointOnObject r foot",
      "pointOnObject s right",
    ],
    dimensions: { d: "distance foot = 160" },
  });
  const { sketch: solved } = await sketchSolver.solve({ sketch: trapezoid });
  const [b = [], c = [], s = []] = ["b", "c", "s"].map((id) => pointOf(entityMap(solved), id));
  // The top stays 40 high, and the foot grows from the corner at the origin.
  expect([c[1], b[0]]).toEqual([expect.closeTo(40, 6), expect.closeTo(160, 6)]);
  // Between both corners of the slanting side the rib's end is on the side itself. The exact place
  // is left open, and a missing corner gives NaN, which fails the comparison.
  expect(s[0]).toBeGreaterThan(c[0] ?? Number.NaN);
  expect(s[0]).toBeLessThan(160);
});

// The flat lies 12 above the center of a circle with radius 20, a share of 0.6. A radius of 30
// makes that 18, and one of 10 makes it 6. Keeping the 12 wouldn't even be possible on the
// smallest shaft, whose rim it would miss.
test.each([
  [60, 18],
  [20, 6],
])("a flat keeps its share of the rim on a shaft of %s mm", async (diameter, distance) => {
  const shaft = writtenSketch({
    points: { o: [30, 10], a: [14, 22], b: [46, 22] },
    curves: { rim: circle("o", 20), flat: line("a", "b") },
    constraints: ["horizontal flat", "pointOnObject a rim", "pointOnObject b rim"],
    dimensions: { d: `diameter rim = ${diameter}` },
  });
  const { sketch: solved } = await sketchSolver.solve({ sketch: shaft });
  const [o = [], a = []] = ["o", "a"].map((id) => pointOf(entityMap(solved), id));
  // Measured from the center, so it doesn't matter whether the shaft itself has moved.
  expect((a[1] ?? 0) - (o[1] ?? 0)).toBeCloseTo(distance, 6);
});

test.each([60, 120])(
  "a handle that ends on its head gets %s long, and the head stays as large as it is",
  async (length) => {
    // The handle's corners lie (16, 12) and (16, -12) from the center, thus on the rim of radius
    // 20. That radius has no dimension, so the head could grow or shrink to meet a new length.
    const hammer = writtenSketch({
      points: { m: [10, 5], a: [26, 17], b: [100, 17], c: [100, -7], d: [26, -7] },
      curves: { head: circle("m", 20), top: line("a", "b"), end: line("b", "c"), foot: line("c", "d") },
      constraints: [
        "horizontal top",
        "vertical end",
        "horizontal foot",
        "pointOnObject a head",
        "pointOnObject d head",
      ],
      dimensions: { d: `distance m end = ${length}` },
    });
    const { sketch: solved } = await sketchSolver.solve({ sketch: hammer });
    const at = (id: string) => pointOf(entityMap(solved), id)?.map((value) => roundTo(value, 6));
    // Only the end of the handle moves, to the typed distance from the center at x = 10; the
    // corners on the rim and the width of 24 stay.
    expect(["m", "a", "b", "c", "d"].map(at)).toEqual([
      [10, 5],
      [26, 17],
      [10 + length, 17],
      [10 + length, -7],
      [26, -7],
    ]);
  },
);

// The bars lie at y = 7 and -7, with nothing typed to hold them there. A head of radius 25 is met
// at √(625 − 49) = 24. With the circles 120 apart, the far ends stay 7.141428 short of the tail's
// center, which gives 112.858572.
test.each<[size: string, from: Vec2, to: Vec2]>([
  ["diameter head = 50", [24, 7], [72.858572, 7]],
  ["distance m n = 120", [13.266499, 7], [112.858572, 7]],
])("level bars between two circles stay as far apart with %s", async (size, from, to) => {
  const dumbbell = writtenSketch({
    points: { m: [0, 0], n: [80, 0], a: [13.266499, 7], b: [72.858572, 7], c: [13.266499, -7], d: [72.858572, -7] },
    curves: { head: circle("m", 15), tail: circle("n", 10), top: line("a", "b"), foot: line("c", "d") },
    constraints: [
      "coincident m origin",
      "horizontal top",
      "horizontal foot",
      ...["a head", "c head", "b tail", "d tail"].map((on) => `pointOnObject ${on}`),
    ],
    dimensions: { size },
  });
  const { sketch: solved } = await sketchSolver.solve({ sketch: dumbbell });
  // Three decimals, as the sketch is written with rounded coordinates.
  const at = (id: string) => pointOf(entityMap(solved), id)?.map((value) => roundTo(value, 3));
  // The lower bar mirrors the upper one, so its ends have the same x and the opposite y.
  const expected = [from, to, [from[0], -7], [to[0], -7]].map((place) => place.map((value) => roundTo(value, 3)));
  expect(["a", "b", "c", "d"].map(at)).toEqual(expected);
});

/**
 * The side touches both circles as a line, but its ends may slide along it. In this sketch and the
 * next, `d` names the diameter that the test enlarges, and `n` the center that is free to move.
 */
const pulleys: WrittenSketch = {
  points: { m: [0, 0], n: [0, 40], a: [-17.68, 10.44], b: [-8.5, 39.64] },
  curves: { large: circle("m", 20), small: circle("n", 8), side: line("a", "b") },
  constraints: ["coincident m origin", "tangent large side", "tangent small side"],
  dimensions: { d: "diameter large = 40", e: "diameter small = 16" },
};
/** Whose belt is held to their rims by its ends, too. */
const wheels: WrittenSketch = {
  points: { m: [0, 0], n: [61.23, 0], a: [-0.82, 9.97], b: [60, 14.95] },
  curves: { small: circle("m", 10), large: circle("n", 15), side: line("a", "b") },
  constraints: [...(pulleys.constraints ?? []), "pointOnObject a small", "pointOnObject b large"],
  dimensions: { d: "diameter small = 20", e: "diameter large = 30" },
};

// The distance of the centers isn't typed, so pushing one away would be a way to keep the belt's
// direction. It is the belt that has to turn instead.
test.each([
  ["pulley", pulleys],
  ["wheel", wheels],
])("a belt swings with a larger %s, and the other one stays", async (_what, belt) => {
  // The belt's ends are written with two decimals and touch only roughly. Solving once settles
  // them, so that the comparison below sees nothing but the effect of the new diameter.
  const { sketch: drawn } = await sketchSolver.solve({ sketch: writtenSketch(belt) });
  const before = pointOf(entityMap(drawn), "n");
  // Only the one diameter changes; the other keeps its typed value.
  const dimensions = drawn.dimensions.map((each) => (each.id === "d" ? Object.assign({}, each, { value: 50 }) : each));
  const { sketch, status } = await sketchSolver.solve({ sketch: { ...drawn, dimensions } });
  expect(status).toBe("ok");
  // Compared without rounding: the center may not move at all.
  expect(pointOf(entityMap(sketch), "n")).toEqual(before);
});

// The slot is 10 wide around a path of radius 40, and only the path has a dimension. The outer and
// inner arcs have to follow by the same amount: a path of 30 gives 35 and 25.
test.each([30, 50])("a curved slot stays as wide as it is when it gets a radius of %s", async (radius) => {
  // The end caps are centered on the ends of the path with a radius of 5, and touch the long arcs
  // where these end.
  const slot = writtenSketch({
    points: { m: [0, 0], a: [40, 0], b: [0, 40], c: [45, 0], d: [0, 45], e: [35, 0], f: [0, 35] },
    curves: {
      path: Object.assign({ construction: true }, arc("m", "a", "b")),
      outer: arc("m", "c", "d"),
      inner: arc("m", "e", "f"),
      end: arc("b", "d", "f"),
      start: arc("a", "e", "c"),
    },
    constraints: [
      "coincident m origin",
      ...["end outer", "end inner", "start outer", "start inner"].map((pair) => `tangent ${pair}`),
    ],
    dimensions: { r: `radius path = ${radius}` },
  });
  const { sketch: solved } = await sketchSolver.solve({ sketch: slot });
  const at = (id: string) => pointOf(entityMap(solved), id)?.map((value) => roundTo(value, 6));
  // All three starting points stay on the x axis, so the slot hasn't turned about the origin
  // either.
  expect(["a", "c", "e"].map(at)).toEqual([
    [radius, 0],
    [radius + 5, 0],
    [radius - 5, 0],
  ]);
});

/** A plate whose top or right side bulges; the curve leaves upwards, as the sides below it run. */
const bulging = {
  dome: {
    points: { a: [20, 10], b: [80, 10], c: [80, 40], d: [20, 40], m: [50, 60], h: [80, 48], i: [20, 48] },
    curves: {
      foot: line("a", "b"),
      right: line("b", "c"),
      top: { kind: "spline", mode: "fit", points: ["c", "m", "d"], handles: ["h", "i"] },
      left: line("d", "a"),
    },
    constraints: ["horizontal foot", "vertical right", "vertical left", "tangent top right", "tangent top left"],
  },
  belly: {
    points: { a: [20, 10], b: [80, 10], c: [80, 50], d: [20, 50], m: [92, 30], h: [88, 14], i: [88, 46] },
    curves: {
      foot: line("a", "b"),
      right: { kind: "spline", mode: "fit", points: ["b", "m", "c"], handles: ["h", "i"] },
      top: line("c", "d"),
      left: line("d", "a"),
    },
    constraints: ["horizontal foot", "horizontal top", "vertical left"],
  },
  roof: {
    points: { a: [0, -20], b: [100, -20], c: [100, 0], d: [0, 0], m: [50, 20] },
    curves: {
      foot: line("a", "b"),
      right: line("b", "c"),
      top: { kind: "spline", mode: "fit", points: ["c", "m", "d"] },
      left: line("d", "a"),
    },
    constraints: ["coincident d origin", "horizontal foot", "vertical right", "vertical left"],
  },
  nose: {
    points: { a: [0, 0], b: [0, -20], m: [30, 15], n: [60, 0] },
    curves: { back: line("b", "a"), top: { kind: "spline", mode: "fit", points: ["a", "m", "n", "b"] } },
    constraints: ["coincident a origin", "vertical back", "horizontal a n"],
  },
} as const;

// Rows list how far each point goes. When the belly's left side grows from 40 to 60, its handles
// at y = 14 and 46 lie 0.1 and 0.9 of the way up, so they rise by 2 and 18, and the middle point
// by 10. The nose shrinks from 60 to 40, and its back by the same two thirds, from 20 to
// 13.333333, which lifts the lower end by 6.666667.
test.each<[keyof typeof bulging, size: string, shifts: Readonly<Record<string, Vec2>>]>([
  ["dome", "distance foot = 80", { b: [20, 0], c: [20, 0], m: [10, 0], h: [20, 0] }],
  ["dome", "distance right = 50", { c: [0, 20], d: [0, 20], m: [0, 20], h: [0, 20], i: [0, 20] }],
  ["belly", "distance foot = 80", { b: [20, 0], c: [20, 0], m: [20, 0], h: [20, 0], i: [20, 0] }],
  ["belly", "distance left = 60", { c: [0, 20], d: [0, 20], m: [0, 10], h: [0, 2], i: [0, 18] }],
  ["roof", "distance right = 30", { a: [0, -10], b: [0, -10] }],
  ["nose", "horizontalDistance a n = 40", { b: [0, 6.666667], m: [-10, 0], n: [-20, 0] }],
])("a plate with a %s of a spline grows with %s, and the curve goes along with its ends", async (name, d, shifts) => {
  const sketch = writtenSketch({ ...bulging[name], dimensions: { d } });
  const { message, sketch: solved } = await sketchSolver.solve({ sketch });
  // Collects only what has moved, so points that a row leaves out are expected to stay.
  const found = Object.entries(bulging[name].points).flatMap(([id, before]) => {
    const shift = sub2(pointOf(entityMap(solved), id) ?? before, before).map((value) => roundTo(value, 6));
    return shift.some((value) => value !== 0) ? [[id, shift]] : [];
  });
  // The message is compared along with the shifts, so a failed solve shows its reason next to the
  // places.
  expect([message, Object.fromEntries(found)]).toEqual([null, shifts]);
});

// The corner lies between a straight side and a spline, whose inner control points are tied to
// nothing. They could drift to make room for the new size, and that would bend the top.
test.each<[what: string, mode: CornerMode, size: number]>([
  ["a smaller radius", "fillet", 1.5],
  ["a larger radius", "fillet", 5],
  ["a larger bevel", "chamfer", 5],
])("a plate keeps its size and its curved top where a corner gets %s", async (_what, mode, size) => {
  const points = { a: [10, 10], b: [70, 10], c: [70, 30], d: [10, 30], m: [50, 37], n: [30, 32] } as const;
  const top = { kind: "spline", mode: "control", points: ["c", "m", "n", "d"], degree: 3 } as const;
  const drawn = writtenSketch({
    points,
    curves: {
      foot: line("a", "b"),
      right: line("b", "c"),
      top: { ...top, knots: [0, 0, 0, 0, 1, 1, 1, 1] },
      left: line("d", "a"),
    },
    constraints: ["horizontal foot", "vertical right", "vertical left"],
  });
  const rounded = roundSketchCorner(drawn, "c", 3, mode);
  if ("reason" in rounded) throw new Error(rounded.reason);
  // The corner's size is the only dimension of this sketch, so all of them can be replaced.
  const dimensions = rounded.sketch.dimensions.map((each) => Object.assign({}, each, { value: size }));
  const { sketch: solved } = await sketchSolver.solve({ sketch: { ...rounded.sketch, dimensions } });
  // Measured from the rounded sketch, not the drawn one, so what the rounding itself moved doesn't
  // count.
  const [before, after] = [entityMap(rounded.sketch), entityMap(solved)];
  const shift = (id: string) => dist2(pointOf(before, id) ?? [0, 0], pointOf(after, id) ?? [0, 0]);
  // Two decimals leave room for a slight give in the four corners, as the curve has to be met
  // anew.
  expect(["a", "b", "c", "d"].map((id) => roundTo(shift(id), 2))).toEqual([0, 0, 0, 0]);
  // The corner's own points go as far as it grows.
  expect(Math.max(...rounded.sketch.entities.map(({ id }) => shift(id)))).toBeLessThan(3);
});

/** Corners from the lower left one on, counter-clockwise; the arc runs from the second or third of them to the next. */
const plates = {
  "a curved side": {
    points: { a: [10, 20], b: [70, 20], c: [70, 60], d: [10, 60], m: [70 - Math.sqrt(500), 40] },
    curves: { foot: line("a", "b"), bow: arc("m", "b", "c"), top: line("c", "d"), left: line("d", "a") },
    constraints: ["horizontal foot", "horizontal top", "vertical left"],
  },
  "a curved top and its centre on an axis": {
    points: { a: [0, 0], b: [60, 0], c: [60, 40], d: [0, 40], m: [30, 0] },
    curves: { foot: line("a", "b"), right: line("b", "c"), bow: arc("m", "c", "d"), left: line("d", "a") },
    constraints: ["horizontal foot", "vertical right", "vertical left"],
  },
  "a curved top about the origin": {
    points: { a: [-30, -20], b: [30, -20], c: [30, 20], d: [-30, 20], m: [0, -20] },
    curves: { foot: line("a", "b"), right: line("b", "c"), bow: arc("m", "c", "d"), left: line("d", "a") },
    constraints: ["horizontal foot", "vertical right", "vertical left"],
  },
  "a round bite at a corner": {
    points: { a: [10, 20], b: [70, 20], c: [70, 50], d: [60, 60], e: [10, 60], m: [70, 60] },
    curves: {
      foot: line("a", "b"),
      right: line("b", "c"),
      bow: arc("m", "d", "c"),
      top: line("d", "e"),
      left: line("e", "a"),
    },
    constraints: ["horizontal foot", "vertical right", "horizontal top", "vertical left"],
  },
} as const;

/**
 * Five decimals. A missing point becomes an empty list, which no expected place equals.
 */
const roughly = (place: readonly number[] = []) => place.map((value) => roundTo(value, 5));

// With the plate held, a new radius moves the arc's center instead. The top that is 60 wide and at
// y = 40 has its center √(78² − 30²) = 72 below it with a radius of 78, so at y = -32. The bite is
// the other way round: its center is the plate's corner and stays, and the ends of the arc go back
// from 10 to 14 along both sides.
test.each<[keyof typeof plates, radius: number, moved: Readonly<Record<string, Vec2>>]>([
  ["a curved side", 37.5, { m: [70 - Math.sqrt(37.5 ** 2 - 20 ** 2), 40] }],
  ["a curved top and its centre on an axis", 78, { m: [30, 40 - 72] }],
  ["a curved top about the origin", 60, { m: [0, 20 - Math.sqrt(60 ** 2 - 30 ** 2)] }],
  ["a round bite at a corner", 14, { c: [70, 46], d: [56, 60] }],
])("a plate with %s keeps its size when that gets a radius of %d", async (name, radius, moved) => {
  const sketch = writtenSketch({ ...plates[name], dimensions: { r: `radius bow = ${radius}` } });
  const { sketch: solved } = await sketchSolver.solve({ sketch });
  // Points that a row doesn't mention have to stay where they were drawn.
  const expected: Readonly<Record<string, Vec2>> = { ...plates[name].points, ...moved };
  for (const [id, place] of Object.entries(expected)) {
    expect([id, ...roughly(pointOf(entityMap(solved), id))]).toEqual([id, ...roughly(place)]);
  }
});

// The side is 40 high and its arc has a radius of 30, with the center √(900 − 400) = √500 away
// from it. Nothing says that the right side is upright, so some lengths offer a tempting
// alternative in which a corner or the center stays and the plate gets skewed.
test.each<["outwards" | "inwards", length: number]>([
  ["outwards", 50],
  // The centre could stay where it is, with the arc nearly a whole circle.
  ["outwards", 60 - 2 * Math.sqrt(500)],
  // So far that its right side could stay where it is instead.
  ["outwards", 130],
  ["inwards", 70],
  // Twice as far as from the side to its centre, which could stay.
  ["inwards", 60 + 2 * Math.sqrt(500)],
])("a plate whose right side is curved %s stays square when its foot becomes %i long", async (way, length) => {
  // Where the center belongs for a given right side: to the left of it when the arc bulges out, to
  // the right when it cuts in.
  const bulge = (right: number): number => right + (way === "inwards" ? 1 : -1) * Math.sqrt(500);
  // For a curve that cuts in, the arc's ends are swapped along with the side of its center, since
  // arcs run counter-clockwise.
  const sketch = writtenSketch({
    ...plates["a curved side"],
    points: { ...plates["a curved side"].points, m: [bulge(70), 40] },
    curves: { ...plates["a curved side"].curves, bow: way === "inwards" ? arc("m", "c", "b") : arc("m", "b", "c") },
    dimensions: { d: `distance foot = ${length}` },
  });
  const { sketch: solved } = await sketchSolver.solve({ sketch });
  const right = 10 + length;
  // Both corners have the same x, and the center is as far from them as before, so the curve has
  // kept its radius and its bulge. The foot begins at x = 10.
  expect(["b", "c", "m"].map((id) => roughly(pointOf(entityMap(solved), id)))).toEqual(
    [
      [right, 20],
      [right, 60],
      [bulge(right), 40],
    ].map(roughly),
  );
});

test("a plate keeps its size when all its rounded corners get another radius", async () => {
  const { sketch, pointIds } = addRectangle(EMPTY_SKETCH, [15, 25], [75, 65], {});
  // Each corner is rounded on the result of the one before, so the last sketch has all four.
  const rounded = pointIds.reduce((drawn, corner) => {
    const next = roundSketchCorner(drawn, corner, 5, "fillet");
    if ("reason" in next) throw new Error(next.reason);
    return next.sketch;
  }, sketch);
  const dimensions = rounded.dimensions.map((each) => Object.assign({}, each, { value: 8 }));
  const corners = [[pointIds[0], pointIds[2]]] as const;
  // The original corners can still be read, and show that the plate is 60 by 40 in the same place.
  // The arcs grow inwards from it.
  expect(await solvedBoxes({ ...rounded, dimensions }, corners)).toEqual([[15, 25, 60, 40]]);
});

// Going from 40 to 30 lowers the top to y = 55. An upper arc's center at y = 60 would then be 5
// above it, just as far as it should be below, and would still touch the line if it stayed. The
// arc has to go along to the inner side instead.
test.each([0, 1, 2, 3])("rounded corner %d stays round when the plate gets lower by its diameter", async (corner) => {
  const { sketch, pointIds, lineIds } = addRectangle(EMPTY_SKETCH, [15, 25], [75, 65], {});
  // Added before the rounding, so the one solve below has to deal with both the lower height and
  // the corner.
  const sized = addDimension(sketch, idAllocator(sketch), "distance", [lineIds[1]], 30);
  const rounded = roundSketchCorner(sized, pointIds[corner] ?? "", 5, "fillet");
  if ("reason" in rounded) throw new Error(rounded.reason);
  const { sketch: solved } = await sketchSolver.solve({ sketch: rounded.sketch });
  const centers = solved.entities.flatMap((entity) => (entity.kind === "arc" ? [entity.center] : []));
  // Corners 0 and 3 are on the left, 0 and 1 at the bottom. The center lies 5 in from both sides
  // of a plate that now reaches from (15, 25) to (75, 55).
  const [x, y] = [corner % 3 === 0 ? 20 : 70, corner < 2 ? 30 : 50];
  // One arc was drawn, so the list has to hold exactly one center.
  expect(centers.map((id) => roughly(pointOf(entityMap(solved), id)))).toEqual([[x, y]]);
});
