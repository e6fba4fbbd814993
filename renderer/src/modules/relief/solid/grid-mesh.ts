import type { IndexedMesh } from "#foundation/geometry/triangles/indexed-mesh.ts";

import type { HeightGrid } from "../relief.ts";

/** The top stays this far above the back, so that the solid never turns inside out. */
const TOP_CLEARANCE = 0.01;

/** Unknown samples stand at 0. */
export const topHeight = (height: number | undefined, base: number): number =>
  Math.max(height || 0, TOP_CLEARANCE - base);

/** How many samples lie so low that they are raised to just above the back. */
export function countClamped({ heights }: HeightGrid, base: number): number {
  let count = 0;
  for (const height of heights) if ((height || 0) < TOP_CLEARANCE - base) count++;
  return count;
}

/** The vertices of the samples in their order, in the coordinates of the relief's plane, with room for `more`. */
export function topVertices({ nx, ny, px, u0, v0, heights }: HeightGrid, base: number, more: number): Float32Array {
  const positions = new Float32Array(3 * (nx * ny + more));
  for (let j = 0, k = 0; j < ny; j++) {
    for (let i = 0; i < nx; i++, k++) {
      positions[3 * k] = u0 + i * px;
      positions[3 * k + 1] = v0 + j * px;
      positions[3 * k + 2] = topHeight(heights[k], base);
    }
  }
  return positions;
}

/** Writes the two triangles of the cell whose first corner is sample `k`. */
export function putCell(indices: Uint32Array, at: number, k: number, nx: number): void {
  indices[at] = indices[at + 3] = k;
  indices[at + 1] = k + 1;
  indices[at + 2] = indices[at + 4] = k + nx + 1;
  indices[at + 5] = k + nx;
}

/** The whole grid as a closed mesh: the top, walls along its border, and the back as a fan. */
export function reliefGridMesh(grid: HeightGrid, base: number): IndexedMesh {
  const { nx, ny, px, u0, v0 } = grid;
  const samples = nx * ny;
  const border = borderSamples(nx, ny);
  const positions = topVertices(grid, base, border.length + 1);
  const indices = new Uint32Array(3 * (2 * (nx - 1) * (ny - 1) + 3 * border.length));
  let at = 0;
  for (let j = 0; j < ny - 1; j++) {
    for (let i = 0; i < nx - 1; i++, at += 6) putCell(indices, at, j * nx + i, nx);
  }
  const centre = samples + border.length;
  positions.set([u0 + ((nx - 1) * px) / 2, v0 + ((ny - 1) * px) / 2, -base], 3 * centre);
  for (const [b, top] of border.entries()) {
    const next = (b + 1) % border.length;
    const [below, nextBelow, nextTop] = [samples + b, samples + next, border[next] ?? 0];
    positions.set([positions[3 * top] ?? 0, positions[3 * top + 1] ?? 0, -base], 3 * below);
    indices.set([top, below, nextBelow, top, nextBelow, nextTop, centre, nextBelow, below], at + 9 * b);
  }
  return { positions, indices };
}

/** Counter-clockwise from the first. */
const borderSamples = (nx: number, ny: number): readonly number[] => [
  ...Array.from({ length: nx - 1 }, (_, i) => i),
  ...Array.from({ length: ny - 1 }, (_, j) => j * nx + nx - 1),
  ...Array.from({ length: nx - 1 }, (_, i) => nx * ny - 1 - i),
  ...Array.from({ length: ny - 1 }, (_, j) => (ny - 1 - j) * nx),
];
