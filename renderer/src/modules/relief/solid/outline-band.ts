import { clamp } from "#foundation/basics/math/clamp.ts";
import type { IndexedMesh } from "#foundation/geometry/triangles/indexed-mesh.ts";

import type { Loops, Relief, ReliefGrid } from "../relief.ts";

import { topHeight } from "./grid-mesh.ts";

// A cell has the number of the sample at its first corner, so the last row and column hold none.

/** The engine tidies the triangles next to a cut, and must not reach the band's edge with that. */
const REACH = 2;

/** 1 for the cells near the outline and along the grid's border. Every other lies wholly inside or wholly outside. */
export function outlineBand({ nx, ny, px, u0, v0 }: ReliefGrid, loops: Loops): Uint8Array {
  const band = new Uint8Array(nx * ny);
  const mark = (j: number, from: number, to: number): void => {
    if (to >= 0 && from <= nx - 2) band.fill(1, j * nx + Math.max(0, from), j * nx + Math.min(nx - 2, to) + 1);
  };
  for (const loop of loops) {
    const points = loop.map(([u, v]) => [(u - u0) / px, (v - v0) / px] as const);
    for (const [at, [ax, ay]] of points.entries()) {
      const [bx, by] = points[(at + 1) % points.length] ?? [ax, ay];
      const xAt = (y: number): number => ax + clamp((y - ay) / (by - ay) || 0, 0, 1) * (bx - ax);
      const lastRow = Math.min(ny - 2, Math.floor(Math.max(ay, by)) + REACH);
      for (let j = Math.max(0, Math.floor(Math.min(ay, by)) - REACH); j <= lastRow; j++) {
        const ends = ay === by ? [ax, bx] : [xAt(j - REACH), xAt(j + 1 + REACH)];
        mark(j, Math.floor(Math.min(...ends)) - REACH, Math.floor(Math.max(...ends)) + REACH);
      }
    }
  }
  for (let j = 0; j < ny - 1; j++) {
    mark(j, 0, j === 0 || j === ny - 2 ? nx - 2 : 0);
    mark(j, nx - 2, nx - 2);
  }
  joinCorners(band, nx);
  return band;
}

/** Two cells that touch only at a corner would make an edge with four walls: they get the other two. */
function joinCorners(band: Uint8Array, nx: number): void {
  for (let isChanged = true; isChanged;) {
    isChanged = false;
    for (let k = 0; k + nx + 1 < band.length; k++) {
      if (band[k] === band[k + 1] || band[k] !== band[k + nx + 1] || band[k + 1] !== band[k + nx]) continue;
      band[k] = band[k + 1] = band[k + nx] = band[k + nx + 1] = 1;
      isChanged = true;
    }
  }
}

/** The band's cells as a closed mesh. */
export function bandMesh(band: Uint8Array, { nx, px, u0, v0, heights, base }: Relief): IndexedMesh {
  const positions: number[] = [];
  const indices: number[] = [];
  const tops = new Map<number, number>();
  /** The vertex after it lies below it, on the back. */
  const top = (k: number): number => {
    const known = tops.get(k);
    if (known !== undefined) return known;
    const [u, v] = [u0 + (k % nx) * px, v0 + Math.floor(k / nx) * px];
    tops.set(k, positions.length / 3);
    return positions.push(u, v, topHeight(heights[k], base), u, v, -base) / 3 - 2;
  };
  const wall = (from: number, to: number): number => indices.push(from, from + 1, to + 1, from, to + 1, to);
  for (let k = band.indexOf(1); k >= 0; k = band.indexOf(1, k + 1)) {
    const [a, b, c, d] = [top(k), top(k + 1), top(k + nx + 1), top(k + nx)];
    indices.push(a, b, c, a, c, d, a + 1, c + 1, b + 1, a + 1, d + 1, c + 1);
    if (!band[k - nx]) wall(a, b);
    if (!band[k + 1]) wall(b, c);
    if (!band[k + nx]) wall(c, d);
    if (!band[k - 1]) wall(d, a);
  }
  return { positions: new Float32Array(positions), indices: new Uint32Array(indices) };
}
