import { vecDistance, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";
import { boxCentre } from "#foundation/geometry/box3.ts";

interface PlacedBody {
  readonly id: string;
  readonly createdBy: string;
  readonly min: Vec3;
  readonly max: Vec3;
}

const TOLERANCE = 0.01;

const isWithin = (inner: PlacedBody, outer: PlacedBody): boolean =>
  ([0, 1, 2] as const).every(
    (axis) => inner.min[axis] >= outer.min[axis] - TOLERANCE && inner.max[axis] <= outer.max[axis] + TOLERANCE,
  );

const isAround = (outer: PlacedBody, inner: PlacedBody): boolean =>
  isWithin(inner, outer) &&
  vecDistance(boxCentre([inner.min, inner.max]), boxCentre([outer.min, outer.max])) <= TOLERANCE;

/**
 * A bearing may come as rings, balls and a cage, of which only a ring is in a hole or on a shaft. That one then holds what
 * lies within it, and the ring around it. Bodies have an empty list while nothing holds them.
 */
export function holdWholeBearings<Body extends PlacedBody>(
  holders: ReadonlyMap<string, readonly Body[]>,
  imported: readonly Body[],
): ReadonlyMap<string, readonly Body[]> {
  const all = new Map(holders);
  for (const belongsTo of [isAround, isWithin]) {
    const held = groupBy(
      imported.filter(({ id }) => all.get(id)?.length),
      ({ createdBy }) => createdBy,
    );
    for (const body of held.size > 0 ? imported : []) {
      if (all.get(body.id)?.length !== 0) continue;
      const ring = held.get(body.createdBy)?.find((other) => belongsTo(body, other));
      if (ring) all.set(body.id, [ring]);
    }
  }
  return all;
}
