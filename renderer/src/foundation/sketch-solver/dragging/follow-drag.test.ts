import { expect, test } from "vitest";

import { roundTo } from "#foundation/basics/math/round-to.ts";
import { add2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { entityMap, pointOf, type Sketch } from "#foundation/model/sketch/sketch.ts";
import { together } from "#test/support/sketch/outline.ts";
import { sketchSolver } from "#test/support/sketch/sketch-solver.ts";
import { steppedOutline } from "#test/support/sketch/stepped-outline.ts";
import { arc, circle, line, writtenSketch, type WrittenSketch } from "#test/support/sketch/written-sketch.ts";

/** With a bore on the origin; these pairs of corners mirror each other about a level axis through it. */
function bored(corners: readonly Vec2[], dimensions: Readonly<Record<string, string>>, pairs: readonly string[] = []) {
  const outline = steppedOutline(corners, dimensions);
  const bore = writtenSketch({
    points: { middle: [0, 0], left: [-80, 0], right: [80, 0] },
    curves: { bore: circle("middle", 4), axis: line("left", "right") },
    constraints: ["coincident middle origin", "horizontal axis", ...pairs.map((pair) => `symmetric ${pair} axis`)],
  });
  return {
    ...outline,
    entities: [...outline.entities, ...bore.entities],
    constraints: [
      ...outline.constraints,
      ...bore.constraints.map((each) => Object.assign({}, each, { id: `bore-${each.id}` })),
    ],
  };
}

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
  for (const [id, place] of places) expect(pointOf(after, id)?.map((value) => roundTo(value, 4))).toEqual(place);
});

/** One line of a bin's wall. */
const bin = (width: number, floor: number, [a = "", b = "", c = "", d = "", m = ""]: string): WrittenSketch => ({
  points: { [a]: [-width, floor], [b]: [width, floor], [c]: [width, 50], [d]: [-width, 50], [m]: [0, 50] },
  curves: { [a + b]: line(a, b), [b + c]: line(b, c), [c + d]: arc(m, c, d), [d + a]: line(d, a) },
});

test("the round top of a bin is pulled up with its wall, and the bottom stays", async () => {
  const constraints = ["horizontal ab", "vertical bc", "vertical da", "tangent bc cd", "tangent da cd"];
  const drawn = together(bin(110, 0, "abcdm"), bin(105, 5, "efghn"), { constraints });
  const sketch = writtenSketch({ ...drawn, dimensions: { wide: "distance ab = 220" } });
  const drag = ["m", "c", "d"].map((pointId) => {
    const [x, y] = pointOf(entityMap(sketch), pointId) ?? [0, 0];
    return { pointId, target: [x, y + 15] } as const;
  });
  const after = entityMap((await sketchSolver.solve({ sketch, drag })).sketch);
  const heights = ["a", "e", "c", "g"].map((id) => roundTo(pointOf(after, id)?.[1] ?? 0, 3));
  expect(heights).toEqual([0, 5, 65, 65]);
});
