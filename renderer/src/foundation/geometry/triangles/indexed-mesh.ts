import { vecAt, vecCross, vecDot, vecNormalize, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";

import { coordinateRange } from "./coordinate-range.ts";

/** Triangles that share their vertices; each runs counter-clockwise seen from outside. */
export interface IndexedMesh {
  readonly positions: Float32Array;
  readonly indices: Uint32Array;
}

/** Numbers of vertices. */
export type Corners = readonly [number, number, number];

export const triangleCount = ({ indices }: IndexedMesh): number => indices.length / 3;

export const cornersOf = ({ indices }: IndexedMesh, triangle: number): Corners => [
  indices[3 * triangle] ?? 0,
  indices[3 * triangle + 1] ?? 0,
  indices[3 * triangle + 2] ?? 0,
];

export const pointOf = ({ positions }: IndexedMesh, vertex: number): Vec3 => vecAt(positions, vertex);

export function triangleOf(mesh: IndexedMesh, triangle: number): readonly [Vec3, Vec3, Vec3] {
  const [a, b, c] = cornersOf(mesh, triangle);
  return [pointOf(mesh, a), pointOf(mesh, b), pointOf(mesh, c)];
}

/** Each vertex of a closed loop with the next one. */
export const sidesOf = (loop: readonly number[]): (readonly [from: number, to: number])[] =>
  loop.map((from, index) => [from, loop[(index + 1) % loop.length] ?? from]);

/** Square to the loop, and as long as the area that it encloses. */
export function areaVector(mesh: IndexedMesh, loop: readonly number[]): Vec3 {
  const origin = pointOf(mesh, loop[0] ?? 0);
  let [x, y, z] = [0, 0, 0];
  for (let at = 2; at < loop.length; at++) {
    const part = vecCross(
      vecSub(pointOf(mesh, loop[at - 1] ?? 0), origin),
      vecSub(pointOf(mesh, loop[at] ?? 0), origin),
    );
    [x, y, z] = [x + part[0], y + part[1], z + part[2]];
  }
  return vecScale([x, y, z], 0.5);
}

export function areaOf(mesh: IndexedMesh, triangle: number): number {
  const vector = areaVector(mesh, cornersOf(mesh, triangle));
  return Math.sqrt(vecDot(vector, vector));
}

/** Zero for a triangle without area. */
export const normalOf = (mesh: IndexedMesh, triangle: number): Vec3 =>
  vecNormalize(areaVector(mesh, cornersOf(mesh, triangle)));

/** Of the box around all vertices; 0 without any. */
export function meshDiagonal({ positions }: IndexedMesh): number {
  if (positions.length === 0) return 0;
  const extentAlong = (axis: number): number => {
    const [least, most] = coordinateRange(positions, axis);
    return most - least;
  };
  const extent: Vec3 = [extentAlong(0), extentAlong(1), extentAlong(2)];
  return Math.sqrt(vecDot(extent, extent));
}

/** The next corner of the same triangle, counted through all triangles. */
export const nextCorner = (corner: number): number => (corner % 3 === 2 ? corner - 2 : corner + 1);
