import { vecAdd, vecCross, vecDot, vecNormalize, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { isRecord, isVec3 } from "#foundation/basics/values/value-tests.ts";

export type PrincipalPlane = "XY" | "XZ" | "YZ";

/**
 * A plane with its own axes. `normal` is not always `u` × `v`: the XZ frame is left-handed, and the frames of faces
 * that look downwards keep the world's axes.
 */
export interface PlaneFrame {
  readonly origin: Vec3;
  readonly u: Vec3;
  readonly v: Vec3;
  readonly normal: Vec3;
}

export const isPlaneFrame = (value: unknown): value is PlaneFrame =>
  isRecord(value) && isVec3(value.origin) && isVec3(value.u) && isVec3(value.v) && isVec3(value.normal);

/** A normal whose component along an axis comes this close to 1 counts as that axis. */
const AXIS_TOLERANCE = 1e-9;

export function principalPlaneFrame(plane: PrincipalPlane, offset: number): PlaneFrame {
  if (plane === "XY") return { origin: [0, 0, offset], u: [1, 0, 0], v: [0, 1, 0], normal: [0, 0, 1] };
  if (plane === "XZ") return { origin: [0, offset, 0], u: [1, 0, 0], v: [0, 0, 1], normal: [0, 1, 0] };
  return { origin: [offset, 0, 0], u: [0, 1, 0], v: [0, 0, 1], normal: [1, 0, 0] };
}

const isAlongAxis = (component: number): boolean => Math.abs(component) > 1 - AXIS_TOLERANCE;

/** The frame of the plane through a point; it depends on the plane alone, not on which of its points is given. */
export function frameFromNormal(normal: Vec3, point: Vec3): PlaneFrame {
  const unit = vecNormalize(normal);
  // Such planes keep the world's axes for their coordinates, also when the normal points against its axis.
  if (isAlongAxis(unit[0])) return { ...principalPlaneFrame("YZ", point[0]), normal: unit };
  if (isAlongAxis(unit[1])) return { ...principalPlaneFrame("XZ", point[1]), normal: unit };
  if (isAlongAxis(unit[2])) return { ...principalPlaneFrame("XY", point[2]), normal: unit };

  const axis = leastAlignedAxis(unit);
  const u = vecNormalize(vecSub(axis, vecScale(unit, vecDot(axis, unit))));
  return { origin: vecScale(unit, vecDot(unit, point)), u, v: vecCross(unit, u), normal: unit };
}

function leastAlignedAxis(direction: Vec3): Vec3 {
  const [x, y, z] = [Math.abs(direction[0]), Math.abs(direction[1]), Math.abs(direction[2])];
  if (x <= y && x <= z) return [1, 0, 0];
  return y <= z ? [0, 1, 0] : [0, 0, 1];
}

export const planePoint = ({ origin, u, v }: PlaneFrame, x: number, y: number): Vec3 =>
  vecAdd(origin, vecAdd(vecScale(u, x), vecScale(v, y)));

export function planeCoordinates(
  { origin, u, v }: PlaneFrame,
  point: Vec3,
): { readonly u: number; readonly v: number } {
  const offset = vecSub(point, origin);
  return { u: vecDot(offset, u), v: vecDot(offset, v) };
}
