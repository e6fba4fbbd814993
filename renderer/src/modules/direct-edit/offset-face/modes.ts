import { roundTo } from "#foundation/basics/math/round-to.ts";
import { vecDot, vecSub } from "#foundation/basics/math/vec3.ts";
import { withFields } from "#foundation/basics/values/with-fields.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { cylinderOfFace } from "#foundation/model/evaluation/face-cylinder.ts";
import { faceRefAt, findBody, findFace } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultFace } from "#foundation/model/evaluation/result-body.ts";
import { OFFSET_FACE_MODES } from "#foundation/model/feature-kinds/direct-edit/offset-face.ts";
import type { FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";

import type { OffsetFaceDraft, OffsetMode } from "./draft.ts";

/** Every mode's value is a straight function of the offset along the normal: `now + perOffset × offset`. */
export interface ModeScale {
  readonly now: number;
  readonly perOffset: number;
}

type Measured = Pick<OffsetFaceDraft, "faces" | "mode" | "opposite">;

const PARALLEL = 1 - 1e-6;
const COPLANAR = 1e-6;

/** Null where the mode's size can't be measured on the first face. */
export function modeScale(
  { faces: [first], mode = "offset", opposite }: Measured,
  evaluation: EvaluationResult,
): ModeScale | null {
  if (mode === "offset") return { now: 0, perOffset: 1 };
  if (!first) return null;
  if (mode === "total") {
    const gap = opposite ? planarGap(faceOf(evaluation, first), faceOf(evaluation, opposite)) : null;
    return gap === null ? null : { now: Math.abs(gap), perOffset: Math.sign(gap) };
  }
  const [body, face] = [findBody(evaluation, first.bodyId), faceOf(evaluation, first)];
  const cylinder = body && face && cylinderOfFace(body, face);
  const radii = mode === "diameter" ? 2 : 1;
  return cylinder ? { now: radii * cylinder.radius, perOffset: cylinder.convex ? radii : -radii } : null;
}

export const offsetOfValue = ({ now, perOffset }: ModeScale, value: number): number => (value - now) / perOffset;

/** What the draft's offset reads as when it is measured in another way; null when it can't be. */
export function remeasured(draft: OffsetFaceDraft, other: Measured, evaluation: EvaluationResult): number | null {
  const [from, to] = [modeScale(draft, evaluation), modeScale(other, evaluation)];
  if (!to) return null;
  const value = to.now + to.perOffset * (from ? offsetOfValue(from, draft.distance) : 0);
  if (!other.mode) return roundTo(value, 6);
  const size = roundTo(other.mode === "total" ? Math.abs(value) : value, 6);
  return size > 0 ? size : null;
}

/** The same change of the body, told in another mode; the very draft where that isn't possible. */
export function switchOffsetMode(
  draft: OffsetFaceDraft,
  chosen: OffsetMode,
  evaluation: EvaluationResult,
): OffsetFaceDraft {
  const switched = inMode(draft, chosen, evaluation);
  const distance = remeasured(draft, switched, evaluation);
  return distance === null ? draft : withFields(switched, { distance });
}

export const availableOffsetModes = (draft: OffsetFaceDraft, evaluation: EvaluationResult): readonly OffsetMode[] =>
  OFFSET_FACE_MODES.filter(
    (mode) =>
      mode === "offset" ||
      mode === draft.mode ||
      (draft.faces.length === 1 && modeScale(inMode(draft, mode, evaluation), evaluation) !== null),
  );

const inMode = (draft: OffsetFaceDraft, mode: OffsetMode, evaluation: EvaluationResult): OffsetFaceDraft =>
  withFields(draft, {
    mode: mode === "offset" ? undefined : mode,
    opposite: mode === "total" ? (draft.opposite ?? findOppositeFace(draft.faces[0], evaluation)) : undefined,
  });

function faceOf(evaluation: EvaluationResult, { bodyId, key }: FaceRef): ResultFace | undefined {
  const body = findBody(evaluation, bodyId);
  return body && findFace(body, key);
}

/** Positive when the other face lies behind the first; null unless they are parallel and apart. */
function planarGap(face: ResultFace | undefined, other: ResultFace | undefined): number | null {
  if (!face?.normal || !other?.normal || Math.abs(vecDot(face.normal, other.normal)) < PARALLEL) return null;
  const gap = vecDot(face.normal, vecSub(face.centroid, other.centroid));
  return Math.abs(gap) < COPLANAR ? null : gap;
}

/** The nearest parallel face behind it, or else in front of it. */
function findOppositeFace(ref: FaceRef | undefined, evaluation: EvaluationResult): FaceRef | undefined {
  if (!ref) return undefined;
  const face = faceOf(evaluation, ref);
  let best = { key: "", score: Infinity };
  for (const other of findBody(evaluation, ref.bodyId)?.faces ?? []) {
    const gap = planarGap(face, other) ?? Infinity;
    const score = gap > 0 ? gap : 1e9 - gap;
    if (score < best.score) best = { key: other.key, score };
  }
  return (best.score < Infinity && faceRefAt(evaluation, ref.bodyId, best.key)) || undefined;
}
