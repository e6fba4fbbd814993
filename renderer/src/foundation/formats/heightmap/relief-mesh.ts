/*
 * Turns a brightness picture into a solid slab in millimetres that stands on z = 0 with a corner
 * at the origin. The settings are checked first; then the grid size is chosen, its vertices are
 * raised, and triangles and normals follow from them. buildHeightmapMesh and slabTriangles share
 * one vertex layout and must change together: the grid row by row, then a floor copy of the rim in
 * the order of rimOf, and last the floor's centre.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { MeshArrays } from "#foundation/model/reference-mesh/reference-mesh.ts";

import { HeightmapError, sampleHeightmap, type Heightmap } from "./heightmap.ts";

export interface ReliefParameters {
  readonly widthMm: number;
  /** The picture keeps its proportions without it. */
  readonly heightMm?: number | undefined;
  readonly baseThicknessMm?: number | undefined;
  /**
   * May be 0, which gives a flat plate.
   */
  readonly reliefDepthMm?: number | undefined;
  /** Dark stands high. */
  readonly invert?: boolean | undefined;
  /** The most vertices along a side. */
  readonly maxGridEdge?: number | undefined;
}

export interface HeightmapMesh extends MeshArrays {
  readonly min: Vec3;
  readonly max: Vec3;
  readonly gridWidth: number;
  readonly gridHeight: number;
  readonly sourceWidth: number;
  readonly sourceHeight: number;
  readonly bitDepth: number;
  readonly triangles: number;
}

/** A closed slab whose top follows the brightness. */
export function buildHeightmapMesh(picture: Heightmap, parameters: ReliefParameters): HeightmapMesh {
  // 100 mm for a picture of 400 × 200 give a height of 50 mm. A picture without width or height
  // leads to 0, Infinity or NaN here, which the loop below rejects.
  const { widthMm, heightMm = (widthMm * picture.height) / picture.width } = parameters;
  const { baseThicknessMm = 4, reliefDepthMm = 10, invert, maxGridEdge = 512 } = parameters;
  for (const [name, size] of Object.entries({ widthMm, heightMm, baseThicknessMm })) {
    if (!Number.isFinite(size) || size <= 0) throw new HeightmapError(`${name} must be a positive finite number`);
  }
  if (!Number.isFinite(reliefDepthMm) || reliefDepthMm < 0) {
    throw new HeightmapError("reliefDepthMm must be a non-negative finite number");
  }
  // At least two vertices a side, since u and v below divide by one less than their number.
  const edge = Math.min(Math.max(Math.round(maxGridEdge), 2), 1024);
  // With an edge of 512, a picture of 2048 × 1024 gives 0.25 and a grid of 512 × 256. Smaller
  // pictures keep a factor of 1.
  const shrink = Math.min(1, edge / Math.max(picture.width, picture.height));
  const columns = Math.max(2, Math.round(picture.width * shrink));
  const rows = Math.max(2, Math.round(picture.height * shrink));

  const rim = rimOf(columns, rows);
  const floor = columns * rows;
  const positions = new Float32Array(3 * (floor + rim.length + 1));
  let top = baseThicknessMm;
  for (let vertex = 0; vertex < floor; vertex++) {
    const u = (vertex % columns) / (columns - 1);
    const v = Math.floor(vertex / columns) / (rows - 1);
    const brightness = shrink === 1 ? (picture.values[vertex] ?? 0) : sampleHeightmap(picture, u, v);
    const z = baseThicknessMm + reliefDepthMm * (invert === true ? 1 - brightness : brightness);
    // Row 0 gets the largest y, because pictures count downwards and y goes up.
    positions.set([u * widthMm, (1 - v) * heightMm, z], 3 * vertex);
    top = Math.max(top, z);
  }
  // Copies x and y alone: z keeps the 0 of a new array, which puts the copy on the floor right
  // below its rim vertex.
  for (const [index, vertex] of rim.entries()) positions.copyWithin(3 * (floor + index), 3 * vertex, 3 * vertex + 2);
  positions.set([widthMm / 2, heightMm / 2], 3 * (floor + rim.length));

  const indices = slabTriangles(columns, rows, rim);
  return {
    positions,
    normals: vertexNormals(positions, indices),
    indices,
    min: [0, 0, 0],
    max: [widthMm, heightMm, top],
    gridWidth: columns,
    gridHeight: rows,
    sourceWidth: picture.width,
    sourceHeight: picture.height,
    bitDepth: picture.bitDepth,
    triangles: indices.length / 3,
  };
}

/** The grid's outer vertices, counter-clockwise from the lower left. */
function rimOf(columns: number, rows: number): readonly number[] {
  const rim: number[] = [];
  let vertex = (rows - 1) * columns;
  for (const step of [1, -columns, -1, columns]) {
    // Stops one short of the corner, which the next side pushes, so that none appears twice: 3
    // columns and 2 rows give 3, 4, 5, 2, 1, 0.
    for (let left = (Math.abs(step) === 1 ? columns : rows) - 1; left > 0; left--, vertex += step) rim.push(vertex);
  }
  return rim;
}

/** After the grid come a vertex on the floor for each of the rim, and the floor's centre. */
function slabTriangles(columns: number, rows: number, rim: readonly number[]): Uint32Array {
  // Six indices per grid cell, and nine per rim vertex for two wall triangles and one of the
  // floor. 3 × 2 vertices need 12 + 54 = 66. The array can't grow, so the loops must add exactly
  // as many.
  const indices = new Uint32Array(6 * (columns - 1) * (rows - 1) + 9 * rim.length);
  let at = 0;
  const add = (...corners: number[]): void => {
    for (const corner of corners) indices[at++] = corner;
  };
  for (let row = 0; row < rows - 1; row++) {
    for (let upper = row * columns; upper < (row + 1) * columns - 1; upper++) {
      const lower = upper + columns;
      // Counter-clockwise seen from above, so that the top faces up.
      add(lower, lower + 1, upper + 1, lower, upper + 1, upper);
    }
  }
  const floor = columns * rows;
  const next = (index: number): number => (index + 1) % rim.length;
  for (const [index, here] of rim.entries()) {
    const there = rim[next(index)] ?? here;
    // The rim's direction makes this order face outwards; reversing either one turns the walls
    // inside out.
    add(there, here, floor + index, there, floor + index, floor + next(index));
  }
  // Runs against the rim, so that the floor faces down.
  for (const index of rim.keys()) add(floor + rim.length, floor + next(index), floor + index);
  return indices;
}

/** Larger triangles count for more. */
function vertexNormals(positions: Float32Array, indices: Uint32Array): Float32Array {
  const normals = new Float32Array(positions.length);
  const along = (from: number, to: number, axis: number): number =>
    (positions[3 * to + (axis % 3)] ?? 0) - (positions[3 * from + (axis % 3)] ?? 0);
  for (let at = 0; at < indices.length; at += 3) {
    const a = indices[at] ?? 0;
    const b = indices[at + 1] ?? 0;
    const c = indices[at + 2] ?? 0;
    for (let axis = 0; axis < 3; axis++) {
      // One component of the cross product, whose length is twice the triangle's area. It is
      // summed without normalising, which is what gives the weights.
      const part = along(a, b, axis + 1) * along(a, c, axis + 2) - along(a, b, axis + 2) * along(a, c, axis + 1);
      for (const corner of [a, b, c]) normals[3 * corner + axis] = (normals[3 * corner + axis] ?? 0) + part;
    }
  }
  for (let at = 0; at < normals.length; at += 3) {
    const [x = 0, y = 0, z = 0] = [normals[at], normals[at + 1], normals[at + 2]];
    const length = Math.sqrt(x * x + y * y + z * z);
    // A vertex whose sum vanishes has no direction to scale, and dividing would give NaN; it
    // points up instead.
    normals.set(length > 1e-12 ? [x / length, y / length, z / length] : [0, 0, 1], at);
  }
  return normals;
}
