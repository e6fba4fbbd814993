import type { Vec2 } from "#foundation/basics/math/vec2.ts";

import { line, type WrittenSketch } from "./written-sketch.ts";

type Corners = Readonly<Record<string, Vec2>>;

/** Closed, with sides that are called by their ends: "ab". Level and upright ones stay so. */
export function outline(corners: Corners): Required<Omit<WrittenSketch, "dimensions">> {
  const places = Object.entries(corners);
  const sides = places.map(([from, start], i) => {
    const [to, end] = places[(i + 1) % places.length] ?? [from, start];
    return { name: from + to, curve: line(from, to), isLevel: start[1] === end[1], isUpright: start[0] === end[0] };
  });
  return {
    points: corners,
    curves: Object.fromEntries(sides.map(({ name, curve }) => [name, curve])),
    constraints: sides.flatMap(({ name, isLevel, isUpright }) =>
      isLevel ? [`horizontal ${name}`] : isUpright ? [`vertical ${name}`] : [],
    ),
  };
}

/** Nothing says which way its sides run. */
export const offsetOutline = (corners: Corners): WrittenSketch => ({ ...outline(corners), constraints: [] });

/** With a letter for each corner, from the lower left one on. */
export const rectangle = ([a = "", b = "", c = "", d = ""]: string, [left, low]: Vec2, [right, high]: Vec2) =>
  outline({ [a]: [left, low], [b]: [right, low], [c]: [right, high], [d]: [left, high] });

/** Several drawings in one sketch. */
export const together = (...parts: readonly Partial<WrittenSketch>[]): Required<WrittenSketch> => ({
  points: Object.assign({}, ...parts.map(({ points }) => points)),
  curves: Object.assign({}, ...parts.map(({ curves }) => curves)),
  constraints: parts.flatMap(({ constraints = [] }) => constraints),
  dimensions: Object.assign({}, ...parts.map(({ dimensions }) => dimensions)),
});
