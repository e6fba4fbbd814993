import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { boxSize, type Box3 } from "#foundation/geometry/box3.ts";
import { triangleOfTree, type TriangleTree } from "#foundation/geometry/triangles/tree/triangle-tree.ts";

import type { StageProgress } from "./stage-progress.ts";

interface Grid {
  /** Where the first cell is judged. */
  readonly origin: Vec3;
  readonly edge: number;
  readonly cells: Vec3;
}

/** Where in a cell it is judged: beside the centre, in which faces at round measures would lie. */
const PROBE: Vec3 = [0.500_137, 0.500_291, 0.500_419];

const byAxis = (value: (axis: 0 | 1 | 2) => number): Vec3 => [value(0), value(1), value(2)];

/** The cells in both of two closed surfaces as a share of those in either; null when there is none. */
export function voxelOverlap(
  surfaces: readonly [TriangleTree, TriangleTree],
  box: Box3,
  edge: number,
  progress: StageProgress,
): number | null {
  const size = boxSize(box);
  const grid: Grid = {
    origin: byAxis((axis) => box[0][axis] + PROBE[axis] * edge),
    edge,
    cells: byAxis((axis) => Math.max(1, Math.ceil(size[axis] / edge))),
  };
  // Walking up column after column, each crossing leads into or out of the surface that its last bit names.
  const crossings: number[] = [];
  for (const [surface, tree] of surfaces.entries()) {
    for (let at = 0; at < tree.triangleCount; at++) {
      progress(at, tree.triangleCount);
      const corners = triangleOfTree(tree, at).map((point) =>
        byAxis((axis) => (point[axis] - grid.origin[axis]) / edge),
      );
      forEachCrossing(corners, grid, (cell) => crossings.push(2 * cell + surface));
    }
  }
  let [inside, from, both, either] = [0, 0, 0, 0];
  for (const crossing of Uint32Array.from(crossings).toSorted()) {
    const cell = crossing >>> 1;
    if (inside !== 0) either += cell - from;
    if (inside === 0b11) both += cell - from;
    inside ^= 1 << (crossing & 1);
    from = cell;
  }
  return either > 0 ? both / either : null;
}

/**
 * Tells the first cell above the triangle in each column that it covers; the corners are in cells. A side is always cut
 * from its lower end and ranges leave out their upper end, so two neighbours never both cover a column, or neither.
 */
function forEachCrossing(corners: readonly Vec3[], { cells }: Grid, visit: (cell: number) => void): void {
  const [low, middle, high] = corners.toSorted((a, b) => a[1] - b[1]);
  if (!low || !middle || !high) return;
  for (let row = Math.ceil(low[1]); row < high[1]; row++) {
    const long = cut(low, high, row);
    const short = row < middle[1] ? cut(low, middle, row) : cut(middle, high, row);
    const slope = (short.z - long.z) / (short.x - long.x);
    for (let column = Math.ceil(Math.min(long.x, short.x)); column < Math.max(long.x, short.x); column++) {
      const layer = Math.min(cells[2], Math.max(0, Math.ceil(long.z + (column - long.x) * slope)));
      visit((row * cells[0] + column) * cells[2] + layer);
    }
  }
}

function cut(from: Vec3, to: Vec3, y: number): { readonly x: number; readonly z: number } {
  const share = (y - from[1]) / (to[1] - from[1]);
  return { x: from[0] + share * (to[0] - from[0]), z: from[2] + share * (to[2] - from[2]) };
}
