import { vecDot, vecNegate, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { boundsCentre, type Bounds } from "#foundation/model/evaluation/visible-bounds.ts";
import type { ExplodeUnit } from "#foundation/model/explode/scene/explode-scene.ts";

import { unitAxis } from "../evaluation/automatic-direction.ts";

/** Directions whose cosine is above this are as good as the same. */
const ALIKE = 0.9998;
/** By how much what stands on a part tilts the normal of its shape: up to 10°. */
const TILTED = 0.985;

const WORLD_EXITS: readonly Vec3[] = [
  [0, 0, 1],
  [0, 0, -1],
  [1, 0, 0],
  [-1, 0, 0],
  [0, 1, 0],
  [0, -1, 0],
];

/** The ways out to try, the likeliest first: along its joint, along its shape, then along the world's axes. */
export function exitDirections(unit: ExplodeUnit, modelCentre: Vec3): readonly Vec3[] {
  const outward = vecSub(boundsCentre(unit.bounds), modelCentre);
  const bothWays = (axis: Vec3 | null): readonly Vec3[] => {
    if (!axis) return [];
    const along = vecDot(axis, outward);
    const isOutward = along > 1e-9 || (Math.abs(along) <= 1e-9 && axis[2] >= 0);
    return isOutward ? [axis, vecNegate(axis)] : [vecNegate(axis), axis];
  };
  // A boss on a lid tilts its normal, and a tight rim then holds it: the world's axis is what was meant. A part that
  // does lie at such an angle is held there, and leaves along its own.
  const shapeExits = bothWays(unitAxis({ ...unit, jointAxis: null })).flatMap((exit) =>
    WORLD_EXITS.filter((axis) => vecDot(axis, exit) > TILTED).concat([exit]),
  );
  const worldExits = WORLD_EXITS.toSorted((a, b) => vecDot(b, outward) - vecDot(a, outward) || b[2] - a[2]);
  const exits: Vec3[] = [];
  for (const exit of [...bothWays(unit.jointAxis), ...shapeExits, ...worldExits]) {
    if (exits.every((known) => vecDot(known, exit) <= ALIKE)) exits.push(exit);
  }
  return exits;
}

/** How far the box goes until it is beyond the other one by the margin, along any axis. */
export function travelToClear(box: Bounds, direction: Vec3, other: Bounds, margin: number): number {
  const travels = direction.map((share, axis) => {
    if (Math.abs(share) < 1e-9) return Infinity;
    const gap =
      share > 0
        ? (other.max[axis] ?? 0) + margin - (box.min[axis] ?? 0)
        : (box.max[axis] ?? 0) - (other.min[axis] ?? 0) + margin;
    return gap / Math.abs(share);
  });
  return Math.max(0, Math.min(...travels));
}

/** The travels from 0 to `most` at which the moving box meets the other one, grown by the margin; null for none. */
export function travelInterval(
  box: Bounds,
  direction: Vec3,
  other: Bounds,
  most: number,
  margin: number,
): readonly [start: number, end: number] | null {
  let [start, end] = [0, most];
  for (const axis of [0, 1, 2] as const) {
    const enter = other.min[axis] - margin - box.max[axis];
    const leave = other.max[axis] + margin - box.min[axis];
    const share = direction[axis];
    if (Math.abs(share) < 1e-12) {
      if (enter >= 0 || leave <= 0) return null;
      continue;
    }
    start = Math.max(start, Math.min(enter / share, leave / share));
    end = Math.min(end, Math.max(enter / share, leave / share));
  }
  return start <= end ? [start, end] : null;
}
