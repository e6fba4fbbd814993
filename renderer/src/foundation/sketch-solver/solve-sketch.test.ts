import { describe, expect, test } from "vitest";

import { sketchSolver } from "../../../../test/sketch-solver.ts";
import { writtenSketch, type WrittenSketch } from "../../../../test/written-sketch.ts";
import { cross2, dist2, dot2, length2, sub2, type Vec2 } from "../math/vec2.ts";
import { entityMap, pointOf } from "../sketch/sketch.ts";

type Place = (id: string) => Vec2;

const line = (a: string, b: string) => ({ kind: "line", a, b }) as const;
const arc = (center: string, start: string, end: string) => ({ kind: "arc", center, start, end }) as const;
const circle = (center: string, radius: number) => ({ kind: "circle", center, radius }) as const;

const along = (at: Place, a: string, b: string): Vec2 => sub2(at(b), at(a));
const length = (at: Place, a: string, b: string): number => dist2(at(a), at(b));
/** Of a point from the line through two others, positive on their left. */
const offLine = (at: Place, point: string, a: string, b: string): number =>
  cross2(along(at, a, b), along(at, a, point)) / length(at, a, b);
const sine = (at: Place, a: string, b: string, c: string, d: string): number =>
  cross2(along(at, a, b), along(at, c, d)) / length(at, a, b) / length(at, c, d);
const cosine = (at: Place, a: string, b: string, c: string, d: string): number =>
  dot2(along(at, a, b), along(at, c, d)) / length(at, a, b) / length(at, c, d);

const lines = {
  points: { a: [1, 2], b: [9, 5], c: [3, -4], d: [12, -1.5] },
  curves: { l: line("a", "b"), m: line("c", "d") },
} as const;
const arcs = {
  points: { a: [1, 2], b: [9, 5], c: [14, 3], d: [13, 9], o: [1.5, 8], e: [7, 8.3], f: [-1, 13] },
  curves: { l: line("a", "b"), r: arc("c", "b", "d"), s: arc("o", "e", "f") },
} as const;

const constraints: readonly [
  name: string,
  sketch: WrittenSketch,
  freedom: number,
  error: (at: Place, radius: (id: string) => number) => number | Vec2,
][] = [
  ["coincident", { ...lines, constraints: ["coincident b c"] }, 6, (at) => length(at, "b", "c")],
  ["horizontal line", { ...lines, constraints: ["horizontal l"] }, 7, (at) => along(at, "a", "b")[1]],
  ["vertical points", { ...lines, constraints: ["vertical b d"] }, 7, (at) => along(at, "b", "d")[0]],
  ["parallel", { ...lines, constraints: ["parallel l m"] }, 7, (at) => sine(at, "a", "b", "c", "d")],
  ["perpendicular", { ...lines, constraints: ["perpendicular l m"] }, 7, (at) => cosine(at, "a", "b", "c", "d")],
  ["equal lines", { ...lines, constraints: ["equal l m"] }, 7, (at) => length(at, "a", "b") - length(at, "c", "d")],
  ["midpoint", { ...lines, constraints: ["midpoint c l"] }, 6, (at) => sub2(along(at, "a", "c"), along(at, "c", "b"))],
  ["point on line", { ...lines, constraints: ["pointOnObject c l"] }, 7, (at) => offLine(at, "c", "a", "b")],
  [
    "symmetric about a point",
    { ...lines, constraints: ["symmetric a d b"] },
    6,
    (at) => sub2(along(at, "a", "b"), along(at, "b", "d")),
  ],
  [
    "symmetric about a line",
    { ...lines, constraints: ["symmetric a b m"] },
    6,
    (at) => [cosine(at, "a", "b", "c", "d"), offLine(at, "a", "c", "d") + offLine(at, "b", "c", "d")],
  ],
  [
    "translate",
    { ...lines, constraints: ["translate a b c d"] },
    6,
    (at) => sub2(along(at, "a", "b"), along(at, "c", "d")),
  ],
  [
    "translate from the handle",
    { ...lines, constraints: ["translate a b c a"] },
    6,
    (at) => sub2(along(at, "a", "b"), along(at, "c", "a")),
  ],
  [
    "rotate",
    { ...lines, constraints: ["rotate a b c 50"] },
    6,
    (at) => [
      length(at, "a", "c") - length(at, "b", "c"),
      sine(at, "c", "a", "c", "b") - Math.sin((50 * Math.PI) / 180),
    ],
  ],
  ["line and arc joined", { ...arcs, constraints: ["tangent l r"] }, 13, (at) => cosine(at, "a", "b", "c", "b")],
  [
    "line and arc apart",
    { ...arcs, constraints: ["tangent l s"] },
    13,
    (at) => Math.abs(offLine(at, "o", "a", "b")) - length(at, "o", "e"),
  ],
];

describe("constraints hold at odd angles", () => {
  test.each(constraints)("%s", async (_name, written, freedom, error) => {
    const sketch = writtenSketch(written);
    const result = await sketchSolver.solve({ sketch });
    expect(result).toMatchObject({ status: "ok", dof: freedom });
    const entities = entityMap(result.sketch);
    const radius = (id: string): number => {
      const e = entities.get(id);
      return e?.kind === "circle" ? e.radius : NaN;
    };
    const remaining = error((id) => pointOf(entities, id) ?? [Number.NaN, Number.NaN], radius);
    expect(typeof remaining === "number" ? Math.abs(remaining) : length2(remaining)).toBeLessThan(1e-8);
  });
});
