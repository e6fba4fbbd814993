/*
 * Fits a circle in closed form, by solving two linear equations for the centre relative to the
 * mean of the points.
 */
import { add2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";

/** The algebraic least-squares fit; null for fewer than three points, or points in a line. */
export function fitCircle2D(points: readonly Vec2[]): { readonly centre: Vec2; readonly radius: number } | null {
  if (points.length < 3) return null;
  const mean = scale2(
    points.reduce((a, b) => add2(a, b)),
    1 / points.length,
  );
  // Around the mean the plain sums of u and v vanish, which leaves two unknowns.
  const centred = points.map((point) => sub2(point, mean));
  const sum = (term: (u: number, v: number) => number): number =>
    centred.reduce((total, [u, v]) => total + term(u, v), 0);
  const [uu, uv, vv] = [sum((u) => u * u), sum((u, v) => u * v), sum((_, v) => v * v)];
  const determinant = uu * vv - uv * uv;
  if (Math.abs(determinant) < 1e-18) return null;
  const [alongU, alongV] = [sum((u, v) => u * (u * u + v * v)) / 2, sum((u, v) => v * (u * u + v * v)) / 2];
  const [x, y] = [(alongU * vv - alongV * uv) / determinant, (uu * alongV - uv * alongU) / determinant];
  // For the corners of a square of side 2, x and y are 0 and uu + vv is 8, so the radius is √(8 /
  // 4) = √2.
  return { centre: add2(mean, [x, y]), radius: Math.sqrt(x * x + y * y + (uu + vv) / points.length) };
}
