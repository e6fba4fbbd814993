import { footOnLine, vecAcross, vecLength, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { shiftSteps, type PlacementStep } from "#foundation/geometry/placement.ts";
import { roundStepValue } from "#foundation/geometry/rotation-angles.ts";
import type { HoldsParts } from "#foundation/model/references/round-hold.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";

import { axisOf } from "../maker/round-seats.ts";

/** The axis was read from a mesh, so it lies where it lay if it is as near as this. */
const SAME_PLACE = 2e-3;
/** Of the area. */
const SAME_SHARE = 1e-4;

/** How much further moved parts go with the hole or post that holds them. */
export function wayOfHold(
  context: KernelContext,
  state: EvaluationState,
  { heldBy }: HoldsParts,
): readonly PlacementStep[] {
  const holder = heldBy && !heldBy.isLeft && state.bodies.get(heldBy.face.bodyId);
  const axis = holder && axisOf(context, holder, heldBy.face);
  const side = holder && holder.faces.find(({ id }) => id === axis);
  if (!axis || !side) return [];
  const at = footOnLine(side.centroid, axis.point, axis.axis);
  const isAsLong = Math.abs(side.area - heldBy.area) < SAME_SHARE * heldBy.area;
  const way = vecSub(at, heldBy.at);
  const [x, y, z] = isAsLong ? way : vecAcross(way, axis.axis);
  const exact: Vec3 = [roundStepValue(x), roundStepValue(y), roundStepValue(z)];
  const further: Vec3 = vecLength(exact) < SAME_PLACE ? [0, 0, 0] : exact;
  if (vecLength(way) < SAME_PLACE && isAsLong) return [];
  state.noteMoved({ recordedHold: heldBy, hold: { ...heldBy, at, area: side.area }, further });
  return shiftSteps(further);
}
