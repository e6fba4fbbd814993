import { invertMatrix4, transformPoint4, type HomogeneousPoint } from "#foundation/basics/math/matrix4.ts";
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { vecAdd, vecDot, vecNormalize, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";

export interface Ray {
  readonly origin: Vec3;
  /** A unit vector. */
  readonly direction: Vec3;
}

/** In pixels from the top left corner; null for a point that lies behind the eye. */
export function projectToScreen(
  viewProjection: ArrayLike<number>,
  point: Vec3,
  width: number,
  height: number,
): Vec2 | null {
  const { x, y, w } = transformPoint4(viewProjection, point);
  return w <= 1e-6 ? null : [((x / w + 1) / 2) * width, ((1 - y / w) / 2) * height];
}

/** The ray through a pixel, which starts on the near clip plane. */
export function screenRay(
  viewProjection: ArrayLike<number>,
  px: number,
  py: number,
  width: number,
  height: number,
): Ray | null {
  const inverse = invertMatrix4(viewProjection);
  if (!inverse) return null;
  const x = (px / width) * 2 - 1;
  const y = 1 - (py / height) * 2;
  const origin = inSpace(transformPoint4(inverse, [x, y, -1]));
  const end = inSpace(transformPoint4(inverse, [x, y, 1]));
  return origin && end && { origin, direction: vecNormalize(vecSub(end, origin)) };
}

const inSpace = ({ x, y, z, w }: HomogeneousPoint): Vec3 | null => (Math.abs(w) < 1e-9 ? null : [x / w, y / w, z / w]);

/** Null when the ray runs along the plane or away from it. */
export function intersectRayPlane(origin: Vec3, direction: Vec3, planePoint: Vec3, planeNormal: Vec3): Vec3 | null {
  const slope = vecDot(direction, planeNormal);
  if (Math.abs(slope) < 1e-9) return null;
  const t = vecDot(vecSub(planePoint, origin), planeNormal) / slope;
  return t < 0 ? null : vecAdd(origin, vecScale(direction, t));
}
