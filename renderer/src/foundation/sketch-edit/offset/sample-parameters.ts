import { angleOf } from "#foundation/basics/math/direction.ts";
import { cross2, dist2, dot2 } from "#foundation/basics/math/vec2.ts";
import { curvePoint, curveTangent, type Curve2D } from "#foundation/geometry/curves/curve.ts";

const STEPS = 96;
const TURN_PER_SAMPLE = Math.PI / 24;

/**
 * Where to sample a curve that is offset point by point, from 0 to 1: half of the samples are spread along its length,
 * half of them stand where it turns.
 */
export function offsetSampleParameters(curve: Curve2D): readonly number[] {
  const steps = [{ length: 0, turning: 0 }];
  let total = { length: 0, turning: 0 };
  for (let step = 1; step <= STEPS; step++) {
    const [from, to] = [(step - 1) / STEPS, step / STEPS];
    const [leaving, arriving] = [curveTangent(curve, from), curveTangent(curve, to)];
    total = {
      length: total.length + dist2(curvePoint(curve, from), curvePoint(curve, to)),
      turning: total.turning + angleOf([dot2(leaving, arriving), Math.abs(cross2(leaving, arriving))]),
    };
    steps.push(total);
  }
  // A straight spline turns nowhere.
  const shares = steps.map(({ length, turning }) => length / total.length + turning / (total.turning || 1));
  const count = Math.min(Math.max(Math.ceil(total.turning / TURN_PER_SAMPLE - 1e-9) + 4, 12), 96);
  return Array.from({ length: count + 1 }, (_, k) => placeOf((k / count) * (shares.at(-1) ?? 0), shares));
}

/** Where the rising shares, which stand at equal steps from 0 to 1, reach the wanted one. */
function placeOf(wanted: number, shares: readonly number[]): number {
  const step = Math.max(
    1,
    shares.findIndex((share) => share >= wanted),
  );
  const before = shares[step - 1] ?? 0;
  return (step - 1 + (wanted - before) / ((shares[step] ?? 1) - before)) / (shares.length - 1);
}
