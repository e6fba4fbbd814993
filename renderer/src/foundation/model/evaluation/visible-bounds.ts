import { vecMidpoint, type Vec3 } from "#foundation/basics/math/vec3.ts";

export interface Bounds {
  readonly min: Vec3;
  readonly max: Vec3;
}

export const boundsCentre = ({ min, max }: Bounds): Vec3 => vecMidpoint(min, max);

/** The corners of a box, in no order that matters. */
export const boxCorners = ({ min, max }: Bounds): readonly Vec3[] =>
  [min[0], max[0]].flatMap((x) => [min[1], max[1]].flatMap((y) => [min[2], max[2]].map((z): Vec3 => [x, y, z])));

/** The box around the bodies that are shown; null when none is. */
export function visibleBodiesBounds(
  bodies: readonly (Bounds & { readonly id: string })[],
  hiddenBodyIds: readonly string[],
  isolatedBodyIds: readonly string[] | null,
): Bounds | null {
  let bounds: Bounds | null = null;
  for (const { id, min, max } of bodies) {
    if (hiddenBodyIds.includes(id) || isolatedBodyIds?.includes(id) === false) continue;
    bounds = bounds ? { min: each(Math.min, bounds.min, min), max: each(Math.max, bounds.max, max) } : { min, max };
  }
  return bounds;
}

/** The box around the listed bodies; null when none of them exists. */
export const bodiesBounds = (
  { bodies }: { readonly bodies: readonly (Bounds & { readonly id: string })[] },
  bodyIds: readonly string[],
): Bounds | null => visibleBodiesBounds(bodies, [], bodyIds);

const each = (choose: (a: number, b: number) => number, a: Vec3, b: Vec3): Vec3 => [
  choose(a[0], b[0]),
  choose(a[1], b[1]),
  choose(a[2], b[2]),
];
