/*
 * Turns a copy of the matrix until the entries off its diagonal all but vanish, and gathers the
 * same turns in a second matrix. The diagonal then holds the values, and the columns of the second
 * matrix their vectors.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";

type Row = [number, number, number];
type Matrix = [Row, Row, Row];

export interface Eigenpair {
  readonly value: number;
  readonly vector: Vec3;
}

const AXES = [0, 1, 2] as const;
const PAIRS = [
  [0, 1],
  [0, 2],
  [1, 2],
] as const;
const MOST_SWEEPS = 50;

/** Of a symmetric matrix, by Jacobi's rotations; the smallest value first. */
export function symmetricEigen3(rows: readonly [Vec3, Vec3, Vec3]): readonly Eigenpair[] {
  const a: Matrix = [[...rows[0]], [...rows[1]], [...rows[2]]];
  const vectors: Matrix = [
    [1, 0, 0],
    [0, 1, 0],
    [0, 0, 1],
  ];
  const offDiagonal = (): number => Math.abs(a[0][1]) + Math.abs(a[0][2]) + Math.abs(a[1][2]);
  for (let sweep = 0; sweep < MOST_SWEEPS && offDiagonal() >= 1e-15; sweep++) {
    for (const [p, q] of PAIRS) {
      if (Math.abs(a[p][q]) < 1e-18) continue;
      const theta = (a[q][q] - a[p][p]) / (2 * a[p][q]);
      // The smaller root, so no turn exceeds 45 degrees. With 2 at both diagonal places and 1
      // between them, theta is 0, tan is 1, and the diagonal becomes 1 and 3.
      const tan = (theta < 0 ? -1 : 1) / (Math.abs(theta) + Math.sqrt(theta * theta + 1));
      const cos = 1 / Math.sqrt(tan * tan + 1);
      const turned = (x: number, y: number): [number, number] => [cos * (x - tan * y), cos * (tan * x + y)];
      // Columns of both matrices first; turning the rows of `a` next makes it symmetric again.
      for (const row of [...a, ...vectors]) [row[p], row[q]] = turned(row[p], row[q]);
      for (const column of AXES) [a[p][column], a[q][column]] = turned(a[p][column], a[q][column]);
    }
  }
  return AXES.map((axis): Eigenpair => ({
    value: a[axis][axis],
    vector: [vectors[0][axis], vectors[1][axis], vectors[2][axis]],
  })).toSorted((first, second) => first.value - second.value);
}
