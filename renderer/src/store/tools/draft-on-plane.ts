import { roundPoint } from "#foundation/basics/math/round3.ts";
import { footOnPlane, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { withFields } from "#foundation/basics/values/with-fields.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { faceRefAt } from "#foundation/model/evaluation/find-topology.ts";
import { constructionRefOf } from "#foundation/model/references/construction-refs.ts";
import { isPlanarFaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import { frameOnPlane } from "#foundation/model/references/face-frame.ts";
import type { PlaneFrame } from "#foundation/model/references/plane-frame.ts";
import type { PlaneRef } from "#foundation/model/references/plane-refs.ts";
import { planePointNormal } from "#foundation/model/references/resolve-plane.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";

import type { OperationDraft } from "./draft-operation.ts";
import type { DraftPick } from "./draft-pick.ts";
import type { DraftSource } from "./draft-tool.ts";

/** Where a solid stands. */
export interface PlaceOnPlane {
  readonly plane: PlaneRef;
  /** Dropped onto the plane, the middle of the solid's base. */
  readonly center: Vec3;
}

/** The draft of a solid that is put down on a plane: a primitive, a gear, a nut. */
export interface DraftOnPlane extends OperationDraft, PlaceOnPlane {
  /** Grows against the plane's normal. */
  readonly flip?: boolean;
  /** The side is settled, so the operation no longer proposes one. */
  readonly sideLocked?: boolean;
}

export const AT_ORIGIN: PlaceOnPlane = { plane: { kind: "plane", plane: "XY", offset: 0 }, center: [0, 0, 0] };

/** Whether nobody has put it anywhere yet. */
export const awaitsPlace = ({ plane }: PlaceOnPlane): boolean => plane.kind === "plane";

/** The middle of a flat face or of a construction plane; null for all else. */
export function placeOfPick(evaluation: EvaluationResult, pick: DraftPick | SelectionItem): PlaceOnPlane | null {
  if (pick.kind === "face") {
    const face = faceRefAt(evaluation, pick.bodyId, pick.faceKey, "withoutCounter");
    if (!face || !isPlanarFaceRef(face)) return null;
    return { plane: { kind: "face", face }, center: roundPoint(face.signature.centroid, 6) };
  }
  // What was just made is selected as a step.
  const isPlane = pick.kind === "datum" || pick.kind === "feature";
  const plane = isPlane ? constructionRefOf(evaluation, pick.featureId) : null;
  if (!plane || !("frame" in plane)) return null;
  return { plane, center: roundPoint(planePointNormal(plane, evaluation)?.point ?? AT_ORIGIN.center, 6) };
}

/** The first selected thing that a solid can stand on. */
export function placeOfSelection({ selection, evaluation }: DraftSource): PlaceOnPlane | null {
  for (const item of selection) {
    const place = placeOfPick(evaluation, item);
    if (place) return place;
  }
  return null;
}

const isOnFace = ({ plane }: PlaceOnPlane): boolean => plane.kind === "face";

export const bodyBeneath = ({ plane }: PlaceOnPlane): string | undefined =>
  plane.kind === "face" ? plane.face.bodyId : undefined;

/** Until the user chooses an operation, the solid gets `onFace` on a face and is a new body elsewhere. */
export function movedToPlace<Draft extends DraftOnPlane>(
  draft: Draft,
  place: PlaceOnPlane,
  onFace: "join" | "new",
): Draft {
  const bodyId = bodyBeneath(place);
  const proposed = bodyId === undefined ? "new" : onFace;
  const operation = draft.operationLocked ? draft.operation : proposed;
  return withFields<Draft, DraftOnPlane>(draft, {
    plane: place.plane,
    center: roundPoint(place.center, 6),
    operation,
    targetBodyId: operation === "new" ? undefined : (bodyId ?? draft.targetBodyId),
  });
}

/** A cut from a face grows into the body. */
export const withAutoSide = <Draft extends DraftOnPlane>(draft: Draft, cutsInward = isOnFace(draft)): Draft =>
  draft.sideLocked
    ? draft
    : withFields<Draft, DraftOnPlane>(draft, { flip: (cutsInward && draft.operation === "cut") || undefined });

/** The plane's own axes about the middle of the base, as the kernel builds on them; not yet flipped. */
export function baseFrame(evaluation: EvaluationResult, { plane, center }: PlaceOnPlane): PlaneFrame | null {
  const found = planePointNormal(plane, evaluation);
  if (!found) return null;
  const frame = frameOnPlane(plane, found.normal, found.point);
  return { ...frame, origin: footOnPlane(center, found.point, frame.normal) };
}
