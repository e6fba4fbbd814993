import { symmetricEigen3 } from "#foundation/geometry/triangles/symmetric-eigen.ts";

import type { Inertia } from "./robot-model.ts";

/** In ascending order. */
export type Moments = readonly [least: number, middle: number, most: number];

export const largestValue = ({ ixx, ixy, ixz, iyy, iyz, izz }: Inertia): number =>
  Math.max(...[ixx, ixy, ixz, iyy, iyz, izz].map(Math.abs));

/** Small parts have moments of 1e-12 and less, so all are made comparable with 1 on the way. */
export function principalMoments(inertia: Inertia): Moments {
  const size = largestValue(inertia) || 1;
  const of = (value: keyof Inertia): number => inertia[value] / size;
  const [least, middle, most] = symmetricEigen3([
    [of("ixx"), of("ixy"), of("ixz")],
    [of("ixy"), of("iyy"), of("iyz")],
    [of("ixz"), of("iyz"), of("izz")],
  ]).map(({ value }) => value * size);
  return [least ?? 0, middle ?? 0, most ?? 0];
}

/** No body has a moment that exceeds the sum of the other two. */
export const breaksTriangleInequality = ([least, middle, most]: Moments, inertia: Inertia): boolean =>
  least + middle + 1e-6 * largestValue(inertia) + 1e-12 < most;
