import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import {
  footOnPlane,
  vecAdd,
  vecCross,
  vecDot,
  vecLength,
  vecNegate,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { shiftSteps, turnSteps, type PlacementStep } from "#foundation/geometry/placement.ts";

import { frameFromNormal, planePoint } from "./plane-frame.ts";
import type { PointAndNormal } from "./resolve-plane.ts";

export interface AlignOptions {
  /** Planes look the same way instead of at each other; an axis takes the sense that is further from its own. */
  readonly flip: boolean;
  readonly center: boolean;
  readonly offset: number;
  readonly shift: Vec2;
  /** In degrees. */
  readonly turn: number;
}

export function planeOntoPlane(
  from: PointAndNormal,
  { point, normal }: PointAndNormal,
  { flip, center, offset, shift, turn }: AlignOptions,
): readonly PlacementStep[] {
  const onTarget = center ? point : footOnPlane(from.point, point, normal);
  const origin = vecAdd(onTarget, vecScale(normal, offset));
  const landing = planePoint({ ...frameFromNormal(normal, point), origin }, ...shift);
  const { u } = frameFromNormal(from.normal, from.point);
  return [
    ...turnOnto(from.normal, flip ? normal : vecNegate(normal), from.point, u),
    ...shiftSteps(vecSub(landing, from.point)),
    ...turnSteps(landing, normal, turn),
  ];
}

/** The shortest turn between two unit directions; for opposite ones there is none, so it takes the given axis. */
export function turnOnto(from: Vec3, to: Vec3, point: Vec3, halfTurnAxis: Vec3): readonly PlacementStep[] {
  const across = vecCross(from, to);
  const [sin, cos] = [vecLength(across), vecDot(from, to)];
  if (sin < 1e-9) return cos > 0 ? [] : turnSteps(point, halfTurnAxis, 180);
  return [{ kind: "rotate", point, axis: across, angle: Math.atan2(sin, cos) }];
}
