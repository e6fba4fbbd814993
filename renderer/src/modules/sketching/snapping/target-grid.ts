import type { Box2, Vec2 } from "#foundation/basics/math/vec2.ts";
import { addToList } from "#foundation/basics/values/lists-by-key.ts";
import { controlPointBox } from "#foundation/geometry/curves/bezier.ts";

/** Fewer targets are looked through sooner than sorted. */
const MIN_TARGETS = 64;
const CELLS_ACROSS = 128;
/** What spans more cells than this, target or query, is not worth looking up. */
const MAX_SPAN = 12;
const COLUMNS = 1_048_576;

/** Gives every target that lies within the radius, and some others; each once and in their order. */
export type NearTargets<Target> = (pos: Vec2, radius: number) => readonly Target[];

/** Sorts points or straight pieces, each given by its corners, into square cells. */
export function targetGrid<Target>(
  targets: readonly Target[],
  cornersOf: (target: Target) => readonly Vec2[],
): NearTargets<Target> {
  if (targets.length < MIN_TARGETS) return () => targets;
  const corners = targets.map(cornersOf);
  const [minX, minY, maxX, maxY] = controlPointBox(corners);
  const size = Math.max(maxX - minX, maxY - minY) / CELLS_ACROSS || 1;
  const cells = new Map<number, number[]>();
  const long: number[] = [];
  corners.forEach((points, index) => {
    const keys = cellsUnder(controlPointBox([points]), size);
    if (!keys) long.push(index);
    for (const key of keys ?? []) addToList(cells, key, index);
  });
  return ([x, y], radius) => {
    const keys = cellsUnder([x - radius, y - radius, x + radius, y + radius], size);
    if (!keys) return targets;
    const indices = new Set([...long, ...keys.flatMap((key) => cells.get(key) ?? [])]);
    return [...indices].toSorted((a, b) => a - b).flatMap((index) => targets.slice(index, index + 1));
  };
}

/** Null for too many. */
function cellsUnder(box: Box2, size: number): readonly number[] | null {
  const [left = 0, bottom = 0, right = 0, top = 0] = box.map((value) => Math.floor(value / size));
  if (right - left > MAX_SPAN || top - bottom > MAX_SPAN) return null;
  const keys: number[] = [];
  for (let row = bottom; row <= top; row++) {
    for (let column = left; column <= right; column++) keys.push(row * COLUMNS + column);
  }
  return keys;
}
