/*
 * Checks where the pointer is pulled to and what it hits, on sketches written out by hand with
 * round numbers. One large sketch serves the snapping table and the first table of hits; smaller
 * ones are built where a single rule needs its own shape. Bodies go through `bodySnapPoints`
 * first, and its result is passed to `snapSketchPoint` as an option. The last test compares the
 * grid behind these lookups with a plain search.
 */
import { describe, expect, it } from "vitest";

import { seededRandom } from "#foundation/basics/math/seeded-random.ts";
import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { ResultEdge } from "#foundation/model/evaluation/result-body.ts";
import { principalPlaneFrame } from "#foundation/model/references/plane-frame.ts";
import { roundSketchCorner } from "#foundation/sketch-edit/corner/round-corner.ts";
import { alongArc } from "#test/support/sketch/hand-drawn.ts";
import { rectangle, together } from "#test/support/sketch/outline.ts";
import { line, writtenSketch } from "#test/support/sketch/written-sketch.ts";

import { bodySnapPoints } from "./body-targets.ts";
import { hitTestSketch } from "./hit-test.ts";
import { snapSketchPoint, type SnapOptions } from "./snap-point.ts";
import { targetGrid } from "./target-grid.ts";

/** Ten pixels are one millimetre. */
const mmPerPx = 0.1;
/**
 * The places are chosen to compete. `near` lies 0.91 mm from the middle of `line` at (25, 30), so
 * a point and a midpoint are both in reach. `corner` is only 1e-9 above `rounding`, which counts
 * as the same place: the order of the targets decides, and `pointTargets` puts the centres of arcs
 * last.
 */
const sketch = writtenSketch({
  points: {
    a: [10, 10],
    b: [40, 50],
    c: [100, 80],
    near: [25.9, 30.1],
    above: [110.4, 130],
    s1: [200, 200],
    s2: [260, 260],
    rounding: [-100, 80],
    r1: [-110, 80],
    r2: [-100, 90],
    corner: [-100, 80 + 1e-9],
    side: [-150, 80],
  },
  curves: {
    line: { kind: "line", a: "a", b: "b" },
    circle: { kind: "circle", center: "c", radius: 10, construction: true },
    spline: { kind: "spline", mode: "fit", points: ["s1", "s2"] },
    arc: { kind: "arc", center: "rounding", start: "r2", end: "r1" },
    pattern: { kind: "line", a: "corner", b: "side", construction: true },
  },
});
/**
 * The line before runs along (0.6, 0.8), so the way across it is (-0.8, 0.6).
 */
const from = { pos: [40, 50], pointId: "b", lineId: "line" } as const;
const at = (x: number, y: number) => [expect.closeTo(x, 2), expect.closeTo(y, 2)];

// Places on the circle come from triangles with sides 6, 8 and 10: level with y = 74 it is met at
// x = 100 - 8 = 92. Across the last line, the cursor (24.3, 62.4) is 20.006 from the anchor, and
// the guide keeps that distance: 40 - 0.8 * 20.006 = 23.995 and 50 + 0.6 * 20.006 = 62.004. A grid
// of 2 has (24, 62) on this way and may round to it; a grid of 5 has no such place near, so the
// guide stands alone.
it.each<[string, Vec2, Partial<SnapOptions>, object]>([
  ["the origin", [0.5, -0.5], {}, { pos: [0, 0], pointId: "origin", hints: ["origin"] }],
  ["a centre", [100.5, 80], {}, { pos: [100, 80], pointId: "c", hints: ["center"] }],
  ["a corner on a rounding's centre", [-100, 79.5], {}, { pos: at(-100, 80), pointId: "corner", hints: ["endpoint"] }],
  ["a point before a nearer midpoint", [25.1, 30], {}, { pos: [25.9, 30.1], pointId: "near", hints: ["endpoint"] }],
  [
    "a midpoint",
    [25.1, 30],
    { exclude: new Set(["near"]) },
    { pos: [25, 30], midpointOf: "line", hints: ["midpoint"] },
  ],
  ["a curve", [106.3, 88.4], {}, { pos: at(106, 88), curveId: "circle", hints: ["on"] }],
  ["no spline", [230.1, 230], {}, { pos: [230.1, 230] }],
  ["the grid", [-62.4, -32.5], { gridStep: 5 }, { pos: [-60, -30], hints: ["grid"] }],
  ["the point that lies on the grid", [12, 8.5], { gridStep: 5 }, { pos: [10, 10], pointId: "a", hints: ["endpoint"] }],
  [
    "nothing that is switched off",
    [10.2, 10],
    { snaps: { points: false, curves: false, guidelines: false } },
    { pos: [10.2, 10] },
  ],
  ["not the anchor, nor its guides", [40.2, 50.1], { from, snaps: { curves: false } }, { pos: [40.2, 50.1] }],
  [
    "level, then the grid",
    [71, 51],
    { from, gridStep: 5 },
    {
      pos: [70, 50],
      hints: ["horizontal"],
      horizontal: true,
      guides: [
        [
          [40, 50],
          [70, 50],
        ],
      ],
    },
  ],
  [
    "level without a constraint",
    [71, 51],
    { from, snaps: { autoConstrain: false } },
    {
      pos: [71, 50],
      hints: ["horizontal"],
      guides: [
        [
          [40, 50],
          [71, 50],
        ],
      ],
    },
  ],
  ["not 3 degrees off", [40 + 30, 50 + 30 * Math.tan(Math.PI / 60)], { from }, { pos: at(70, 51.572) }],
  [
    "plumb, and level with a point",
    [41, 80.4],
    { from },
    {
      pos: [40, 80],
      hints: ["vertical"],
      vertical: true,
      guides: [
        [
          [100, 80],
          [40, 80],
        ],
        [
          [40, 50],
          [40, 80],
        ],
      ],
    },
  ],
  [
    "a curve that is level with a point, rather than the place beside it that is also below another",
    [110.2, 80.3],
    {},
    {
      pos: [110, 80],
      curveId: "circle",
      hints: ["on"],
      guides: [
        [
          [100, 80],
          [110, 80],
        ],
      ],
    },
  ],
  [
    "the curve that a level line is drawn to, rather than the grid",
    [92.4, 73.8],
    { from: { pos: [60, 74] }, gridStep: 5 },
    {
      pos: [92, 74],
      curveId: "circle",
      hints: ["horizontal", "on"],
      horizontal: true,
      guides: [
        [
          [60, 74],
          [92, 74],
        ],
      ],
    },
  ],
  [
    "not back to the end of the last line",
    [40.5, 50],
    { from },
    {
      pos: [40.5, 50],
      hints: ["horizontal"],
      horizontal: true,
      guides: [
        [
          [40, 50],
          [40.5, 50],
        ],
      ],
    },
  ],
  [
    "a curve that the way across the last line leads to",
    [91.8, 86.4],
    { from: { pos: [84, 92], lineId: "line" } },
    { pos: at(92, 86), curveId: "circle", hints: ["perpendicular", "on"], perpendicularTo: "line" },
  ],
  [
    "across the last line",
    [24.3, 62.4],
    { from },
    { pos: at(23.995, 62.004), hints: ["perpendicular"], perpendicularTo: "line" },
  ],
  [
    "the grid where the way across the last line leads over it",
    [24.3, 62.4],
    { from, gridStep: 2 },
    { pos: [24, 62], hints: ["perpendicular"], perpendicularTo: "line" },
  ],
  [
    "no grid beside the way across the last line",
    [24.3, 62.4],
    { from, gridStep: 5 },
    { pos: at(23.995, 62.004), hints: ["perpendicular"], perpendicularTo: "line" },
  ],
  ["along the last line", [52.4, 65.7], { from }, { pos: at(52.004, 66.005), hints: ["parallel"], parallelTo: "line" }],
  [
    "a point that lies level",
    [100, 80.5],
    { from: { pos: [0, 79] } },
    { pos: [100, 80], pointId: "c", hints: ["center"], horizontal: true },
  ],
])("the pointer snaps to %s", (_, cursor, options, snap) => {
  // An additional field fails `toEqual`, so a case also demands that constraints it doesn't list
  // are absent.
  expect(snapSketchPoint(sketch, cursor, { mmPerPx, ...options })).toEqual({ hints: [], guides: [], ...snap });
});

it.each([
  ["no diagonal that holds the centre of a rectangle", "midpoint m diagonal", 0, undefined],
  ["none with rounded corners", "midpoint m diagonal", 5, undefined],
  ["one that was drawn for itself", "pointOnObject m diagonal", 0, "diagonal"],
])("the pointer snaps to %s", (_, tie, rounding, curveId) => {
  const drawn = together(rectangle("abcd", [-30, -20], [30, 20]), {
    points: { m: [0, 0] },
    curves: { diagonal: { ...line("a", "c"), construction: true } },
    constraints: [tie],
  });
  const rounded = rounding > 0 ? roundSketchCorner(writtenSketch(drawn), "c", rounding, "fillet") : undefined;
  const plate = rounded && "sketch" in rounded ? rounded.sketch : writtenSketch(drawn);
  // The diagonal passes (15, 10), about one pixel from the pointer. Without guidelines no level or
  // plumb place competes with it.
  expect(snapSketchPoint(plate, [15.2, 10], { mmPerPx, snaps: { guidelines: false } }).curveId).toBe(curveId);
});

// At (10.5, 10.5) the point is 7 pixels away and the line only one, yet the point wins until
// points are left out. The circle is caught from 5 pixels but not from 7. A spline can be hit
// although the pointer doesn't snap to it, and the origin is found only on request.
it.each<[Vec2, boolean, string | undefined]>([
  [[10.5, 10.5], true, "a"],
  [[10.5, 10.5], false, "line"],
  [[110.5, 80], true, "circle"],
  [[110.7, 80], true, undefined],
  [[230, 230], true, "spline"],
  [[0, 0], true, undefined],
])("at %j, with points %s, lies %s", (pos, points, id) => {
  expect(hitTestSketch(sketch, pos, mmPerPx, { points })?.id).toBe(id);
});

// At 0.6 the pointer is in the middle third, 0.1 from the half, so the ends are set aside. That
// goes by place, not by id: `next` belongs to another line but lies on `b` and must not win
// either. At 0.8 the ends count again, and `b` comes before `next` at equal distance. `m` is no
// end and keeps its precedence.
it.each([
  ["its middle", 0.6, "line"],
  ["its end", 0.8, "b"],
  ["a point on its middle", 0.45, "m"],
])("of a line that is ten pixels long, finds %s", (_, x, id) => {
  const outline = writtenSketch({
    points: { origin: [0, 0], b: [1, 0], next: [1, 0], top: [1, 9], ...(id === "m" && { m: [0.5, 0] }) },
    curves: { line: { kind: "line", a: "origin", b: "b" }, side: { kind: "line", a: "next", b: "top" } },
  });
  expect(hitTestSketch(outline, [x, 0.05], mmPerPx, { origin: true })?.id).toBe(id);
});

it("finds a letter along its long straight strokes", () => {
  const outline = "M0 0L0.6 0L0.6 0.1L0.1 0.1L0.1 1L0 1Z";
  const text = writtenSketch({
    points: { anchor: [0, 0] },
    curves: { L: { kind: "text", anchor: "anchor", text: "L", height: 10, angle: 0, font: "inter", outline } },
  });
  // Each place is 5 pixels beside a stroke but hundreds of pixels from the stroke's ends, so a
  // search from the ends alone could miss it.
  const beside: readonly Vec2[] = [
    [-0.05, 4],
    [1.05, 6],
    [4, -0.05],
  ];
  expect(beside.map((pos) => hitTestSketch(text, pos, 0.01)?.id)).toEqual(["L", "L", "L"]);
});

function edge(curve: ResultEdge["curve"], points: readonly Vec3[], midpoint: Vec3): ResultEdge {
  // Every piece repeats the end of the one before: three points give two pieces, or twelve
  // numbers.
  const segments = new Float32Array(points.flatMap((point, k) => (k ? [...(points[k - 1] ?? []), ...point] : [])));
  return { key: "", faceIndices: [], curve, midpoint, length: 0, direction: null, radius: null, segments };
}

describe("bodies", () => {
  // Seen on the XZ plane, the first edge and the circle lie in the plane, and the second edge lies
  // 7 mm off it.
  const edges = [
    edge(
      "line",
      [
        [300, 0, 300],
        [340, 0, 300],
      ],
      [320, 0, 300],
    ),
    edge(
      "line",
      [
        [300, 7, 320],
        [340, 7, 320],
      ],
      [320, 7, 320],
    ),
    edge(
      "circle",
      alongArc([400, 400], 10, 0, 360).map(([x, z]) => [x, 0, z]),
      [390, 0, 400],
    ),
  ];

  // Points are offered in both views, but the line of the second edge only in the parallel one.
  // The first edge gives no line at all, being on the plane. At (410.3, 400) nothing pulls, since
  // a full circle offers its centre but not the place where it begins.
  it.each<[Vec2, boolean, Vec2, readonly string[]]>([
    [[340.4, 300.4], true, [340, 300], ["vertex"]],
    [[320.4, 320], false, [320, 320], ["edgeMidpoint"]],
    [[400.3, 400], true, [400, 400], ["circleCenter"]],
    [[410.3, 400], true, [410.3, 400], []],
    [[310, 320.4], true, [310, 320], ["farEdge"]],
    [[310, 320.4], false, [310, 320.4], []],
    [[310, 300.4], true, [310, 300.4], []],
  ])("pull %j, in a parallel view %s, to %j", (cursor, orthographic, pos, hints) => {
    const body = bodySnapPoints([{ edges }], principalPlaneFrame("XZ", 0), { orthographic });
    expect(snapSketchPoint(sketch, cursor, { mmPerPx, body })).toEqual({ pos: at(...pos), hints, guides: [] });
  });

  it("lose no target to the grid, short or long", () => {
    const random = seededRandom(5);
    const somewhere = (size: number): Vec2 => [(random() - 0.5) * size, (random() - 0.5) * size];
    // Every twentieth piece has two ends, often far apart, and may have to be found from either.
    const pieces = Array.from({ length: 600 }, (_, k): Vec2[] =>
      k % 20 ? [somewhere(200)] : [somewhere(200), somewhere(200)],
    );
    const piecesNear = targetGrid(pieces, (piece) => piece);
    for (const radius of [1, 6, 50]) {
      for (const [pos = [0, 0] as const] of pieces.slice(0, 60)) {
        // The grid may return more than asked for, so both lists are filtered by true distance.
        // What remains must agree in order too, as the first of equal candidates wins.
        const within = (list: typeof pieces) => list.filter((piece) => piece.some((end) => dist2(end, pos) <= radius));
        expect(within([...piecesNear(pos, radius)])).toEqual(within(pieces));
      }
    }
    // A grid that returned all 600 pieces would pass the comparison above, so this makes sure that
    // it narrows the search.
    expect(piecesNear([0, 0], 2).length).toBeLessThan(60);
  });
});
