import { mmToUnit, type DisplayUnit } from "#foundation/basics/text/display-units.ts";
import type { BodyMesh } from "#foundation/model/evaluation/result-body.ts";

/** The mesh with its numbers in that unit. */
export const scaleMeshToUnit = (mesh: BodyMesh, unit: DisplayUnit): BodyMesh =>
  unit === "mm" ? mesh : { ...mesh, positions: mesh.positions.map((value) => mmToUnit(value, unit)) };

/** The mesh where a matrix puts it: column-major, 16 numbers. */
export const placeMesh = (mesh: BodyMesh, matrix: readonly number[]): BodyMesh => ({
  ...mesh,
  positions: transformed(mesh.positions, matrix),
  normals: transformed(mesh.normals, matrix.with(12, 0).with(13, 0).with(14, 0)),
});

function transformed(vectors: Float32Array, matrix: readonly number[]): Float32Array {
  const [xx = 1, yx = 0, zx = 0, , xy = 0, yy = 1, zy = 0, , xz = 0, yz = 0, zz = 1, , dx = 0, dy = 0, dz = 0] = matrix;
  const moved = new Float32Array(vectors.length);
  for (let at = 0; at < vectors.length; at += 3) {
    const x = vectors[at] ?? 0;
    const y = vectors[at + 1] ?? 0;
    const z = vectors[at + 2] ?? 0;
    moved[at] = xx * x + xy * y + xz * z + dx;
    moved[at + 1] = yx * x + yy * y + yz * z + dy;
    moved[at + 2] = zx * x + zy * y + zz * z + dz;
  }
  return moved;
}

/** How far points of three numbers each reach along an axis; no points stand at 0. */
export function coordinateRange(points: Float32Array | Float64Array, axis: number): readonly [number, number] {
  let low = points[axis] ?? 0;
  let high = low;
  for (let at = axis; at < points.length; at += 3) {
    low = Math.min(low, points[at] ?? 0);
    high = Math.max(high, points[at] ?? 0);
  }
  return [low, high];
}
