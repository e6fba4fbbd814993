/*
 * Builds the handles for moving a face from the draft and the current evaluation. A face of a
 * round feature gets three arrows that start on its axis. Any other face gets an arrow along its
 * normal, two in its plane and two levers that turn it about those same two directions. There are
 * no handles while the face can't be found.
 */
import { clamp } from "#foundation/basics/math/clamp.ts";
import { round3 } from "#foundation/basics/math/round3.ts";
import { vecAdd, vecDot, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { withFields } from "#foundation/basics/values/with-fields.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { faceAnchor } from "#foundation/model/evaluation/face-anchor.ts";
import { findBody, findFace } from "#foundation/model/evaluation/find-topology.ts";
import { FACE_TURN_LIMIT, type MoveFaceFeature } from "#foundation/model/feature-kinds/direct-edit/move-face.ts";
import { frameFromNormal } from "#foundation/model/references/plane-frame.ts";
import type { PointAndNormal } from "#foundation/model/references/resolve-plane.ts";
import type { DraftHandle } from "#store/tools/draft-tool.ts";
import { HANDLE_REACH } from "#store/tools/handle-sizes.ts";

import { moveHandles, type MoveDirection } from "../move-handles.ts";

import { filletNeighbourKeys, roundFeatureAxis } from "./round-axis.ts";

export type MoveFaceDraft = Pick<MoveFaceFeature, "kind" | "face" | "vector" | "rotation">;

type Handle = DraftHandle<MoveFaceDraft>;

export function moveFaceHandles(draft: MoveFaceDraft, evaluation: EvaluationResult): readonly Handle[] {
  const { bodyId, key } = draft.face;
  const body = findBody(evaluation, bodyId);
  const face = body && findFace(body, key);
  if (!face) return [];
  const movingFaces = { bodyId, faceKeys: [face.key, ...filletNeighbourKeys(body, face)] };

  const round = roundFeatureAxis(body, face);
  // Tried before the face's own anchor, because half a hole has its middle off the axis, where the
  // arrows must not start.
  if (round) {
    const along = { label: "Along the axis", prefix: "A", dir: round.dir };
    return moveHandles(draft, round.point, [...slidesAcross(round.dir), along], { movingFaces });
  }
  const anchor = faceAnchor(evaluation, draft.face);
  if (!anchor) return [];
  const slides = slidesAcross(anchor.normal);
  const directions = [{ label: "Normal offset", prefix: "N", dir: anchor.normal }, ...slides];
  return [
    ...moveHandles(draft, anchor.point, directions, { movingFaces, ...(face.normal && { facing: face.normal }) }),
    ...slides.map(({ dir }, index) => tiltHandle(draft, anchor, dir, index)),
  ];
}

function slidesAcross(normal: Vec3): readonly MoveDirection[] {
  const { u, v } = frameFromNormal(normal, [0, 0, 0]);
  return [
    { label: "Slide 1", prefix: "↔", dir: u },
    { label: "Slide 2", prefix: "↕", dir: v },
  ];
}

function tiltHandle({ vector, rotation }: MoveFaceDraft, anchor: PointAndNormal, axis: Vec3, index: number): Handle {
  // The draft stores one turn for both levers, so a lever shows the angle only if the stored axis
  // is parallel to its own, and 0 otherwise.
  const isOwnTurn = rotation && Math.abs(vecDot(rotation.axis, axis)) > 1 - 1e-9;
  return {
    kind: "angle",
    id: `tilt${index}`,
    label: `Turn about axis ${index + 1}`,
    prefix: "∠",
    unit: "deg",
    value: isOwnTurn ? rotation.angle : 0,
    center: vecAdd(anchor.point, vector),
    axis,
    ref: anchor.normal,
    radius: HANDLE_REACH * (2 + 0.75 * index),
    drag: "lever",
    snapDeg: 1,
    // Replaces a turn about the other axis. Typing 95 gives the limit of 80, and 0 removes the
    // rotation, so the draft counts as not turned. The point is stored without `vector`, since the
    // line of the turn moves with the face; only the `center` on display has it added.
    apply(draft, value) {
      const angle = clamp(round3(value), -FACE_TURN_LIMIT, FACE_TURN_LIMIT);
      return withFields(draft, { rotation: angle === 0 ? undefined : { point: anchor.point, axis, angle } });
    },
  };
}
