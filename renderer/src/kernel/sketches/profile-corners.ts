import { vecDistance, type Vec3 } from "#foundation/basics/math/vec3.ts";

/** The corners of a polygon in order, and for each the number of the side that begins there. */
export interface ProfileCorners {
  readonly corners: readonly Vec3[];
  readonly sideOf: readonly number[];
}

const meets = (a: Vec3, b: Vec3): boolean => vecDistance(a, b) <= 1e-6;

/** Puts straight sides, given by their ends in any order and direction, into one closed loop; nothing when they form none. */
export function profileCorners(sides: readonly (readonly [start: Vec3, end: Vec3])[]): ProfileCorners | undefined {
  const [first] = sides;
  if (!first || sides.length < 3) return undefined;
  const corners = [first[0]];
  const sideOf = [0];
  let [, current] = first;
  const left = new Set([...sides.keys()].slice(1));
  while (left.size > 0) {
    const next = [...left].find((side) => sides[side]?.some((end) => meets(end, current)));
    const ends = next === undefined ? undefined : sides[next];
    if (next === undefined || !ends) return undefined;
    left.delete(next);
    corners.push(current);
    sideOf.push(next);
    current = meets(ends[0], current) ? ends[1] : ends[0];
  }
  return meets(current, first[0]) ? { corners, sideOf } : undefined;
}
