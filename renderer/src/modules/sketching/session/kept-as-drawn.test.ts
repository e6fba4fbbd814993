/*
 * Checks that a drawing keeps its shape when one of its sizes is changed later, or when a part of
 * it is dragged. The tests draw with tool events into an open sketch, set a dimension and compare
 * points that are rounded to a tenth. A length that already follows from others has to end up
 * driven, since two driving lengths for one distance could not both be met once one of them
 * changes. Ids count up in the order of drawing, so what p1, l2 or m1 means in a test depends on
 * the steps before it.
 */
import { beforeEach, expect, it, onTestFinished } from "vitest";

import { roundTo } from "#foundation/basics/math/round-to.ts";
import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import { draw, drawPlate, session, sketching, withSketching } from "#test/support/sketch/open-sketch.ts";
import { click, clickCurve, typed } from "#test/support/sketch/tool-events.ts";

import { snapForTool } from "../overlay/tool-aim.ts";
import { pointTargets } from "../snapping/sketch-targets.ts";
import type { SketchToolEvent, ToolSnap } from "../tools/sketch-tool-event.ts";
import type { SketchToolName } from "../tools/sketch-tools.ts";

import type { ToolInput } from "./tool-actions.ts";

withSketching();
beforeEach(() => void sketching().begin({ plane: "XY" }));

/**
 * Adding 0 turns -0 into 0: a coordinate of -0.04 is written as "-0.0" and read back as -0, which
 * toEqual tells from 0.
 */
const points = (): Vec2[] =>
  pointTargets(session().sketch).map(({ pos: [x, y] }) => [Number(x.toFixed(1)) + 0, Number(y.toFixed(1)) + 0]);
const directions = () =>
  session().sketch.constraints.flatMap(({ kind }) => (kind === "horizontal" || kind === "vertical" ? [kind] : []));
/**
 * A driven dimension shows its length and doesn't set it. It goes by its name here, while
 * setDimension takes the id: d2 and m2 are the same one.
 */
const measured = () => session().sketch.dimensions.flatMap(({ name, driven }) => (driven ? [name] : []));

/**
 * The snap is made once sketch and tool are handed in, not when the list of inputs is built, so
 * that it can catch points which earlier inputs of that list have drawn.
 */
const snapped =
  (place: Vec2, event: (snap: ToolSnap) => SketchToolEvent): ToolInput =>
  (sketch, tool) =>
    event(snapForTool(sketch, tool, place, { mmPerPx: 0.3, gridStep: 5 }));

const clicks = (...places: readonly Vec2[]): ToolInput[] =>
  places.map((place) => snapped(place, (snap) => click(snap.pos, snap)));

/** Each length is typed to a hundredth, with the pointer on its end. */
const typedLines = ([start = [0, 0], ...others]: readonly Vec2[]): ToolInput[] =>
  others.map((end, i) => {
    // The first line finds nothing at others[-1] and is measured from the start. Slanted lines get
    // rounded: from [65, -10] to [95, 10] it is 36.0555, and 36.06 is typed, so an outline must
    // also close over such small differences.
    const length = roundTo(dist2(others[i - 1] ?? start, end), 2);
    return snapped(end, (snap) => typed("length", length, snap.pos, snap));
  });

// In the channel the typed lengths 60, 40, 10, 30, 40, 30 and 10 are d1 to d7. The inner floor d5
// and the inner wall d6 follow from the others: with m1 at 80 the floor grows from 40 to 60, and
// both walls stay 10 thick. In the leaning bar m4 goes from 50 to 25, so its end moves from [30,
// 40] to [15, 20] beyond [40, 10], which is [55, 30]; the opposite face d6 is halved with it.
it.each<
  [what: string, outline: readonly Vec2[], spare: readonly string[], change: [string, string], as: readonly Vec2[]]
>([
  [
    "a box",
    [
      [5, 5],
      [45, 5],
      [45, 25],
      [5, 25],
    ],
    ["d3"],
    ["m1", "60"],
    [
      [5, 5],
      [65, 5],
      [65, 25],
      [5, 25],
    ],
  ],
  [
    "a channel and its walls",
    [
      [5, 5],
      [65, 5],
      [65, 45],
      [55, 45],
      [55, 15],
      [15, 15],
      [15, 45],
      [5, 45],
    ],
    ["d5", "d6"],
    ["m1", "80"],
    [
      [5, 5],
      [85, 5],
      [85, 45],
      [75, 45],
      [75, 15],
      [15, 15],
      [15, 45],
      [5, 45],
    ],
  ],
  [
    "a plate and its tab",
    [
      [5, 5],
      [85, 5],
      [85, 45],
      [55, 45],
      [55, 60],
      [35, 60],
      [35, 45],
      [5, 45],
    ],
    ["d6", "d7"],
    ["m4", "24"],
    [
      [5, 5],
      [85, 5],
      [85, 45],
      [55, 45],
      [55, 69],
      [35, 69],
      [35, 45],
      [5, 45],
    ],
  ],
  [
    "an arrow",
    [
      [5, 5],
      [65, 5],
      [65, -10],
      [95, 10],
      [65, 30],
      [65, 15],
      [5, 15],
    ],
    ["d6"],
    ["m1", "90"],
    [
      [5, 5],
      [95, 5],
      [95, -10],
      [125, 10],
      [95, 30],
      [95, 15],
      [5, 15],
    ],
  ],
  [
    "a bar that leans",
    [
      [5, 5],
      [65, 5],
      [65, 10],
      [40, 10],
      [70, 50],
      [65, 50],
      [35, 10],
      [5, 10],
    ],
    ["d6", "d7"],
    ["m4", "25"],
    [
      [5, 5],
      [65, 5],
      [65, 10],
      [40, 10],
      [55, 30],
      [50, 30],
      [35, 10],
      [5, 10],
    ],
  ],
])("keeps %s of typed lengths when one of these changes", async (_what, outline, spare, change, as) => {
  const [start = [0, 0]] = outline;
  // The last side is closed by a click on p1 and never gets a length, so an outline has one
  // dimension fewer than it has sides.
  await draw("line", click(start), ...typedLines(outline), click(start, { pointId: "p1" }));
  expect([measured(), session().problem]).toEqual([spare, null]);
  await sketching().setDimension(...change);
  expect(points()).toEqual(as);
});

it("closes an outline with a typed length that ends on its start", async () => {
  await draw(
    "line",
    click([5, 5]),
    ...typedLines([
      [5, 5],
      [45, 5],
      [45, 25],
      [5, 25],
      [5, 5],
    ]),
  );
  // Four points and not five: the last line ends on the first point instead of a new one beside
  // it, and the tool lets go of the chain. Width and height are settled by the first two lengths,
  // which leaves the other two driven.
  expect([points().length, measured(), session().tool]).toMatchObject([4, ["d3", "d4"], { lastPointId: null }]);
});

/** On top of a box of 40 × 20. */
const storey: readonly Vec2[] = [
  [40, 20],
  [40, 35],
  [0, 35],
  [0, 20],
];

// The storey starts on p3 and its last line ends on the box's corner at [0, 20], so the two share
// both points and six are left in all. With the box 60 wide, the storey's free corner has to go
// from [40, 35] to [60, 35].
it("has a storey that was typed onto a box get wider with it", async () => {
  await drawPlate();
  await draw("line", click([40, 20], { pointId: "p3" }), ...typedLines(storey));
  await sketching().setDimension("m1", "60");
  expect(points()).toEqual([
    [0, 0],
    [60, 0],
    [60, 20],
    [0, 20],
    [60, 35],
    [0, 35],
  ]);
});

// The clicked rectangle brings no dimensions, so the storey's lengths 15, 40 and 15 are m1 to m3.
// Here the width is set from above: m2 drives, and the box's lower corner p2 has to follow it to x
// = 60.
it("has a storey that was typed onto a box without sizes give it its width", async () => {
  await draw("rectangle", click([0, 0]), click([40, 20]));
  await draw("line", click([40, 20], { pointId: "p3" }), ...typedLines(storey));
  expect(measured()).toEqual(["d3"]);
  await sketching().setDimension("m2", "60");
  expect(points()[1]).toEqual([60, 0]);
});

// The wall's 40 is the third dimension after the two of the plate. If it were to drive, it would
// hold the box at its old width.
it("has a wall that was typed from side to side of a box get wider with it", async () => {
  await drawPlate();
  await draw(
    "line",
    ...clicks([0, 10]),
    ...typedLines([
      [0, 10],
      [40, 10],
    ]),
  );
  expect(measured()).toEqual(["d3"]);
  await sketching().setDimension("m1", "60");
  expect(points().at(-1)).toEqual([60, 10]);
});

// The pointer rests at [9, 35], far from the corner at [40, 35] that the typed sizes ask for. Of
// these two sizes only the width repeats one of the box; the height of 15 is new and goes on
// driving.
it("has a rectangle that was typed onto a box get wider with it", async () => {
  await drawPlate();
  await draw("rectangle", click([0, 20], { pointId: "p4" }), typed("width", 40, [9, 35]), typed("height", 15, [9, 35]));
  expect(measured()).toEqual(["d3"]);
  await sketching().setDimension("m1", "60");
  expect(points()).toEqual([
    [0, 0],
    [60, 0],
    [60, 20],
    [0, 20],
    [60, 35],
    [0, 35],
  ]);
});

// The joints come up in three ways: an arc that starts on a line (l1,a1), a line that starts on an
// arc (a1,l2), and an arc drawn between two lines, which has to become tangent at both of its ends
// (l2,a2 and l1,a2).
it("keeps both ends of an arc smooth, whether it or a line was drawn last", async () => {
  await draw("line", ...clicks([0, 0], [30, 0]));
  await draw("arc", ...clicks([30, 0], [30, 20]));
  await draw("line", ...clicks([30, 20], [0, 20]));
  await draw("arc", ...clicks([0, 20], [0, 0]));
  const joints = session().sketch.constraints.flatMap(({ kind, refs }) => (kind === "tangent" ? [refs.join()] : []));
  expect([joints, session().problem]).toEqual([["l1,a1", "a1,l2", "l2,a2", "l1,a2"], null]);
});

// The tip gives the lengths 30, 10 and 30, and the other end a 10 that is d4. That one follows
// from the tip through the two arcs around the bend, so with m2 at 15 it has to show 15 as well.
it("keeps a hook as thick at its tip as at its other end", async () => {
  await draw("line", ...clicks([0, 40], [0, 0]));
  await draw("arc", ...clicks([0, 0], [60, 0]));
  const tip: readonly Vec2[] = [
    [60, 0],
    [60, 30],
    [50, 30],
    [50, 0],
  ];
  await draw("line", ...clicks([60, 0]), ...typedLines(tip));
  await draw("arc", ...clicks([50, 0], [10, 0]));
  const end: readonly Vec2[] = [
    [10, 40],
    [0, 40],
  ];
  await draw("line", ...clicks([10, 0], [10, 40]), ...typedLines(end));
  expect([measured(), session().problem]).toEqual([["d3", "d4"], null]);
  await sketching().setDimension("m2", "15");
  expect(session().sketch.dimensions.map(({ value }) => roundTo(value, 3))).toEqual([30, 15, 30, 15]);
});

/** Two lines of a typed length, and an arc at either end. */
async function drawLoop(low: number, high: number): Promise<void> {
  // The lines run along the bottom and the top, and the arcs close the right and the left side.
  // Both lines get 40, whatever the height.
  const [a, b, c, d]: readonly [Vec2, Vec2, Vec2, Vec2] = [
    [0, low],
    [40, low],
    [40, high],
    [0, high],
  ];
  await draw("line", ...clicks(a), ...typedLines([a, b]));
  await draw("arc", ...clicks(b, c));
  await draw("line", ...clicks(c), ...typedLines([c, d]));
  await draw("arc", ...clicks(d, a));
}

// The inner loop lies 5 inside the outer one at the top and at the bottom. Of the four equal
// lengths only the first still drives, and setting it to 60 takes the other three along.
it("keeps a ring as thick as it is when its length changes, which was typed for all four sides", async () => {
  await drawLoop(0, 30);
  await drawLoop(5, 25);
  expect([measured(), session().problem]).toEqual([["d2", "d3", "d4"], null]);
  await sketching().setDimension("m1", "60");
  expect(session().sketch.dimensions.map(({ value }) => roundTo(value, 3))).toEqual([60, 60, 60, 60]);
});

/** Its walls are the lines l2 and l8. */
const drawChannel = (): Promise<void> =>
  draw(
    "line",
    ...clicks([0, 0], [60, 0], [60, 30], [50, 30], [50, 10], [10, 10], [10, 30], [0, 30]),
    click([0, 0], { pointId: "p1", vertical: true }),
  );

// Each case first sets the right wall l2 to 35 and then gives the left side a length. An equal 35
// becomes driven, so that m1 at 60 lifts both walls; with 25 the left wall keeps a height of its
// own. The last two columns are what is measured in the end and how high the left wall is.
it.each<[what: string, picked: readonly SketchToolEvent[], length: string, measured: readonly string[], left: number]>([
  ["both walls of a channel where both got the same length", [clickCurve("l8")], "35", ["d2"], 60],
  ["both walls where one was measured from the floor", [clickCurve("l1"), clickCurve("l7")], "35", ["d2"], 60],
  ["one wall where the other got another length", [clickCurve("l8")], "25", [], 25],
])("changes %s", async (_what, picked, length, ...then) => {
  await drawChannel();
  await draw("dimension", clickCurve("l2"), click([70, 15]));
  await sketching().setDimension("m1", "35");
  await draw("dimension", ...picked, click([-10, 15]));
  // Not awaited on purpose: the editor is closed while the value may still be on its way through
  // the queue, and whenIdle then waits for both.
  void sketching().setDimension("m2", length);
  sketching().closeDimensionEditor();
  await sketching().whenIdle();
  await sketching().setDimension("m1", "60");
  // Point 2 is the top of the right wall l2, and point 7 that of the left wall l8.
  const heights = (): readonly unknown[] => [points()[2]?.[1], measured(), points()[7]?.[1]];
  expect(heights()).toEqual([60, ...then]);
  // Undo only queues its move, so the result can't be looked at before whenIdle. Two steps back
  // both dimensions are still there, and neither is driven.
  sketching().undo();
  sketching().undo();
  await sketching().whenIdle();
  expect([measured(), session().sketch.dimensions.length]).toEqual([[], 2]);
});

// Both walls are 30 high when they are measured, which makes the second one driven. Once it is
// switched to driving, 20 must reach the left wall alone and leave the right one at 30.
it("gives the second wall of a channel a height of its own once that is to drive", async () => {
  await drawChannel();
  for (const wall of ["l2", "l8"]) {
    // oxlint-disable-next-line no-await-in-loop -- a hand does one thing after the other
    await draw("dimension", clickCurve(wall), click([70, 15]));
  }
  sketching().closeDimensionEditor();
  await sketching().whenIdle();
  expect(measured()).toEqual(["d2"]);
  await sketching().toggleReference("m2");
  await sketching().setDimension("m2", "20");
  expect([points()[2], points()[7]]).toEqual([
    [60, 30],
    [0, 20],
  ]);
});

// The faces l1 and l5 both run 30 across and 30 up, about 42.43 long. They are parallel but share
// no point, so the second length has to follow the first through the rest of the outline.
it("keeps a leaning wall as thick as it is where both of its faces got a length", async () => {
  await draw(
    "line",
    ...clicks([0, 0], [30, 30], [30, 50], [25, 50], [25, 32], [-5, 2], [-5, -20], [0, -20]),
    click([0, 0], { pointId: "p1", vertical: true }),
  );
  for (const face of ["l1", "l5"]) {
    // oxlint-disable-next-line no-await-in-loop -- a hand does one thing after the other
    await draw("dimension", clickCurve(face), click([10, 15]));
    sketching().closeDimensionEditor();
  }
  await sketching().whenIdle();
  await sketching().setDimension("m1", "60");
  expect(session().sketch.dimensions.map(({ value, driven }) => [roundTo(value, 3), driven])).toEqual([
    [60, undefined],
    [60, true],
  ]);
});

it("keeps a handle at the top of its disc when it gets longer", async () => {
  await draw("circle", click([-30, 0]), typed("diameter", 50));
  await draw("line", ...clicks([-29.7, 25.2], [50, 25], [50, 10], [-7.1, 10]));
  await draw("dimension", clickCurve("l1"), click([40, 35]));
  await sketching().setDimension("m2", "120");
  expect(points().slice(0, 3)).toEqual([
    [-30, 0],
    [-30, 25],
    [90, 25],
  ]);
});

// The centres p3 and p4 are held 40 apart, so p3 could follow the pointer from 20 to 28 if the
// axis moved along by 8. The axis has to stay at x = 0 nevertheless.
it("keeps a dashed axis in its place when what is mirrored about it is dragged", async () => {
  sketching().setConstruction(true);
  await draw("line", ...clicks([0, -30], [0, 30]));
  sketching().setConstruction(false);
  await draw("circle", ...clicks([20, 0], [30, 0]));
  sketching().select(["c1"]);
  await draw("mirror", clickCurve("l1"));
  await draw("dimension", click([20, 0], { pointId: "p3" }), click([-20, 0], { pointId: "p4" }));
  sketching().beginDrag(["p3"]);
  sketching().drag([[28, 0]]);
  await sketching().endDrag();
  await sketching().whenIdle();
  expect(points().slice(0, 2)).toEqual([
    [0, -30],
    [0, 30],
  ]);
});

it("leaves lengths alone that don't quite add up", async () => {
  await draw(
    "line",
    click([0, 0]),
    ...typedLines([
      [0, 0],
      [40, 0],
      [40, 20],
      [0.5, 20],
    ]),
    click([0, 0], { pointId: "p1", vertical: true }),
  );
  // The top is typed as 39.5 against a floor of 40. Taking the two for equal, or the closing line
  // for vertical as its click says, would move the corner from x = 0.5 to 0.
  expect([measured(), points()[3]]).toEqual([[], [0.5, 20]]);
});

/**
 * After the places come the expected directions, in the order of the constraints. The line's last
 * piece, from [5, 5] to [9, 8], leans and adds none.
 */
const SHAPES: readonly [SketchToolName, readonly Vec2[], ...directions: readonly string[]][] = [
  [
    "line",
    [
      [0, 0],
      [5, 0],
      [5, 5],
      [9, 8],
    ],
    "horizontal",
    "vertical",
  ],
  [
    "slot",
    [
      [0, 0],
      [0, 30],
      [4, 30],
    ],
    "vertical",
  ],
  [
    "polygon",
    [
      [0, 0],
      [10, 0],
    ],
    "horizontal",
  ],
  [
    "rectangle",
    [
      [0, 0],
      [10, 5],
    ],
    "horizontal",
    "vertical",
    "horizontal",
    "vertical",
  ],
];

it.each(SHAPES)("keeps the direction of a %s on the grid", async (tool, places, ...expected) => {
  // These clicks carry no hint of a direction, unlike the closing ones above, so it has to be
  // found from the places themselves.
  await draw(tool, ...places.map((place) => click(place)));
  expect([directions(), session().problem]).toEqual([expected, null]);
});

it("adds no direction without automatic constraints", async () => {
  // The state is taken before the change and so still holds the old snaps. They are put back even
  // if the test fails, because the tests share this store.
  const preferences = preferencesStore.getState();
  onTestFinished(() => preferences.setPreference("snaps", preferences.snaps));
  preferences.setPreference("snaps", { ...preferences.snaps, autoConstrain: false });
  await draw("line", click([0, 0]), click([5, 0]));
  expect(directions()).toEqual([]);
});
