import type { Box2, Vec2 } from "#foundation/basics/math/vec2.ts";

import type { Loops, ReliefGrid } from "../relief.ts";

/** 0.6 / 0.2 is just below 3: without this, a side that lies on samples would gain a row. */
const SLACK = 1e-9;
const stepsOver = (length: number, px: number): number => Math.ceil(length / px - SLACK);

export function boxOf(points: readonly Vec2[]): Box2 {
  let [minU, minV, maxU, maxV] = [Infinity, Infinity, -Infinity, -Infinity];
  for (const [u, v] of points) {
    minU = Math.min(minU, u);
    minV = Math.min(minV, v);
    maxU = Math.max(maxU, u);
    maxV = Math.max(maxV, v);
  }
  return [minU, minV, maxU, maxV];
}

export const rectangleLoop = ([minU, minV, maxU, maxV]: Box2): readonly Vec2[] => [
  [minU, minV],
  [maxU, minV],
  [maxU, maxV],
  [minU, maxV],
];

export const gridBox = ({ nx, ny, px, u0, v0 }: ReliefGrid): Box2 => [u0, v0, u0 + (nx - 1) * px, v0 + (ny - 1) * px];

/** Its samples lie on multiples of `px`, and reach `margin` samples beyond the loops. */
export function gridForOutline(loops: Loops, px: number, margin = 2): ReliefGrid {
  const [minU, minV, maxU, maxV] = boxOf(loops.flat());
  if (minU > maxU) throw new Error("The outline has no points");
  const u0 = Math.floor(minU / px - margin + SLACK) * px;
  const v0 = Math.floor(minV / px - margin + SLACK) * px;
  return { nx: stepsOver(maxU - u0, px) + margin + 1, ny: stepsOver(maxV - v0, px) + margin + 1, px, u0, v0 };
}

/** The grid with the rows and columns that it lacks to cover the loops. Its samples keep their places. */
export function growGridToLoops({ nx, ny, px, u0, v0 }: ReliefGrid, loops: Loops, margin = 2): ReliefGrid {
  const [minU, minV, maxU, maxV] = boxOf(loops.flat());
  const columnsBefore = Math.max(0, stepsOver(u0 - minU, px) + margin);
  const rowsBefore = Math.max(0, stepsOver(v0 - minV, px) + margin);
  return {
    nx: columnsBefore + Math.max(nx, stepsOver(maxU - u0, px) + margin + 1),
    ny: rowsBefore + Math.max(ny, stepsOver(maxV - v0, px) + margin + 1),
    px,
    u0: u0 - columnsBefore * px,
    v0: v0 - rowsBefore * px,
  };
}

/** The heights of a grid on one that has grown from it; the new samples are unknown. */
export function heightsOnGrownGrid(heights: Float32Array, from: ReliefGrid, to: ReliefGrid): Float32Array {
  const grown = new Float32Array(to.nx * to.ny).fill(NaN);
  const first = Math.round((from.v0 - to.v0) / to.px) * to.nx + Math.round((from.u0 - to.u0) / to.px);
  for (let j = 0; j < from.ny; j++) grown.set(heights.subarray(j * from.nx, (j + 1) * from.nx), first + j * to.nx);
  return grown;
}

/** Visits the samples of the grid that lie in the box, widened by `reach` and rounded outwards. */
export function forSamplesIn(
  { nx, ny, px, u0, v0 }: ReliefGrid,
  [minU, minV, maxU, maxV]: Box2,
  reach: number,
  visit: (sample: number, u: number, v: number) => void,
): void {
  const firstI = Math.max(0, Math.floor((minU - reach - u0) / px));
  const lastI = Math.min(nx - 1, Math.ceil((maxU + reach - u0) / px));
  const lastJ = Math.min(ny - 1, Math.ceil((maxV + reach - v0) / px));
  for (let j = Math.max(0, Math.floor((minV - reach - v0) / px)); j <= lastJ; j++) {
    for (let i = firstI; i <= lastI; i++) visit(j * nx + i, u0 + i * px, v0 + j * px);
  }
}
