import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import {
  anyPerpendicular,
  footOnPlane,
  vecAcross,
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
import { frameFromNormal, planePoint } from "#foundation/model/references/plane-frame.ts";
import type { PointAndNormal } from "#foundation/model/references/resolve-plane.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";

import type { AlignElement } from "./element.ts";

export interface AlignOptions {
  /** Planes look the same way instead of at each other; an axis takes the sense that is further from its own. */
  readonly flip: boolean;
  readonly center: boolean;
  readonly offset: number;
  readonly shift: Vec2;
  /** In degrees. */
  readonly turn: number;
}

/** The motion that lays one element on another. It turns about the moved point first, so that point's way is known. */
export function alignSteps(from: AlignElement, to: AlignElement, options: AlignOptions): readonly PlacementStep[] {
  if (from.type === "plane" && to.type === "plane") return planeOntoPlane(from, to, options);
  if (from.type === "plane" || to.type === "plane") {
    throw new FeatureError(
      "Align a plane to a plane, an axis to an axis, or a centre to a centre or an axis (and back)",
    );
  }
  const { flip, center, offset, turn } = options;
  const way = vecSub(to.point, from.point);
  if (to.type === "point") return shiftSteps(from.type === "line" && !center ? vecAcross(way, from.dir) : way);

  const { dir } = to;
  const landing = [
    ...shiftSteps(vecAdd(center ? way : vecAcross(way, dir), vecScale(dir, offset))),
    ...turnSteps(to.point, dir, turn),
  ];
  if (from.type === "point") return landing;
  const isNearer = vecDot(from.dir, dir) >= 0;
  const sideways = anyPerpendicular(from.dir);
  return [...turnOnto(from.dir, isNearer === flip ? vecNegate(dir) : dir, from.point, sideways), ...landing];
}

function planeOntoPlane(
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
function turnOnto(from: Vec3, to: Vec3, point: Vec3, halfTurnAxis: Vec3): readonly PlacementStep[] {
  const across = vecCross(from, to);
  const [sin, cos] = [vecLength(across), vecDot(from, to)];
  if (sin < 1e-9) return cos > 0 ? [] : turnSteps(point, halfTurnAxis, 180);
  return [{ kind: "rotate", point, axis: across, angle: Math.atan2(sin, cos) }];
}
