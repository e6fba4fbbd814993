import { directionAt } from "#foundation/basics/math/direction.ts";
import { seededRandom } from "#foundation/basics/math/seeded-random.ts";
import { add2, scale2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { mixPoints } from "#foundation/geometry/curves/bezier.ts";
import { spansBetween } from "#foundation/geometry/curves/polyline.ts";

/** Points of an arc, with angles in degrees. */
export const alongArc = (centre: Vec2, radius: number, from: number, sweep: number): Vec2[] =>
  Array.from({ length: 49 }, (_, k) =>
    add2(centre, scale2(directionAt(((from + (sweep * k) / 48) * Math.PI) / 180), radius)),
  );

/** What a pen reports of a way through these pixels: at an uneven pace, swaying, trembling, with rounded corners. */
export function handDrawn(way: readonly Vec2[], seed = 1): Vec2[] {
  const random = seededRandom(seed);
  const exact = way.slice(0, 1);
  for (const { from, to, length } of spansBetween(way)) {
    const steps = Math.ceil(length / (2 + 3 * random()));
    for (let k = 1; k <= steps; k++) exact.push(mixPoints(from, to, k / steps));
  }
  const [phaseX, phaseY] = [random() * 7, random() * 7];
  let pen = exact[0] ?? [0, 0];
  return exact.map((aim, k) => {
    // The hand lags behind its aim, which is what rounds corners.
    pen = mixPoints(pen, aim, 0.55);
    const sway: Vec2 = [1.5 * Math.sin(phaseX + k / 9), 1.5 * Math.sin(phaseY + k / 7)];
    return add2(add2(pen, sway), [1.6 * (random() - 0.5), 1.6 * (random() - 0.5)]);
  });
}
