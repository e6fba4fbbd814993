/*
 * Creates the draft of a primitive, moves it with the user's picks and turns it into a step. The
 * place comes from the selection at first, else from the origin, and later from each pick. Both
 * ways lead through standingAt, which moves the draft and proposes an operation that suits the
 * shape.
 */
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import {
  PRIMITIVE_SIZE_FIELDS,
  type PrimitiveFeature,
  type PrimitiveShape,
} from "#foundation/model/feature-kinds/modeling/primitive.ts";
import {
  AT_ORIGIN,
  movedToPlace,
  placeOfPick,
  placeOfSelection,
  withAutoSide,
  type DraftOnPlane,
  type PlaceOnPlane,
} from "#store/tools/draft-on-plane.ts";
import { operationFields } from "#store/tools/draft-operation.ts";
import type { DraftPick } from "#store/tools/draft-pick.ts";
import type { DraftSource, StepIdentity } from "#store/tools/draft-tool.ts";
import { pointOnBody } from "#store/tools/point-on-body.ts";

import { DEFAULT_PRIMITIVE_RADIUS, defaultPrimitiveSizes, faceQuarterSize, type PrimitiveSizes } from "./sizes.ts";

export interface PrimitiveDraft extends DraftOnPlane {
  readonly kind: "primitive";
  readonly shape: PrimitiveShape;
  readonly sizes: PrimitiveSizes;
}

export function createPrimitiveDraft(shape: PrimitiveShape, source: DraftSource): PrimitiveDraft {
  const place = placeOfSelection(source) ?? AT_ORIGIN;
  const { plane } = place;
  // On a face the size is derived from that face; anywhere else the default radius applies.
  const base = plane.kind === "face" ? faceQuarterSize(source.evaluation, plane.face) : DEFAULT_PRIMITIVE_RADIUS;
  const sizes = defaultPrimitiveSizes(shape, base);
  return standingAt({ kind: "primitive", shape, sizes, ...place, operation: "new" }, place);
}

/** It joins the face, but for a ring: that touches it only along a line, and nothing joined like this is a solid. */
export const standingAt = (draft: PrimitiveDraft, place: PlaceOnPlane): PrimitiveDraft =>
  movedToPlace(draft, place, draft.shape === "torus" ? "new" : "join");

export function acceptPrimitivePick(
  draft: PrimitiveDraft,
  pick: DraftPick,
  evaluation: EvaluationResult,
): PrimitiveDraft {
  const place = placeOfPick(evaluation, pick);
  if (!place) return draft;
  // On a face the clicked point becomes the centre. If it can't be found, or the pick is no face,
  // the centre of the place is used.
  const center = (pick.kind === "face" ? pointOnBody(evaluation, pick)?.point : undefined) ?? place.center;
  return withAutoSide(standingAt(draft, { ...place, center }));
}

/**
 * Copies only the sizes that the shape uses, and writes `flip` only when it is set.
 */
export function primitiveFeature(draft: PrimitiveDraft, { id, name }: StepIdentity): PrimitiveFeature {
  const { kind, shape, plane, center, sizes, flip } = draft;
  return {
    id,
    name,
    suppressed: false,
    kind,
    shape,
    plane,
    center,
    ...Object.fromEntries(PRIMITIVE_SIZE_FIELDS[shape].map((size) => [size, sizes[size]])),
    ...(flip && { flip }),
    ...operationFields(draft),
  };
}
