/*
 * Runs trims on small sketches and checks what is still drawn, which constraints remain and how
 * much freedom is left. The cases are written in plain coordinates; crossed passes the curves to
 * aslantSketch, so the pointer and the checked points must go through aslant too. A wrong cut
 * shows in the sampled points, a lost or needless constraint in the freedom.
 */
import { expect, it } from "vitest";

import { directionAt } from "#foundation/basics/math/direction.ts";
import { roundTo } from "#foundation/basics/math/round-to.ts";
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { entityPointIds } from "#foundation/model/sketch/entities.ts";
import { addRectangle } from "#foundation/model/sketch/shapes.ts";
import { EMPTY_SKETCH, type Sketch } from "#foundation/model/sketch/sketch.ts";
import { aslant, aslantSketch, expectToHold, isDrawnAt } from "#test/support/sketch/edited-sketch.ts";
import { arc, line, writtenSketch, type WrittenSketch } from "#test/support/sketch/written-sketch.ts";

import { SketchComposer } from "../composer.ts";

import { trimSketchCurve } from "./trim-curve.ts";

/** With two lines across it, at x = 10 and at x = 30, which are free in 8 ways. */
const crossed = ({ points, curves, ...relations }: WrittenSketch): Sketch =>
  aslantSketch({
    points: { ...points, c: [10, -30], d: [10, 30], e: [30, -30], f: [30, 30] },
    curves: { ...curves, m: line("c", "d"), n: line("e", "f") },
    ...relations,
  });

const trimAt = (sketch: Sketch, pointer: Vec2, id = "x"): Sketch =>
  trimSketchCurve(sketch, id, aslant(pointer))?.sketch ?? sketch;

interface Trim {
  readonly name: string;
  readonly of: WrittenSketch;
  readonly at: Vec2;
  readonly stays: readonly Vec2[];
  readonly goes: readonly Vec2[];
  /**
   * Includes the 8 ways of the crossing lines. The middle of a line leaves 8 + 4 - 1 = 11: its
   * outer ends have 4, the distance takes 1, and the cuts add none, since they lie where two lines
   * meet.
   */
  readonly freedom: number;
}

const level = {
  points: { a: [0, 0], b: [40, 0] },
  curves: { x: line("a", "b") },
  dimensions: { d1: "distance x = 40" },
} as const;
/**
 * Both crossing lines pass 10 from the center, so a circle of radius 15 meets them at four places,
 * about 11.2 above and below the center.
 */
const round = { o: [20, 0], a: [35, 0], b: [5, 0] } as const;
const oval = { o: [20, 0], v: [40, 0], w: [20, 10] } as const;
/**
 * Starts and ends at a, on the far side from the piece removed around g: what stays runs across
 * the seam, where t falls from 1 to 0.
 */
const loop = { a: [0, 0], b: [20, -10], g: [40, 0], h: [20, 10] } as const;

const trims: readonly Trim[] = [
  {
    name: "the start of a line",
    of: level,
    at: [5, 1],
    stays: [
      [11, 0],
      [39, 0],
    ],
    goes: [[9, 0]],
    freedom: 11,
  },
  {
    name: "the end of a line",
    of: level,
    at: [35, 1],
    stays: [
      [1, 0],
      [29, 0],
    ],
    goes: [[31, 0]],
    freedom: 11,
  },
  {
    name: "the middle of a line",
    of: level,
    at: [20, 1],
    stays: [
      [9, 0],
      [31, 0],
    ],
    goes: [
      [11, 0],
      [29, 0],
    ],
    freedom: 11,
  },
  {
    name: "a piece of a circle",
    of: {
      points: { o: round.o },
      curves: { x: { kind: "circle", center: "o", radius: 15 } },
      dimensions: { d1: "diameter x = 30" },
    },
    at: [20, 14],
    stays: [
      [5, 0],
      [35, 0],
      [20, -15],
    ],
    goes: [[20, 15]],
    freedom: 10,
  },
  {
    name: "the middle of an arc",
    of: { points: round, curves: { x: arc("o", "a", "b") }, dimensions: { d1: "radius x = 15" } },
    at: [20, 14],
    stays: [
      [32, 9],
      [8, 9],
    ],
    goes: [[20, 15]],
    freedom: 12,
  },
  {
    name: "a piece of an ellipse",
    of: { points: oval, curves: { x: { kind: "ellipse", center: "o", major: "v", minor: "w" } } },
    at: [20, 9],
    stays: [
      [0, 0],
      [40, 0],
      [20, -10],
    ],
    goes: [[20, 10]],
    freedom: 13,
  },
  {
    name: "the middle of an elliptic arc",
    of: {
      points: { ...oval, a: [36, 6], b: [4, 6] },
      curves: { x: { kind: "ellipticArc", center: "o", major: "v", minor: "w", start: "a", end: "b" } },
    },
    at: [20, 9],
    stays: [
      [32, 8],
      [8, 8],
    ],
    goes: [[20, 10]],
    freedom: 15,
  },
  {
    name: "the middle of a spline",
    of: {
      points: { a: [0, 0], g: [6, 3], h: [20, 9], i: [34, -2], b: [40, 0] },
      curves: { x: { kind: "spline", mode: "fit", points: ["a", "g", "h", "i", "b"] } },
    },
    at: [20, 9],
    stays: [
      [6, 3],
      [34, -2],
    ],
    goes: [[20, 9]],
    // Two splines of 7 control points each, an end of both on a line.
    freedom: 34,
  },
  {
    name: "a piece of a closed spline that begins in what stays",
    of: { points: loop, curves: { x: { kind: "spline", mode: "fit", points: ["a", "b", "g", "h", "a"] } } },
    at: [41, 0],
    stays: [
      [0, 0],
      [20, -10],
      [20, 10],
    ],
    goes: [[40, 0]],
    freedom: 32,
  },
];

it.each(trims)("removes $name up to the curves across", async ({ of, at, stays, goes, freedom }) => {
  const sketch = trimAt(crossed(of), at);
  expect(stays.filter((point) => !isDrawnAt(sketch, aslant(point)))).toEqual([]);
  expect(goes.filter((point) => isDrawnAt(sketch, aslant(point)))).toEqual([]);
  await expectToHold(sketch, freedom);
});

// The ends of the line lie on the lines at x = 10 and x = 30, and a crossing at an end cuts
// nothing. A closed curve with a single cut has no second one to bound a piece, so it goes as a
// whole.
it.each<[name: string, of: WrittenSketch]>([
  [
    "a line that nothing crosses between its ends",
    { points: { a: [10, 5], b: [30, 3] }, curves: { x: line("a", "b") } },
  ],
  ["a circle crossed only once", { points: { o: [5, 0] }, curves: { x: { kind: "circle", center: "o", radius: 5 } } }],
  [
    "a closed spline crossed only once",
    {
      points: { a: [10, 0], b: [2, -5], g: [0, 5] },
      curves: { x: { kind: "spline", mode: "fit", points: ["a", "b", "g", "a"] } },
    },
  ],
])("removes the whole of %s", (_, of) => {
  expect(trimAt(crossed(of), [1, 1])).toEqual(crossed({ points: {} }));
});

it("leaves nothing over of two crossing lines, each trimmed to the other", async () => {
  const cross = crossed(level);
  // The first trim ends x on m at [10, 0]; the second ends m at that same point. A shared point
  // needs no constraint, and the freedom is 4 for n plus 6 for c, b and the corner.
  const corner = trimAt(trimAt(cross, [5, 1]), [10, 20], "m");
  expect(corner.constraints).toEqual([]);
  await expectToHold(corner, 10);
});

it("ends a circle at the lines that only touch it, so that the outline is closed", () => {
  // As exactly as the solver leaves them.
  const touching = directionAt(Math.acos(1 / 7)).map((share) => roundTo(20 * share, 9));
  // The lines just touch here: x is 20 / 7, so 70 * x is 200, half of 20 squared, and the line
  // from a to b is square to the radius at a. Rounding makes that hold only nearly.
  const [x = 0, y = 0] = touching;
  const lever = writtenSketch({
    points: { o: [0, 0], a: [x, y], b: [70 + x / 2, y / 2], c: [x, -y], d: [70 + x / 2, -y / 2] },
    curves: { x: { kind: "circle", center: "o", radius: 20 }, m: line("a", "b"), n: line("c", "d") },
  });
  const trimmed = trimSketchCurve(lever, "x", [20, 0])?.sketch ?? lever;
  // The arc takes the ends that the lines have there already, and runs from a round the far side
  // to c.
  expect(trimmed.entities.find(({ id }) => id === "x")).toMatchObject({ kind: "arc", start: "a", end: "c" });
});

it("neither trims texts nor lets them cut", () => {
  const text = {
    kind: "text",
    anchor: "b",
    text: "I",
    font: "",
    outline: "M0 -9L1 -9L1 9L0 9Z",
    height: 1,
    angle: 0,
  } as const;
  const sketch = aslantSketch({ points: { a: [0, 0], b: [5, 0] }, curves: { x: line("a", "b"), t: text } });
  for (const id of ["t", "t.0", "a", "gone"]) expect(trimSketchCurve(sketch, id, [0, 0])).toBeUndefined();
  // With no cut from the text the line goes whole, and a with it; b stays as the anchor of the
  // text.
  expect(trimAt(sketch, [1, 0]).entities.map(({ id }) => id)).toEqual(["b", "t"]);
});

/**
 * The arc starts at b, where the line ends, and in the same direction. Trimmed in the middle, the
 * line has a second piece, l1, with that joint; trimmed at 35, no piece has it.
 */
const rounded = {
  points: { ...level.points, o: [40, 5], g: [45, 5] },
  curves: { ...level.curves, r: arc("o", "b", "g") },
  constraints: ["tangent x r"],
} as const;
const wavy = {
  points: { a: [0, 0], g: [20, 6], b: [40, 0], h: [36, 2], i: [48, -4] },
  curves: { x: { kind: "spline", mode: "fit", points: ["a", "g", "b"], handles: [null, "h"] }, r: line("b", "i") },
  constraints: ["tangent x r"],
} as const;
/**
 * r touches the ellipse at [20, -10] without sharing an end, so there is no joint to look for.
 */
const touched = {
  points: { ...oval, g: [15, -10], h: [25, -10] },
  curves: { x: { kind: "ellipse", center: "o", major: "v", minor: "w" }, r: line("g", "h") },
  constraints: ["tangent x r"],
} as const;
/**
 * s starts at i and so cuts x at 20 as well. The pointer at 35 leaves i inside a piece, while with
 * the pointer at 25 the first piece ends there.
 */
const alike = {
  points: { ...level.points, g: [0, 20], h: [40, 20], i: [20, 0], j: [20, 5] },
  curves: { ...level.curves, r: line("g", "h"), s: line("i", "j") },
  constraints: ["equal x r", "parallel x r", "midpoint i x"],
} as const;

it.each<[name: string, of: WrittenSketch, at: Vec2, kept: readonly string[], freedom: number]>([
  ["a smooth joint, with the piece that reaches it", rounded, [20, 0], ["tangent l1 r"], 14],
  ["no smooth joint that was cut off", rounded, [35, 0], [], 16],
  ["a spline's smooth joint", wavy, [20, 6], ["tangent s1 r"], 23],
  ["no smooth joint of a spline that was cut off", wavy, [35, 1], [], 25],
  ["no line that an elliptic arc can't be held to", touched, [20, 10], [], 17],
  ["a line's direction and what was at its middle", alike, [35, 0], ["parallel x r", "pointOnObject i x"], 17],
  ["no middle where the line now ends", alike, [25, 0], ["parallel x r"], 18],
])("keeps what still holds: %s", async (_, of, at, kept, freedom) => {
  const sketch = trimAt(crossed(of), at);
  // A trim adds constraints for its new ends; going by the ids from before leaves those out, but
  // still finds one whose kind or refs were changed.
  const old = new Set(crossed(of).constraints.map(({ id }) => id));
  expect(sketch.constraints.filter(({ id }) => old.has(id)).map(({ kind, refs }) => [kind, ...refs].join(" "))).toEqual(
    kept,
  );
  await expectToHold(sketch, freedom);
});

it("leaves a dimensioned rectangle as rigid as it was when a side is opened", async () => {
  const { sketch, lineIds } = addRectangle(EMPTY_SKETCH, [3, 5], [43, 25], { position: true, size: true });
  const composer = new SketchComposer(sketch);
  // Both lines pass y = 5, near x = 13 and x = 32, on either side of the pointer. Their 4 ways
  // each make up the 8 expected below, so the rectangle itself has none.
  for (const x of [12, 31]) composer.addLine(composer.addPoint([x, 0]), composer.addPoint([x + 2, 9]));
  const opened = trimSketchCurve(composer.data, lineIds[0], [20, 5])?.sketch ?? sketch;
  expect(isDrawnAt(opened, [20, 5])).toBe(false);
  await expectToHold(opened, 8);
});

const endsOf = ({ entities }: Sketch, id: string) => entityPointIds(entities.find((entity) => entity.id === id));

it("leaves the whole of a trimmed curve to follow the edge that it was projected from", () => {
  const source = {
    kind: "edge",
    ref: { bodyId: "b", key: "e", signature: { curve: "line", midpoint: [0, 0, 0], length: 40, direction: null } },
  } as const;
  const sketch: Sketch = { ...crossed(level), projections: [{ id: "j1", source, entities: ["x", "m"] }] };
  const trimmed = trimAt(sketch, [35, 0]);
  const [whole = "", other] = trimmed.projections?.[0]?.entities ?? [];
  expect(other).toBe("m");
  // Another curve now stands in the projection for x, on the points that x had before it was cut.
  expect(endsOf(trimmed, whole)).toEqual(endsOf(sketch, "x"));
  // As construction geometry x gets no such whole curve, and the projection is left with m.
  const construction = sketch.entities.map((entity) =>
    entity.id === "x" ? { ...entity, construction: true } : entity,
  );
  expect(trimAt({ ...sketch, entities: construction }, [35, 0]).projections?.[0]?.entities).toEqual(["m"]);
});
