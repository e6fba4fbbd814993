import type { Oc } from "../oc.ts";

/** The knots of a spline that is a chain of cubic Bezier pieces, as the library takes them. */
export function cubicKnots(oc: Oc, values: readonly number[]) {
  const count = values.length;
  const knots = new oc.NCollection_Array1_double(1, count);
  const multiplicities = new oc.NCollection_Array1_int(1, count);
  for (const [index, value] of values.entries()) {
    knots.SetValue(index + 1, value);
    multiplicities.SetValue(index + 1, index === 0 || index === count - 1 ? 4 : 3);
  }
  return { knots, multiplicities, count };
}
