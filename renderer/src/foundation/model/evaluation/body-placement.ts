/*
 * Folds the placements that History steps recorded for one body into a single rigid transform, and
 * turns two such transforms into a motion. Each later placement is multiplied on the left of those
 * before it, so the order of the features matters; a body that no step moved keeps NO_PLACEMENT.
 */
import { vecCross, vecDot } from "#foundation/basics/math/vec3.ts";
import {
  inversePlacement,
  NO_PLACEMENT,
  placementProduct,
  transformPointBy,
  type RigidTransform,
} from "#foundation/geometry/placement.ts";

import type { FeatureRecord } from "../document/project-document.ts";
import { isMovedBody } from "../references/follow-references.ts";

import type { BodyMotion } from "./body-motion.ts";
import type { EvaluationResult } from "./evaluation-result.ts";

/** Where all steps of the History that move a body as a whole have taken it. */
export const bodyPlacement = (
  bodyId: string,
  features: readonly FeatureRecord[],
  { movedReferences = {} }: EvaluationResult,
): RigidTransform =>
  features
    .flatMap(({ id }) => movedReferences[id] ?? [])
    .filter(isMovedBody)
    .filter(({ movedBodyId }) => movedBodyId === bodyId)
    .reduce((before, { placement }) => placementProduct(placement, before), NO_PLACEMENT);

/** The motion from one placement to another one. */
export function motionBetween(from: RigidTransform, to: RigidTransform): BodyMotion {
  // Undoes the first placement, then applies the second: from a shift of 5 to a shift of 8, points
  // move by 3.
  const placement = placementProduct(to, inversePlacement(from));
  const [xx, xy, xz, yx, yy, yz, zx, zy, zz] = placement.m;
  return {
    carry: (point) => transformPointBy(placement, point),
    isMirrored: vecDot(vecCross([xx, xy, xz], [yx, yy, yz]), [zx, zy, zz]) < 0,
  };
}
