import type { GridPoint } from "./grid-camera.ts";

type Stretch = readonly [start: number, end: number];

/**
 * What of a line lies on the grid, or up to `reach` pixels beside it. Close up, a line may run on for millions of
 * pixels.
 */
export function clipLineToGrid(
  from: GridPoint,
  to: GridPoint,
  { width, height }: { readonly width: number; readonly height: number },
  reach: number,
): readonly [GridPoint, GridPoint] | null {
  const across = clipToRange(from[0], to[0], -reach, width + reach, [0, 1]);
  const stretch = across && clipToRange(from[1], to[1], -reach, height + reach, across);
  return stretch && [pointBetween(from, to, stretch[0]), pointBetween(from, to, stretch[1])];
}

export const pointBetween = ([x, y, depth]: GridPoint, [endX, endY, endDepth]: GridPoint, share: number): GridPoint => [
  x + (endX - x) * share,
  y + (endY - y) * share,
  depth + (endDepth - depth) * share,
];

/** The shares of the way from one value to the other between which it stays in the range. */
function clipToRange(from: number, to: number, min: number, max: number, within: Stretch): Stretch | null {
  const way = to - from;
  if (way === 0) return from >= min && from <= max ? within : null;
  const [a, b] = [(min - from) / way, (max - from) / way];
  const start = Math.max(within[0], Math.min(a, b));
  const end = Math.min(within[1], Math.max(a, b));
  return start <= end ? [start, end] : null;
}
