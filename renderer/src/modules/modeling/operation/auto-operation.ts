import { vecAdd, vecMidpoint, vecNormalize, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { pointInBody } from "#foundation/model/evaluation/point-in-body.ts";
import { profileOutline } from "#foundation/model/evaluation/profile-outline.ts";
import type { ExtrudeProfile } from "#foundation/model/feature-kinds/profile-ref.ts";

import { faceUnderSketchProfile } from "./face-under-profile.ts";

export type OperationProposal =
  | { readonly operation: "cut" | "join"; readonly targetBodyId: string }
  | { readonly operation: "new"; readonly targetBodyId?: never };

/** Takes a point of the outline into a body that the profile only touches. */
const NUDGE_MM = 0.001;

/** An imported drawing has hundreds of thousands of points, and a proposal needs few of them. */
const MOST_POINTS = 1000;

function thinned(points: readonly Vec3[]): readonly Vec3[] {
  const stride = Math.ceil(points.length / MOST_POINTS);
  return points.filter((_, index) => index % stride === 0);
}

const proposals = new WeakMap<EvaluationResult, Map<string, OperationProposal>>();

/**
 * What a solid made of the profiles should do: cut the body that holds them, join the one they touch, or stand alone.
 * Every check of a command asks again, so the answers are kept.
 */
export function autoOperation(evaluation: EvaluationResult, profiles: readonly ExtrudeProfile[]): OperationProposal {
  const known = proposals.get(evaluation) ?? new Map<string, OperationProposal>();
  const key = JSON.stringify(profiles);
  const proposal = known.get(key) ?? propose(evaluation, profiles);
  proposals.set(evaluation, known.set(key, proposal));
  return proposal;
}

function propose(evaluation: EvaluationResult, profiles: readonly ExtrudeProfile[]): OperationProposal {
  if (evaluation.bodies.length === 0) return { operation: "new" };
  for (const [operation, targetOf] of [
    ["cut", bodyAround],
    ["join", bodyTouched],
  ] as const) {
    for (const profile of profiles) {
      const targetBodyId = targetOf(evaluation, profile);
      if (targetBodyId !== undefined) return { operation, targetBodyId };
    }
  }
  return { operation: "new" };
}

/** The body that holds at least half of the profile. */
function bodyAround(evaluation: EvaluationResult, profile: ExtrudeProfile): string | undefined {
  const outline = profileOutline(evaluation, profile);
  if (!outline) return undefined;
  const [center, points] = [outline.center, thinned(outline.points)];
  const samples = [center, ...points, ...points.map((point) => vecMidpoint(point, center))];
  return evaluation.bodies.find(
    (body) => 2 * samples.filter((point) => pointInBody(body, point)).length >= samples.length,
  )?.id;
}

function bodyTouched(evaluation: EvaluationResult, profile: ExtrudeProfile): string | undefined {
  if (profile.kind === "face") return profile.face.bodyId;
  const contact = faceUnderSketchProfile(evaluation, profile);
  const outline = profileOutline(evaluation, profile);
  if (contact || !outline) return contact?.bodyId;
  const around = thinned(outline.points).map((point) =>
    vecAdd(point, vecScale(vecNormalize(vecSub(point, outline.center)), NUDGE_MM)),
  );
  return evaluation.bodies.find((body) => around.some((point) => pointInBody(body, point)))?.id;
}
