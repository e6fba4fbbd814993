import { toRadians } from "#foundation/basics/math/angles.ts";
import { directionAt } from "#foundation/basics/math/direction.ts";
import { vecAdd, vecCross, vecDot, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";

import type { GeneratorPlacement } from "../feature-kinds/maker/placement.ts";
import { frameOnPlane } from "../references/face-frame.ts";
import { frameFromNormal } from "../references/plane-frame.ts";
import type { PlaneRef } from "../references/plane-refs.ts";
import type { PointAndNormal } from "../references/resolve-plane.ts";

/** What a generated part is drawn in: unit vectors, always right-handed, with `n` as its axis and its heights. */
export interface MakerFrame {
  readonly origin: Vec3;
  readonly u: Vec3;
  readonly v: Vec3;
  readonly n: Vec3;
}

interface Placement extends Omit<GeneratorPlacement, "plane"> {
  readonly plane?: PlaneRef;
}

/** Where the part stands on its plane, which the kernel and the window each resolve for themselves. */
export function generatorFrame(
  { point, normal }: PointAndNormal,
  { plane: ref, center, rotation, flip }: Placement,
): MakerFrame {
  const plane = ref ? frameOnPlane(ref, normal, point) : frameFromNormal(normal, point);
  const [cos, sin] = directionAt(toRadians(rotation));
  const u = vecAdd(vecScale(plane.u, cos), vecScale(plane.v, sin));
  const n = vecScale(plane.normal, flip ? -1 : 1);
  return { origin: vecSub(center, vecScale(n, vecDot(vecSub(center, point), n))), u, v: vecCross(n, u), n };
}

/** The frame of a thread: it depends on the axis alone. */
export const frameOnAxis = (point: Vec3, axis: Vec3): MakerFrame =>
  generatorFrame({ point, normal: axis }, { center: point, rotation: 0 });

export const framePoint = ({ origin, u, v, n }: MakerFrame, a: number, b: number, height: number): Vec3 =>
  vecAdd(vecAdd(origin, vecScale(u, a)), vecAdd(vecScale(v, b), vecScale(n, height)));
