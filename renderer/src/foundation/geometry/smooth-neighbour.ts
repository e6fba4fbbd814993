import { vecAcross, vecCross, vecDot, vecLength, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";

interface Cylinder {
  readonly type: "cylinder";
  /** Any one of its axis. */
  readonly point: Vec3;
  readonly axis: Vec3;
  readonly radius: number;
}

type Surface = Cylinder | { readonly type: "plane"; readonly normal: Vec3; readonly offset: number };

const SAME = 2e-3;
const PARALLEL = 1e-6;

/** Whether the round face goes over smoothly into the other one, as a rounded corner does, but no post in a wall. */
export function isSmoothBeside({ point, axis, radius }: Cylinder, other: Surface): boolean {
  if (other.type === "plane") {
    const distance = Math.abs(vecDot(point, other.normal) - other.offset);
    return Math.abs(vecDot(axis, other.normal)) < PARALLEL && Math.abs(distance - radius) < SAME;
  }
  if (vecLength(vecCross(axis, other.axis)) > PARALLEL) return false;
  const distance = vecLength(vecAcross(vecSub(other.point, point), axis));
  const apart = [radius + other.radius, Math.abs(radius - other.radius)];
  return distance > SAME && apart.some((each) => Math.abs(distance - each) < SAME);
}
