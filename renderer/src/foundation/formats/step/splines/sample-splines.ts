/*
 * Evaluates splines at chosen parameters, giving points for curves and points with unit normals
 * for surfaces. parametersAlong picks the parameters from the knots, and basesAlong gets for each
 * of them the basis values, their slopes and the first pole they apply to. The samplers add up the
 * poles by these weights, and pointOf divides the sum by its total weight at the end.
 */
import { vecCross, vecLength, vecNormalize, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { basisAt, type SplineBasis } from "#foundation/geometry/curves/spline-basis.ts";

import type { SplineAxis, SplineCurve, SplineSurface } from "./read-splines.ts";

const EVENLY = 6;
const PER_PIECE = 5;

export interface SurfaceSample {
  readonly point: Vec3;
  /** Zero where the surface has none, as at the tip of a cone. */
  readonly normal: Vec3;
}

export function sampleCurve({ axis, poles }: SplineCurve): readonly Vec3[] {
  return basesAlong(axis, false).map(({ first, values }) => {
    // Holds x, y and z times the weight, then the weight itself, so that rational splines need
    // just one division after the loop.
    const sum = [0, 0, 0, 0];
    for (const [index, value] of values.entries()) {
      const pole = poles[first + index];
      if (pole) add(sum, pole.point, value * pole.weight);
    }
    return pointOf(sum);
  });
}

/** In rows along v. */
export function sampleSurface(
  { axes: [u, v], poles }: SplineSurface,
  isFirstLook: boolean,
): readonly (readonly SurfaceSample[])[] {
  const across = basesAlong(v, isFirstLook);
  const rows = basesAlong(u, isFirstLook).map((along) =>
    across.map((basis) => {
      const [sum, alongU, alongV] = [Array<number>(4).fill(0), Array<number>(4).fill(0), Array<number>(4).fill(0)];
      for (const [row, value] of along.values.entries()) {
        for (const [column, other] of basis.values.entries()) {
          const pole = poles[along.first + row]?.[basis.first + column];
          if (!pole) continue;
          add(sum, pole.point, value * other * pole.weight);
          // The slope along one direction takes the slopes of that direction's basis and the plain
          // values of the other's.
          add(alongU, pole.point, (along.slopes[row] ?? 0) * other * pole.weight);
          add(alongV, pole.point, value * (basis.slopes[column] ?? 0) * pole.weight);
        }
      }
      const point = pointOf(sum);
      // Both slopes lack the division by the weight. That changes the length of the normal but not
      // its direction, as weights are positive.
      return { point, normal: vecCross(slopeOf(alongU, point), slopeOf(alongV, point)) };
    }),
  );
  const longest = Math.max(...rows.flatMap((row) => row.map(({ normal }) => vecLength(normal))));
  // Measured against the longest normal, so the size of the model doesn't matter. Where all are
  // zero, the strict comparison keeps them zero instead of normalizing them.
  const unitOf = (normal: Vec3): Vec3 => (vecLength(normal) > 1e-6 * longest ? vecNormalize(normal) : [0, 0, 0]);
  return rows.map((row) => row.map(({ point, normal }) => ({ point, normal: unitOf(normal) })));
}

/** From end to end: a few for a first look, or some in each piece between two knots, which miss nothing. */
function parametersAlong(knots: readonly number[], degree: number, isFirstLook: boolean): readonly number[] {
  // The curve is defined between these knots only, and the set drops repeated ones, which would
  // make pieces without length. Knots 0,0,0,0,1,1,1,2,2,2,2 of degree 3 leave 0, 1 and 2: two
  // pieces of 5 steps and the end, so 11 parameters, against 7 for a first look.
  const ends = [...new Set(knots.slice(degree, knots.length - degree))];
  const pieces = isFirstLook ? [ends[0] ?? 0] : ends.slice(0, -1);
  const steps = isFirstLook ? EVENLY : PER_PIECE;
  const last = ends.at(-1) ?? 0;
  const within = pieces.flatMap((from, piece) => {
    const to = isFirstLook ? last : (ends[piece + 1] ?? last);
    return Array.from({ length: steps }, (_, step) => from + ((to - from) * step) / steps);
  });
  return [...within, last];
}

const basesAlong = ({ knots, degree }: SplineAxis, isFirstLook: boolean): readonly SplineBasis[] =>
  parametersAlong(knots, degree, isFirstLook).map((parameter) => basisAt(knots, degree, parameter));

function add(sum: number[], [x, y, z]: Vec3, weight: number): void {
  sum[0] = (sum[0] ?? 0) + x * weight;
  sum[1] = (sum[1] ?? 0) + y * weight;
  sum[2] = (sum[2] ?? 0) + z * weight;
  sum[3] = (sum[3] ?? 0) + weight;
}

const pointOf = ([x = 0, y = 0, z = 0, weight = 1]: readonly number[]): Vec3 => vecScale([x, y, z], 1 / weight);

/** But for its length. */
const slopeOf = ([x = 0, y = 0, z = 0, weight = 0]: readonly number[], point: Vec3): Vec3 =>
  vecSub([x, y, z], vecScale(point, weight));
