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

/**
 * Half an outline, and its twin on the other side of the upright `axis`, whose corners have capital letters. It begins and ends
 * on that.
 */
export function mirroredOutline(half: Corners): Required<Omit<WrittenSketch, "dimensions">> {
  const { points, constraints } = outline(half);
  const names = Object.keys(half);
  const [first = "", last = ""] = [names[0], names.at(-1)];
  const pairs = names.slice(1, -1).map((name) => [name, name.toUpperCase()] as const);
  const twins = new Map(pairs);
  const sides = names.slice(1).flatMap((to, i) => {
    const from = names[i] ?? first;
    return [[from, to] as const, [twins.get(from) ?? from, twins.get(to) ?? to] as const];
  });
  const mirrored = pairs.map(([name, twin]) => {
    const [x, y] = half[name] ?? [0, 0];
    return [twin, [-x, y] as const] as const;
  });
  return {
    points: { ...points, ...Object.fromEntries(mirrored), top: [0, 60] },
    curves: {
      axis: { ...line(first, "top"), construction: true },
      ...Object.fromEntries(sides.map(([from, to]) => [from + to, line(from, to)])),
    },
    constraints: [
      "vertical axis",
      `pointOnObject ${last} axis`,
      ...constraints.filter((each) => !each.endsWith(` ${last}${first}`)),
      ...pairs.map(([name, twin]) => `symmetric ${name} ${twin} axis`),
    ],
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
