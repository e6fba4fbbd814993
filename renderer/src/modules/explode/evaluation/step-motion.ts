import { vecLength, vecNormalize, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import {
  placementMatrix,
  placementProduct,
  transformDirectionBy,
  transformPointBy,
  turnSteps,
  type RigidTransform,
} from "#foundation/geometry/placement.ts";
import type { ExplodeDirection, ExplodeStep } from "#foundation/model/explode/explode-view.ts";
import type { ExplodeUnit } from "#foundation/model/explode/scene/explode-scene.ts";

import { automaticDirection, unitsCentre } from "./automatic-direction.ts";

/** How the parts of a step go, whatever carried them before. */
export interface StepMotion {
  /** The middle of the parts before the step. */
  readonly centre: Vec3;
  /** Of length 1. */
  readonly direction: Vec3;
  readonly distance: number;
  /** In degrees, about an axis through the centre. */
  readonly turn: { readonly axis: Vec3; readonly angle: number } | null;
}

const unitVector = (vector: Vec3): Vec3 => (vecLength(vector) < 1e-9 ? [0, 0, 1] : vecNormalize(vector));

/** `before` is where earlier steps have put the first of the parts. */
export function stepMotion(
  { direction, distance, rotate }: ExplodeStep,
  units: readonly ExplodeUnit[],
  sceneCentre: Vec3,
  before: RigidTransform,
): StepMotion {
  // What follows from the parts has turned along with them.
  const own = (): Vec3 => transformDirectionBy(before, automaticDirection(units, sceneCentre));
  const axisOf = (axis: ExplodeDirection): Vec3 =>
    axis === "auto" ? own() : transformDirectionBy(before, unitVector(axis));
  return {
    centre: transformPointBy(before, unitsCentre(units, sceneCentre)),
    direction: direction === "auto" ? own() : unitVector(direction),
    distance,
    turn: rotate && rotate.angle !== 0 ? { axis: axisOf(rotate.axis), angle: rotate.angle } : null,
  };
}

/** At a share of the way from 0 to 1. */
export function stepPlacement({ centre, direction, distance, turn }: StepMotion, share: number): RigidTransform {
  const shift = placementMatrix({ kind: "translate", vector: vecScale(direction, distance * share) });
  const [turned] = turn ? turnSteps(centre, turn.axis, turn.angle * share) : [];
  return turned ? placementProduct(shift, placementMatrix(turned)) : shift;
}
