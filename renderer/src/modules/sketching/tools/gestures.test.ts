/*
 * Plays whole gestures through dispatchSketchToolEvent and checks the sketch, the tool state and
 * the notices that come out. The helper run hands the tool and sketch of each step to the next.
 * Two tables hold gestures on an empty sketch and changes to a plate, and the preview test goes
 * through both again. Many shapes are drawn turned and shifted by aslant, so that a result can't
 * be right merely because it lies along the axes.
 */
import { expect, it } from "vitest";

import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { sketchProfiles } from "#foundation/model/profiles/sketch-profiles.ts";
import { EMPTY_SKETCH, type Sketch } from "#foundation/model/sketch/sketch.ts";
import { curvesAddedBy } from "#foundation/sketch-edit/shapes/added-curves.ts";
import { circles, rectangle, together } from "#test/support/kernel/solid-steps.ts";
import { aslant, aslantSketch, expectToHold, isDrawnAt } from "#test/support/sketch/edited-sketch.ts";
import { click, clickCurve, ENTER, typed } from "#test/support/sketch/tool-events.ts";

import type { SketchToolEvent } from "./sketch-tool-event.ts";
import type { SketchToolOption, ToolSettings, ToolStep } from "./sketch-tool-kind.ts";
import {
  carryToolOptions,
  createSketchTool,
  dispatchSketchToolEvent,
  setSketchToolOption,
  sketchToolPreview,
  toolHasPendingInput,
  type SketchTool,
  type SketchToolName,
} from "./sketch-tools.ts";

const SETTINGS: ToolSettings = { construction: false, circleDimension: "diameter", mayTurn: () => true };

/**
 * The option passes through setSketchToolOption, so its limits hold in these tests too.
 */
const tool = (name: SketchToolName, option: SketchToolOption = {}, selection: readonly string[] = []): SketchTool =>
  setSketchToolOption(createSketchTool(name, selection), option);

/**
 * Edit and notice are those of the last event alone; the sketch has gathered the edits of all.
 */
type Outcome = ToolStep<SketchTool> & { readonly sketch: Sketch };

const run = (
  first: SketchTool,
  events: readonly SketchToolEvent[],
  sketch = EMPTY_SKETCH,
  settings = SETTINGS,
): Outcome =>
  events.reduce<Outcome>(
    (before, event) => {
      // Without an edit the very same sketch object goes on, which lets tests compare with toBe.
      const step = dispatchSketchToolEvent(before.sketch, before.tool, event, settings);
      return { ...step, sketch: step.edit?.sketch ?? before.sketch };
    },
    { tool: first, sketch },
  );

const at = (x: number, y: number) => click(aslant([x, y]));
/**
 * A typed value with the pointer somewhere: the number gives the size, the position the side or
 * direction.
 */
const toward = (field: string, value: number, x: number, y: number) => typed(field, value, aslant([x, y]));
const on = (id: string, x: number, y: number) => clickCurve(id, aslant([x, y]));
/**
 * Here the id is what counts. OPPOSITE is clicked with the default position as well, and is still
 * measured where it lies.
 */
const point = (pointId: string, x = 0, y = 0) => click(aslant([x, y]), { pointId });
/**
 * Sorted, so the order in which the areas are found does not matter.
 */
const areas = (sketch: Sketch) =>
  sketchProfiles(sketch)
    .map(({ area }) => Number(area.toFixed(1)))
    .toSorted((a, b) => a - b);
/**
 * Number drops the trailing zeros again: 10.000000 reads as 10.
 */
const values = ({ dimensions }: Sketch) => dimensions.map(({ kind, value }) => `${kind} ${Number(value.toFixed(6))}`);

/**
 * The point in through must lie on the drawn curve. A line of 10 towards (3, 4) ends at (6, 8),
 * and a circle of diameter 10 about (1, 1) meets (4, 5). The arc slot has radius 10 and half width
 * 2, so its outer side at 12 meets (7.2, -9.6). The freedom falls by one with a typed size: a
 * circle has 3, its centre and radius, and 2 with a given diameter.
 */
const GESTURES: readonly [
  what: string,
  SketchTool,
  SketchToolEvent[],
  through: Vec2,
  freedom: number,
  dimensions: string[],
][] = [
  ["a typed line", tool("line"), [at(0, 0), toward("length", 10, 3, 4), ENTER], [6, 8], 3, ["distance 10"]],
  ["a closed chain", tool("line"), [at(0, 0), at(8, 0), at(0, 6), point("p1")], [0, 3], 6, []],
  ["an arc by its bulge", tool("arc"), [at(0, 0), at(10, 0), at(1, -3)], [5, -3], 5, []],
  ["an arc of typed height", tool("arc"), [at(0, 0), at(10, 0), toward("height", 7, 2, 1)], [5, 7], 5, []],
  [
    "an arc through three points",
    tool("arc", { mode: "threePoint" }),
    [at(5, 0), at(0, -5), at(-5, 0)],
    [3, -4],
    5,
    [],
  ],
  ["a typed circle", tool("circle"), [at(1, 1), toward("diameter", 10, 0, 0)], [4, 5], 2, ["diameter 10"]],
  ["a circle", tool("circle"), [at(1, 1), at(6, 1)], [4, 5], 3, []],
  [
    "a turned rectangle",
    tool("rectangle", { mode: "threePoint" }),
    [at(0, 0), toward("width", 20, 1, 0), toward("height", 5, 9, -1)],
    [20, -5],
    3,
    ["distance 20", "distance 5"],
  ],
  ["a square in its circle", tool("polygon", { sides: 4 }), [at(0, 0), at(4, 0)], [2, 2], 4, []],
  ["a hexagon around its circle", tool("polygon", { inscribed: false }), [at(0, 0), at(4, 0)], [4, 2], 4, []],
  ["a spline", tool("spline"), [at(0, 0), at(5, 4), at(9, 0), at(9, 0)], [5, 4], 10, []],
  [
    "a typed slot",
    tool("slot"),
    [at(0, 0), toward("length", 30, 1, 0), toward("width", 8, 0, 0)],
    [34, 0],
    3,
    ["distance 30", "diameter 8"],
  ],
  [
    "a slot along a clockwise arc",
    tool("slot", { mode: "arc" }),
    [at(0, 0), at(10, 0), at(0, -3), at(8, 0)],
    [7.2, -9.6],
    6,
    [],
  ],
  [
    "a typed ellipse",
    tool("ellipse"),
    [at(0, 0), toward("major", 10, 1, 0), toward("minor", 5, 0, 0)],
    [6, 4],
    3,
    ["distance 10", "distance 5"],
  ],
  [
    "an elliptic arc",
    tool("ellipse", { mode: "arc" }),
    [at(0, 0), at(10, 0), at(3, 5), at(0, 9), at(-20, 1)],
    [-6, 4],
    7,
    [],
  ],
];

// The last tool must equal the first: a finished gesture clears its picks and keeps its options.
it.each(GESTURES)("draws %s", async (_what, first, events, through, freedom, dimensions) => {
  const { sketch, tool: last } = run(first, events);
  expect([isDrawnAt(sketch, aslant(through)), values(sketch), last]).toEqual([true, dimensions, first]);
  await expectToHold(sketch, freedom);
});

/**
 * A plate of 40 by 20 with a hole of radius 3 at (10, 10). Its areas are 28.3 for the hole and 800
 * - 28.3 = 771.7 around it.
 */
const PLATE = aslantSketch(together(rectangle([0, 0], 40, 20), circles([10, 10, 3])));
/**
 * Picked by their order among the entities, so a change in how the plate is built would mix up the
 * names. The gap in the next line skips the second point.
 */
const [BOTTOM = "", RIGHT = "", TOP = ""] = PLATE.entities.filter(({ kind }) => kind === "line").map(({ id }) => id);
const [CORNER = "", , OPPOSITE = ""] = PLATE.entities.filter(({ kind }) => kind === "point").map(({ id }) => id);
const HOLE = ["circle0"];

/**
 * Trimming opens the outline and leaves the hole's 28.3. One unit outwards, the plate gains 42 ×
 * 22 - 800 = 124 and the hole a ring of 22, which leaves 749.7. A fillet of 4 takes 3.4 off the
 * 771.7, a chamfer of 4 takes 8. The mirrored hole falls outside the plate, so 771.7 stays. A
 * count of 2.6 makes three holes: 800 - 3 × 28.3 = 715.2.
 */
const CHANGES: readonly [what: string, SketchTool, SketchToolEvent[], areas: number[]][] = [
  ["trims", tool("trim"), [on(TOP, 20, 20)], [28.3]],
  [
    "offsets two loops outwards",
    tool("offset"),
    [on(BOTTOM, 5, 0), on("circle0", 13, 10), at(5, -1)],
    [22, 28.3, 124, 749.7],
  ],
  [
    "offsets by a typed distance",
    tool("offset"),
    [on("circle0", 13, 10), toward("distance", 1, 10, 10)],
    [12.6, 15.7, 771.7],
  ],
  ["rounds a corner", tool("corner"), [point(CORNER), toward("size", 4, 0, 0)], [28.3, 768.3]],
  ["bevels a corner", tool("corner", { mode: "chamfer" }), [point(CORNER), at(4, 0)], [28.3, 763.7]],
  ["mirrors", tool("mirror"), [on("circle0", 13, 10), ENTER, on(RIGHT, 40, 5)], [28.3, 28.3, 771.7]],
  [
    "repeats along a line",
    tool("pattern", {}, HOLE),
    [toward("count", 2.6, 0, 0), at(30, 10)],
    [28.3, 28.3, 28.3, 715.2],
  ],
  ["repeats about a centre", tool("pattern", { mode: "circular", count: 2 }, HOLE), [at(20, 10)], [28.3, 28.3, 743.5]],
];

it.each(CHANGES)("%s", (_what, first, events, expected) => {
  const { sketch, tool: last } = run(first, events, PLATE);
  expect([areas(sketch), toolHasPendingInput(last)]).toEqual([expected, false]);
});

// The arc is clicked near its middle. Three units inwards leave 34 by 14 with a corner of radius
// 1, less the hole: 447.5. A pointer below the plate and one just off the rounded corner must both
// mean outwards.
it("offsets a rounded outline to the pointer's side, even if its corner was picked", () => {
  const { sketch } = run(tool("corner"), [point(CORNER), toward("size", 4, 0, 0)], PLATE);
  const arc = sketch.entities.find(({ kind }) => kind === "arc")?.id ?? "";
  const offset = (x: number, y: number) =>
    areas(run(tool("offset"), [on(arc, 1.2, 1.2), toward("distance", 3, x, y)], sketch).sketch);
  expect(offset(30, 5)).toEqual([28.3, 320.8, 447.5]);
  expect(offset(30, -5)).toEqual(offset(-1, -1));
});

// Compares the curves of the preview before the last click with those that the click adds.
// Gestures that end with a typed value or a key are passed over, and so is the trim.
it("previews what the click then adds", () => {
  const all = [
    ...GESTURES.map(([, first, events]) => ({ first, events, sketch: EMPTY_SKETCH })),
    ...CHANGES.slice(1).map(([, first, events]) => ({ first, events, sketch: PLATE })),
  ];
  let compared = 0;
  for (const { first, events, sketch } of all) {
    const last = events.at(-1);
    if (last?.type !== "click") continue;
    const before = run(first, events.slice(0, -1), sketch);
    const shown = sketchToolPreview(before.sketch, before.tool, last.snap, last.hit, SETTINGS).curves.flat();
    const added = curvesAddedBy(before.sketch, run(before.tool, [last], before.sketch).edit).flat();
    // Checked one way: every added position must be shown, but the preview may show more, such as
    // guides.
    expect(added.filter((position) => !shown.some((other) => dist2(position, other) < 1e-6))).toEqual([]);
    // Counts one for each gesture that added a curve. The total of 14 is every gesture here that
    // ends with a click, so a comparison of nothing with nothing would be noticed.
    compared += Math.sign(added.length);
  }
  expect(compared).toBe(14);
});

it("lays a typed rectangle to the pointer's side, and holds a centred one by its middle", async () => {
  const half = run(tool("rectangle"), [click([3, 4]), typed("width", 20, [9, 9])]);
  // The typed width stays 20 wherever the pointer goes, while the height still follows it: 9 - 4 =
  // 5.
  const { chips } = sketchToolPreview(EMPTY_SKETCH, half.tool, { pos: [9, 9] }, null, SETTINGS);
  expect(chips).toMatchObject([
    { value: 20, typed: true },
    { value: 5, typed: false },
  ]);
  // The side comes from the pointer at the last event. With (2, 3) left of and below the start,
  // the far corner is (3 - 20, 4 - 10) = (-17, -6).
  const { sketch } = run(half.tool, [typed("height", 10, [2, 3])]);
  expect([isDrawnAt(sketch, [-17, -6]), areas(sketch)]).toEqual([true, [200]]);
  await expectToHold(sketch, 2);
  const centred = run(tool("rectangle", { mode: "center" }), [
    click([0, 0], { pointId: "origin" }),
    click([-4, 3]),
  ]).sketch;
  // The corner opposite the clicked (-4, 3) has to stay at (4, -3), which it does if the middle is
  // held at the origin.
  await expectToHold(centred, 2, (solved) => expect(isDrawnAt(solved, [4, -3])).toBe(true));
});

it.each<Vec2>([
  [25, 5],
  [25, 15],
  [5, 15],
])("keeps the corner where a rectangle was begun, %d, %d, when its sizes change", async (x, y) => {
  // The opposite corner through the middle (15, 10): from (25, 5) the pointer is at (5, 15), which
  // matches the typed 20 by 10.
  const end: Vec2 = [30 - x, 20 - y];
  const { sketch } = run(tool("rectangle"), [click([x, y]), typed("width", 20, end), typed("height", 10, end)]);
  await expectToHold(sketch, 2, ({ entities }) => {
    const corners = entities.flatMap((entity) => (entity.kind === "point" ? [[entity.x, entity.y]] : []));
    expect(corners).toContainEqual([expect.closeTo(x, 6), expect.closeTo(y, 6)]);
  });
});

it("keeps the direction that a slot snapped to", async () => {
  const { sketch } = run(tool("slot"), [click([0, 0]), click([0, 30], { vertical: true }), click([4, 10])]);
  // Place, length and width make 4; a fifth freedom would mean that the slot could turn.
  await expectToHold(sketch, 4);
});

it("runs an arc on from a free end, but not from a corner", () => {
  const line = run(tool("line"), [at(0, 0), at(10, 0)]).sketch;
  // The arc leaves p2 in the line's own direction and comes back to (10, -8), a half circle about
  // (10, -4), so it reaches (14, -4). At a corner of the plate two curves meet, and no tangent is
  // taken.
  const { sketch, edit } = run(tool("arc"), [point("p2", 10, 0), at(10, -8)], line);
  expect([isDrawnAt(sketch, aslant([14, -4])), edit?.optional.length]).toEqual([true, 1]);
  expect(run(tool("arc"), [point(CORNER)], PLATE).tool).toMatchObject({ tangent: null });
  // Back to where the line began no arc runs on.
  expect(run(tool("arc"), [point("p2", 10, 0), point("p1")], line).notice).toContain("3 points");
});

it("closes a spline on its first point", () => {
  const { sketch } = run(tool("spline"), [at(0, 0), at(9, 0), at(5, 7), at(0, 0)]);
  // The first point is used again by its id, not copied, and so the curve encloses an area.
  expect(sketch.entities.at(-1)).toMatchObject({ points: ["p1", "p2", "p3", "p1"] });
  expect(areas(sketch)).toHaveLength(1);
});

// The height of 14.46 for a side of 40 shows the slant, while true lengths are unchanged by it.
// The diagonal is the root of 40² + 20², and the hole's centre is 40 - 10 = 30 from the right
// side.
it.each<[string, SketchTool, SketchToolEvent[], string]>([
  ["a line", tool("dimension"), [on(BOTTOM, 5, 0), at(5, -6)], "distance 40"],
  [
    "a line's height",
    tool("dimension", { mode: "vertical" }),
    [on(BOTTOM, 5, 0), at(5, -6)],
    "verticalDistance 14.464617",
  ],
  ["a circle", tool("dimension"), [on("circle0", 13, 10)], "diameter 6"],
  ["two points", tool("dimension"), [point(CORNER), point(OPPOSITE)], "distance 44.72136"],
  ["a line and a point", tool("dimension"), [on(RIGHT, 40, 5), point("centre0")], "distance 30"],
  [
    "the origin and a point",
    tool("dimension", { mode: "horizontal" }),
    [point("origin"), point(CORNER)],
    "horizontalDistance 13.7",
  ],
  ["lines at an angle", tool("dimension"), [on(BOTTOM, 5, 0), on(RIGHT, 40, 5)], "angle 90"],
  ["parallel lines", tool("dimension"), [on(BOTTOM, 5, 0), on(TOP, 5, 20)], "distance 20"],
])("measures %s and asks for the value", (_what, first, events, expected) => {
  const { sketch, editDimensionId, tool: last } = run(first, events, PLATE);
  expect([values(sketch), editDimensionId, toolHasPendingInput(last)]).toEqual([
    [expected],
    sketch.dimensions[0]?.id,
    false,
  ]);
});

it("places the label of a new dimension by one more click, and asks for its value again", () => {
  const measured = run(tool("dimension"), [on(BOTTOM, 5, 0), on(TOP, 5, 20)], PLATE);
  const placed = run(measured.tool, [at(-7, 10)], measured.sketch);
  const [dimension] = placed.sketch.dimensions;
  expect([dimension?.value, placed.editDimensionId]).toEqual([measured.sketch.dimensions[0]?.value, dimension?.id]);
  expect(dimension?.offset).toBeDefined();

  // A dimension replaced since it was made is no longer the one that the tool remembers, so the
  // click must leave the sketch alone.
  const changed = { ...measured.sketch, dimensions: placed.sketch.dimensions };
  expect(run(measured.tool, [at(-7, 10)], changed).sketch).toBe(changed);
  // The label is placed once: a further click on empty space finds nothing to place.
  expect(run(placed.tool, [at(-9, 10)], placed.sketch).sketch).toBe(placed.sketch);
});

it("measures the angle in the corner of lines that were drawn one after the other, or where its label is put", async () => {
  const outline = run(tool("line"), [at(0, 0), at(40, 0), at(50, 30), at(0, 20), point("p1")]).sketch;
  const [bottom, right, top, left] = [on("l1", 20, 0), on("l2", 45, 15), on("l3", 25, 25), on("l4", 0, 10)];
  // Six clicks make three pairs, which include lines picked against the drawing order. The corner
  // at (40, 0) has 180 - 71.565 = 108.435 degrees. Four points have 8 freedoms, of which the three
  // angles take 3.
  const measured = run(tool("dimension"), [bottom, right, top, left, right, top], outline).sketch;
  expect(values(measured)).toEqual(["angle 108.434949", "angle 101.309932", "angle 60.255119"]);
  await expectToHold(measured, 5);

  // A wedge with a blunt edge: its sides would meet further on.
  const wedge = run(tool("line"), [at(0, 0), at(90, 0), at(90, 10), at(0, 100)]).sketch;
  // Extended, the two sides meet at (100, 0), where they enclose 45 degrees.
  expect(values(run(tool("dimension"), [on("l1", 40, 0), on("l3", 45, 55)], wedge).sketch)).toEqual(["angle 45"]);

  // The label goes to the right of the second line, outside the outline, so the angle becomes the
  // neighbour of the first: 180 - 108.435 = 71.565.
  const beside = [bottom, right, at(50, 5)];
  expect(values(run(tool("dimension"), beside, outline).sketch)).toEqual(["angle 71.565051"]);
  // With turning refused, the smaller angle is measured from the start. A label inside the outline
  // can't change that, so the lines stay as they are and the angle gets no along.
  const fixed = { ...SETTINGS, mayTurn: () => false };
  const { sketch } = run(tool("dimension"), [bottom, right, at(30, 9)], outline, fixed);
  expect([values(sketch), sketch.entities]).toEqual([["angle 71.565051"], outline.entities]);
  expect(sketch.dimensions[0]).not.toHaveProperty("along");
});

// The last event of each row is the one refused. A half width of 5 reaches the centre of an arc of
// radius 5, 30 × 30 = 900 instances exceed 400, and an offset of 4 is more than the hole's radius
// of 3. Rows without a notice are ignored silently.
it.each<[string, SketchTool, SketchToolEvent[], notice?: string]>([
  ["a line too short", tool("line"), [at(0, 0), at(0.05, 0)]],
  ["a length too short", tool("line"), [at(0, 0), toward("length", 0.05, 5, 0)]],
  ["a bulge on the chord", tool("arc"), [at(0, 0), at(10, 0), at(4, 0.005)]],
  ["a radius that is no number", tool("circle"), [at(0, 0), toward("radius", NaN, 5, 0)]],
  ["a flat rectangle", tool("rectangle"), [click([1, 1]), click([9, 1.05])]],
  ["another quantity", tool("rectangle"), [click([1, 1]), typed("radius", 5)]],
  ["a slot that ends where it starts", tool("slot", { mode: "arc" }), [at(0, 0), at(10, 0), at(12, 0)]],
  [
    "a slot over its centre",
    tool("slot", { mode: "arc" }),
    [at(0, 0), at(5, 0), at(0, 5), toward("width", 10, 0, 0)],
    "The slot is wider than its arc radius allows.",
  ],
  [
    "a long second axis",
    tool("ellipse"),
    [at(0, 0), at(5, 0), at(0, 6)],
    "The second axis must not be longer than the first: draw the longer axis first.",
  ],
  ["a circle as a mirror", tool("mirror", {}, [TOP]), [on("circle0", 13, 10)], "Click a line to mirror about."],
  ["one instance", tool("pattern", {}, HOLE), [toward("count", 1, 0, 0)], "Use 2 to 200 instances."],
  [
    "the same direction twice",
    tool("pattern", { directions: 2 }, HOLE),
    [at(30, 10), at(20, 10)],
    "Place the second direction across the first one.",
  ],
  [
    "too many instances",
    tool("pattern", { directions: 2, count: 30, count2: 30 }, HOLE),
    [at(90, 10), at(10, 90)],
    "At most 400 instances per pattern.",
  ],
  [
    "an offset past the centre",
    tool("offset"),
    [on("circle0", 13, 10), toward("distance", 4, 10, 10)],
    "The offset would fold over a curve: use a smaller distance.",
  ],
  ["a click on a chain that is picked", tool("offset"), [on(BOTTOM, 5, 0), on(RIGHT, 40, 5)]],
  ["a corner that is none", tool("corner"), [at(20, 5)], "Click a corner point where two curves meet."],
])("stays as it is after %s", (_what, first, events, notice) => {
  const before = run(first, events.slice(0, -1), PLATE);
  const after = run(before.tool, events.slice(-1), PLATE);
  // The same object, not just an equal one: a refused event must not make a new state.
  expect(after.tool).toBe(before.tool);
  expect([after.edit, after.notice]).toEqual([undefined, notice]);
});

it("takes options that are in range, and keeps them when the tool is chosen again", () => {
  // Sides out of range go to the nearest limit, 3 or 64.
  expect([2, 100].map((sides) => tool("polygon", { sides }))).toMatchObject([{ sides: 3 }, { sides: 64 }]);
  const pattern = tool("pattern", { mode: "circular", count: 6 }, HOLE);
  // None of these values is taken, and the tool comes back as the same object. A count past 200 is
  // dropped here rather than limited.
  expect(setSketchToolOption(pattern, { mode: "fit", count: 201, angle: 0, sides: 5 })).toBe(pattern);
  // Options carry over, but the picked ids do not.
  expect(carryToolOptions(tool("pattern"), pattern)).toMatchObject({ mode: "circular", count: 6, ids: [] });
  // The slot has an arc mode as well, yet a mode chosen for the ellipse does not pass to another
  // kind of tool.
  expect(carryToolOptions(tool("slot"), tool("ellipse", { mode: "arc" }))).toMatchObject({ mode: "straight" });
});
