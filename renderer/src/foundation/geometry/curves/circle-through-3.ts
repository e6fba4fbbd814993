/*
 * Finds the circle through three points by solving for its centre relative to `p1`, whose distance
 * from that centre is then the radius.
 */
import { add2, cross2, dot2, length2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";

/** Nothing for points in a line. */
export function circleThrough3(p1: Vec2, p2: Vec2, p3: Vec2): { readonly c: Vec2; readonly r: number } | undefined {
  const a = sub2(p2, p1);
  const b = sub2(p3, p1);
  const denominator = 2 * cross2(a, b);
  // The limit is absolute, so a very small triangle yields nothing too.
  if (Math.abs(denominator) < 1e-12) return undefined;
  const [aa, bb] = [dot2(a, a), dot2(b, b)];
  const toCenter: Vec2 = [(b[1] * aa - a[1] * bb) / denominator, (a[0] * bb - b[0] * aa) / denominator];
  return { c: add2(p1, toCenter), r: length2(toCenter) };
}
