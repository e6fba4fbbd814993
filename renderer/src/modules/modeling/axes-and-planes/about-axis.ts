import { clamp } from "#foundation/basics/math/clamp.ts";
import {
  footOnLine,
  vecAdd,
  vecLength,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import type { AxisLine } from "#foundation/model/references/axis-refs.ts";
import { frameFromNormal } from "#foundation/model/references/plane-frame.ts";
import type { DraftGuides } from "#store/tools/draft-tool.ts";

export const NO_GUIDES: DraftGuides = { lines: [], planes: [] };

const LEAST_TURN_DEG = 0.1;
const LEAST_ARC_RADIUS_MM = 10;

/** A turn that makes something: no more than a full one, and not none. */
export function clampRevolveAngle(degrees: number): number {
  if (!Number.isFinite(degrees)) return 360;
  return (degrees < 0 ? -1 : 1) * clamp(Math.abs(degrees), LEAST_TURN_DEG, 360);
}

export const clampTurn = (degrees: number): number => (Number.isFinite(degrees) ? clamp(degrees, -360, 360) : 0);

/** The first axis of the plane across the direction. */
export const perpendicularOf = (direction: Vec3): Vec3 => frameFromNormal(direction, [0, 0, 0]).u;

export const pointAlong = (start: Vec3, direction: Vec3, distance: number): Vec3 =>
  vecAdd(start, vecScale(direction, distance));

export interface Arc {
  readonly center: Vec3;
  readonly axis: Vec3;
  readonly ref: Vec3;
  readonly radius: number;
}

/** The circle that a point runs along about the axis; its radius is 0 for a point on the axis. */
export function arcThrough(point: Vec3, { point: origin, dir }: AxisLine): Arc {
  const center = footOnLine(point, origin, dir);
  const outwards = vecSub(point, center);
  const radius = vecLength(outwards);
  return radius > 1e-6
    ? { center, axis: dir, ref: vecNormalize(outwards), radius }
    : { center, axis: dir, ref: perpendicularOf(dir), radius: 0 };
}

/** Large enough to be grabbed, also for what stands on the axis. */
export function grabbableArc(point: Vec3, line: AxisLine): Arc {
  const arc = arcThrough(point, line);
  return { ...arc, radius: Math.max(arc.radius, LEAST_ARC_RADIUS_MM) };
}

/** The piece of the axis beside a point. */
export function axisGuide(line: AxisLine | null, near?: Vec3 | null, halfLength = 40): DraftGuides {
  if (!line) return NO_GUIDES;
  const middle = near ? footOnLine(near, line.point, line.dir) : line.point;
  return { lines: [[pointAlong(middle, line.dir, -halfLength), pointAlong(middle, line.dir, halfLength)]], planes: [] };
}
