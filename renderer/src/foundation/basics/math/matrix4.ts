/*
 * Builds, multiplies and inverts 4 × 4 matrices that act on column vectors, with the translation
 * in elements 12 to 14. The view matrix takes world points to eye space, where the camera looks
 * along −z, and a projection takes them on to clip space, so the two combine as
 * `mat4Multiply(projection, view)`. Elements missing from an input count as 0. Sums run in double
 * precision and are rounded to single only when a matrix is stored.
 */
import { vecCross, vecDot, vecNormalize, vecSub, type Vec3 } from "./vec3.ts";

/** 16 numbers column by column, as graphics hardware takes them; clip space runs from −1 to 1. */
export type Matrix4 = Float32Array;

const element = (matrix: ArrayLike<number>, row: number, column: number): number => matrix[column * 4 + row] ?? 0;

/** Applies `b` first, then `a`. */
export function mat4Multiply(a: ArrayLike<number>, b: ArrayLike<number>): Matrix4 {
  const product = new Float32Array(16);
  for (let column = 0; column < 4; column += 1) {
    for (let row = 0; row < 4; row += 1) {
      let sum = 0;
      for (let k = 0; k < 4; k += 1) sum += element(a, row, k) * element(b, k, column);
      product[column * 4 + row] = sum;
    }
  }
  return product;
}

/**
 * Not yet divided by `w`. After a perspective matrix `w` is the depth in front of the eye, so it
 * is 0 or negative for points beside or behind it.
 */
export interface HomogeneousPoint {
  readonly x: number;
  readonly y: number;
  readonly z: number;
  readonly w: number;
}

export function transformPoint4(matrix: ArrayLike<number>, [x, y, z]: Vec3): HomogeneousPoint {
  const row = (index: number): number =>
    element(matrix, index, 0) * x +
    element(matrix, index, 1) * y +
    element(matrix, index, 2) * z +
    element(matrix, index, 3);
  return { x: row(0), y: row(1), z: row(2), w: row(3) };
}

/** `fovY` is in radians. */
export function perspectiveMatrix(fovY: number, aspect: number, near: number, far: number): Matrix4 {
  const scale = 1 / Math.tan(fovY / 2);
  // With near 1 and far 3 this is −0.5: a point at z = −1 gets z −1 and w 1, one at z = −3 gets z
  // 3 and w 3, so dividing by w gives −1 and 1.
  const depth = 1 / (near - far);
  // prettier-ignore
  return Float32Array.of(
    scale / aspect, 0, 0, 0,
    0, scale, 0, 0,
    0, 0, (far + near) * depth, -1,
    0, 0, 2 * far * near * depth, 0,
  );
}

export function orthographicMatrix(halfWidth: number, halfHeight: number, near: number, far: number): Matrix4 {
  const depth = 1 / (near - far);
  // prettier-ignore
  return Float32Array.of(
    1 / halfWidth, 0, 0, 0,
    0, 1 / halfHeight, 0, 0,
    0, 0, 2 * depth, 0,
    0, 0, (far + near) * depth, 1,
  );
}

export function lookAtMatrix(eye: Vec3, center: Vec3, up: Vec3): Matrix4 {
  const z = vecNormalize(vecSub(eye, center));
  // `up` may lean towards the view direction but not be parallel to it: a zero cross product stays
  // zero and leaves a matrix without an inverse.
  const x = vecNormalize(vecCross(up, z));
  // Already of length 1, since z and x are perpendicular unit vectors.
  const y = vecCross(z, x);
  // prettier-ignore
  return Float32Array.of(
    x[0], y[0], z[0], 0,
    x[1], y[1], z[1], 0,
    x[2], y[2], z[2], 0,
    -vecDot(x, eye), -vecDot(y, eye), -vecDot(z, eye), 1,
  );
}

/** How small a determinant may be, compared with the lengths of the rows or columns. */
const SINGULAR = 1e-12;

/** Null when nothing undoes the matrix. */
export function invertMatrix4(matrix: ArrayLike<number>): Matrix4 | null {
  const m = Array.from({ length: 16 }, (_, at) => matrix[at] ?? 0);
  const [a = 0, b = 0, c = 0, d = 0, e = 0, f = 0, g = 0, h = 0] = m;
  const [i = 0, j = 0, k = 0, l = 0, n = 0, o = 0, p = 0, q = 0] = m.slice(8);
  // The determinants of two columns each, from which all larger ones are made.
  const ab = a * f - b * e;
  const ac = a * g - c * e;
  const ad = a * h - d * e;
  const bc = b * g - c * f;
  const bd = b * h - d * f;
  const cd = c * h - d * g;
  const ij = i * o - j * n;
  const ik = i * p - k * n;
  const il = i * q - l * n;
  const jk = j * p - k * o;
  const jl = j * q - l * o;
  const kl = k * q - l * p;
  // Each determinant from the first two columns meets the one from the other two columns in the
  // remaining two rows.
  const determinant = ab * kl - ac * jl + ad * jk + bc * il - bd * ik + cd * ij;
  const size = Math.min(
    Math.hypot(a, b, c, d) * Math.hypot(e, f, g, h) * Math.hypot(i, j, k, l) * Math.hypot(n, o, p, q),
    Math.hypot(a, e, i, n) * Math.hypot(b, f, j, o) * Math.hypot(c, g, k, p) * Math.hypot(d, h, l, q),
  );
  // Measured against the size, so scale doesn't matter: elements 10 times larger multiply both
  // sides by 10,000. For a zero matrix both sides are 0, which `<=` still catches.
  if (!Number.isFinite(determinant) || Math.abs(determinant) <= SINGULAR * size) return null;
  // prettier-ignore
  const cofactors = [
    f * kl - g * jl + h * jk, c * jl - b * kl - d * jk, o * cd - p * bd + q * bc, k * bd - j * cd - l * bc,
    g * il - e * kl - h * ik, a * kl - c * il + d * ik, p * ad - n * cd - q * ac, i * cd - k * ad + l * ac,
    e * jl - f * il + h * ij, b * il - a * jl - d * ij, n * bd - o * ad + q * ab, j * ad - i * bd - l * ab,
    f * ik - e * jk - g * ij, a * jk - b * ik + c * ij, o * ac - n * bc - p * ab, i * bc - j * ac + k * ab,
  ];
  return Float32Array.from(cofactors, (cofactor) => cofactor / determinant);
}
