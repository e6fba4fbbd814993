import { vecAdd, vecCross, vecDot, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";

/** Of a flat outline: what is twisted or scaled about it stays in the middle. */
export function areaCentre([first, ...others]: readonly Vec3[], normal: Vec3): Vec3 | null {
  if (!first) return null;
  let [area, moment]: [number, Vec3] = [0, [0, 0, 0]];
  let before: Vec3 = [0, 0, 0];
  for (const point of others) {
    const side = vecSub(point, first);
    const triangle = vecDot(vecCross(before, side), normal);
    area += triangle;
    moment = vecAdd(moment, vecScale(vecAdd(before, side), triangle / 3));
    before = side;
  }
  return area === 0 ? null : vecAdd(first, vecScale(moment, 1 / area));
}
