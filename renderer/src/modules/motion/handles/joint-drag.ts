import { clamp } from "#foundation/basics/math/clamp.ts";
import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { vecAdd, vecDot, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { Ray } from "#foundation/viewing/camera/screen-rays.ts";
import { axisDragGrab } from "#view/handles/axis-drag.ts";
import { grabAngle } from "#view/input/angle-drag.ts";

import { smallestAxisPerpendicular, type JointHandle } from "./joint-handles.ts";

export type Project = (point: Vec3) => Vec2 | null;

/** What the pointer makes of a handle's value, not snapped; null where it can't tell. */
export type JointGrab = (ray: Ray | null, place: Vec2) => number | null;

/** The cosine of about 15°: an arrow that points at the eye more than this is as good as a dot. */
const END_ON = 0.966;

/** Null when the pointer can't tell a value. */
export function beginJointDrag(handle: JointHandle, ray: Ray, start: Vec2, project: Project): JointGrab | null {
  const { dof, pivot, axis, arm, radius, value } = handle;
  if (handle.kind === "revolute") {
    const ring = { handle: dof, center: pivot, axis, ref: arm, radius, value, ring: true, color: null };
    return grabAngle(ring, ray, start, project);
  }
  if (Math.abs(vecDot(ray.direction, axis)) < END_ON) {
    const along = axisDragGrab(pivot, axis, ray, value);
    return (next) => next && along(next);
  }
  const [from, to] = [project(pivot), project(vecAdd(pivot, vecScale(smallestAxisPerpendicular(axis), radius)))];
  const pixelsPerUnit = from && to ? dist2(from, to) / radius : 0;
  // Right and up are more.
  return pixelsPerUnit > 1e-9 ? (_ray, [x, y]) => value + (x - start[0] - (y - start[1])) / pixelsPerUnit : null;
}

const SNAPPING = { revolute: { tolerance: 2, grid: 15 }, prismatic: { tolerance: 0.25, grid: 1 } } as const;

/** To rest, the limits, the values of saved poses and a grid, unless it is free; always within the limits. */
export function snapJointValue(
  { kind, limits }: Pick<JointHandle, "kind" | "limits">,
  value: number,
  { free, poses }: { readonly free: boolean; readonly poses: readonly number[] },
): number {
  const { tolerance, grid } = SNAPPING[kind];
  const away = (candidate: number): number => Math.abs(candidate - value);
  const candidates = free ? [] : [0, ...(limits ?? []), ...poses, Math.round(value / grid) * grid];
  const [snapped = value] = candidates.filter((each) => away(each) <= tolerance).toSorted((a, b) => away(a) - away(b));
  return limits ? clamp(snapped, ...limits) : snapped;
}
