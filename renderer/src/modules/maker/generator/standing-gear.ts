/*
 * Measures where a gear stands in the evaluated model and answers its step rewritten to that
 * place. The stored frame from placedFrame is compared with one read off the gear's own bottom and
 * tip faces. If the two agree, or the body can't be measured, the gear comes back as the same
 * object.
 */
import { toDegrees } from "#foundation/basics/math/angles.ts";
import { angleOf } from "#foundation/basics/math/direction.ts";
import { footOnLine, vecDistance, vecDot, vecNegate, vecNormalize, vecSub } from "#foundation/basics/math/vec3.ts";
import { withFields } from "#foundation/basics/values/with-fields.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { cylinderOfFace } from "#foundation/model/evaluation/face-cylinder.ts";
import { faceRefAt } from "#foundation/model/evaluation/find-topology.ts";
import type { GearFeature } from "#foundation/model/feature-kinds/maker/gear-and-knob.ts";
import { frameOnPlane } from "#foundation/model/references/face-frame.ts";
import { frameFromNormal } from "#foundation/model/references/plane-frame.ts";
import { stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";

import { placedFrame } from "./draft.ts";

/**
 * Used for lengths and for differences of unit vectors alike; for the latter, 1e-4 is a turn of
 * about 0.006°.
 */
const SAME = 1e-4;

/** As if the gear's step had put it where it stands by now: later steps may have moved or turned it. */
export function standingGear(gear: GearFeature, evaluation: EvaluationResult): GearFeature {
  const stored = placedFrame(evaluation, gear);
  const body = evaluation.bodies.find(({ createdBy }) => createdBy === gear.id);
  // Face keys are the gear's id and a role; without the duplicate suffix, all the tips answer to
  // one role.
  const facesOf = (role: string) =>
    (body?.faces ?? []).filter(({ key }) => stripDuplicateSuffix(key) === `${gear.id}:${role}`);
  const [bottom] = facesOf("bottom");
  const tips = facesOf("tip");
  const axis = body && tips[0] && cylinderOfFace(body, tips[0]);
  const face = body && bottom && faceRefAt(evaluation, body.id, bottom.key);
  if (!stored || !axis || !bottom?.normal || !face) return gear;

  // The bottom's centroid dropped onto the axis of the tip cylinder, which gives the centre on the
  // underside.
  const origin = footOnLine(bottom.centroid, axis.center, axis.axis);
  const n = vecNegate(bottom.normal);
  // The tip direction nearest to the stored u comes first, since one tooth is like another. With
  // 20 teeth, 18° apart, a turn by 20° therefore reads as 2°, and one by 18° as none.
  const [tooth = stored.u] = tips
    .map(({ centroid }) => vecNormalize(vecSub(centroid, footOnLine(centroid, origin, n))))
    .toSorted((a, b) => vecDot(b, stored.u) - vecDot(a, stored.u));
  if ([vecDistance(origin, stored.origin), vecDistance(n, stored.n), vecDistance(tooth, stored.u)].every(isNothing)) {
    return gear;
  }
  // Sliding within the plane still counts as being on it; only a tilt or an offset along n leaves
  // it.
  const isOnPlane = isNothing(vecDistance(n, stored.n)) && isNothing(vecDot(vecSub(origin, stored.origin), n));
  // Elsewhere it stands on its own underside, which looks the other way.
  const flip = isOnPlane ? gear.flip : true;
  const normal = flip ? bottom.normal : n;
  const { u, v } = isOnPlane ? frameOnPlane(gear.plane, normal, origin) : frameFromNormal(normal, origin);
  // The tooth's angle in the new frame: a tooth along u gives 0, one along v gives 90.
  const rotation = toDegrees(angleOf([vecDot(tooth, u), vecDot(tooth, v)]));
  return withFields(gear, {
    ...(!isOnPlane && { plane: { kind: "face", face } }),
    flip,
    center: origin,
    rotation,
    seat: undefined,
  });
}

const isNothing = (distance: number): boolean => Math.abs(distance) < SAME;
