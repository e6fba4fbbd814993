import type { ValueOf } from "../problem/equations.ts";

import type { WholeShape } from "./whole-shapes.ts";

type Bounds = readonly [minX: number, minY: number, maxX: number, maxY: number];

/** Millimetres. */
const TOUCHING = 1e-6;
/** Among more shapes it takes too long to tell which lie in others. */
const MOST_SHAPES = 100;

function boundsOf({ points, radii }: WholeShape, valueOf: ValueOf): Bounds {
  const margin = Math.max(0, ...radii.map(valueOf));
  const [xs, ys] = [points.map(({ x }) => valueOf(x)), points.map(({ y }) => valueOf(y))];
  return [Math.min(...xs) - margin, Math.min(...ys) - margin, Math.max(...xs) + margin, Math.max(...ys) + margin];
}

/** The widest first: the others are placed in it, or from it. */
export function widestFirst(shapes: readonly WholeShape[], valueOf: ValueOf): readonly WholeShape[] {
  const extents = new Map(
    shapes.map((shape) => {
      const [minX, minY, maxX, maxY] = boundsOf(shape, valueOf);
      return [shape, Math.max(maxX - minX, maxY - minY)];
    }),
  );
  // What only rounding makes wider is not.
  const extentOf = (shape: WholeShape): number => Math.round((extents.get(shape) ?? 0) / TOUCHING);
  return shapes.toSorted((a, b) => extentOf(b) - extentOf(a));
}

const liesIn = (inner: Bounds, outer: Bounds): boolean =>
  inner[0] > outer[0] + TOUCHING &&
  inner[1] > outer[1] + TOUCHING &&
  inner[2] < outer[2] - TOUCHING &&
  inner[3] < outer[3] - TOUCHING;

const overlap = (a: Bounds, b: Bounds): boolean =>
  a[0] < b[2] - TOUCHING && a[1] < b[3] - TOUCHING && b[0] < a[2] - TOUCHING && b[1] < a[3] - TOUCHING;

/** Not a circle, nor a line alone. */
const isOutline = ({ points, radii }: WholeShape): boolean => points.length > 2 && radii.length === 0;

/** Whether no other outline lies in the shape, around it or across it. */
export function standsAlone(shape: WholeShape, shapes: readonly WholeShape[], valueOf: ValueOf): boolean {
  if (shapes.length > MOST_SHAPES) return false;
  const own = boundsOf(shape, valueOf);
  return !shapes.some((other) => other !== shape && isOutline(other) && overlap(own, boundsOf(other, valueOf)));
}

/** Gives a function that counts the shapes which have left another one since. */
export function leavingCounter(shapes: readonly WholeShape[], valueOf: ValueOf): () => number {
  if (shapes.length > MOST_SHAPES) return () => 0;
  const bounds = () => shapes.map((shape) => boundsOf(shape, valueOf));
  const before = bounds();
  const pairs = before.flatMap((inner, i) =>
    // What is round can't give way at one side alone.
    shapes[i]?.radii.length === 0 ? before.flatMap((outer, k) => (liesIn(inner, outer) ? [[i, k] as const] : [])) : [],
  );
  return () => {
    const now = bounds();
    return pairs.filter(([i, k]) => {
      const [inner, outer] = [now[i], now[k]];
      return inner && outer && !liesIn(inner, outer);
    }).length;
  };
}
