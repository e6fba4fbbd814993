import { dist2 } from "#foundation/basics/math/vec2.ts";
import { sampleCurve } from "#foundation/geometry/curves/curve-measures.ts";
import { curvePoint } from "#foundation/geometry/curves/curve.ts";

import type { SketchCorner } from "./analyse-corner.ts";

/** Messages show hundredths of a millimetre. */
const PRECISION = 1e-4;

/** The largest size that fits a corner, to be shown; 0 when none does. */
export function maxCornerSize({ sides }: SketchCorner, fits: (size: number) => boolean): number {
  const reach = Math.min(
    ...sides.map(({ curve }) => {
      const corner = curvePoint(curve, 0);
      return Math.max(...sampleCurve(curve).map((point) => dist2(corner, point)));
    }),
  );
  let fitting = reach / 8;
  while (!fits(fitting)) {
    fitting /= 4;
    if (fitting <= reach * 1e-9) return 0;
  }
  let tooLarge = 2 * fitting;
  // Sides that meet at a shallow angle take arcs far larger than themselves.
  while (fits(tooLarge)) [fitting, tooLarge] = [tooLarge, 2 * tooLarge];
  for (let halving = 0; halving < 40 && tooLarge - fitting > PRECISION; halving++) {
    const middle = (fitting + tooLarge) / 2;
    if (fits(middle)) fitting = middle;
    else tooLarge = middle;
  }
  return fitting;
}
