import { vecDistance } from "#foundation/basics/math/vec3.ts";
import { withFields } from "#foundation/basics/values/with-fields.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { GearFeature } from "#foundation/model/feature-kinds/maker/gear-and-knob.ts";
import type { GeneratorPlacement } from "#foundation/model/feature-kinds/maker/placement.ts";
import { fastenerWidth } from "#foundation/model/maker/fastener-sizes.ts";
import { generatorFrame, type MakerFrame } from "#foundation/model/maker/generator-frame.ts";
import type { PlaneRef } from "#foundation/model/references/plane-refs.ts";
import { planePointNormal } from "#foundation/model/references/resolve-plane.ts";
import { intersectRayPlane, type Ray } from "#foundation/viewing/camera/screen-rays.ts";
import {
  AT_ORIGIN,
  bodyBeneath,
  movedToPlace,
  placeOfPick,
  placeOfSelection,
  withAutoSide,
  type DraftOnPlane,
  type PlaceOnPlane,
} from "#store/tools/draft-on-plane.ts";
import { operationFields } from "#store/tools/draft-operation.ts";
import type { DraftPick } from "#store/tools/draft-pick.ts";
import type { DraftCreation, DraftSource, StepIdentity } from "#store/tools/draft-tool.ts";

import { seatInHole, seatUnderRay } from "./hole-seat.ts";
import type { PartParams } from "./part-kind.ts";
import { PART_KINDS, type PlacedKind } from "./part-kinds.ts";

/** Places are rounded to three decimals. */
const SAME_PLACE = 2e-3;

export interface GeneratorDraft extends DraftOnPlane {
  readonly kind: PlacedKind;
  /** In degrees about the plane's normal. */
  readonly rotation: number;
  readonly params: PartParams;
  /** The gear that this one was added to; it follows its own teeth until it is put elsewhere. */
  readonly meshesWith?: GearFeature;
}

/** Whether a cut has to turn it into the body: what reaches below its plane cuts as it stands. */
export const cutsInward = (kind: PlacedKind, plane: PlaneRef, params: PartParams): boolean =>
  plane.kind === "face" && !PART_KINDS[kind].reachesBelow?.(params);

export const onItsSide = (draft: GeneratorDraft): GeneratorDraft =>
  withAutoSide(draft, cutsInward(draft.kind, draft.plane, draft.params));

const movedTo = (draft: GeneratorDraft, place: PlaceOnPlane): GeneratorDraft =>
  onItsSide(movedToPlace(withFields(draft, { meshesWith: undefined }), place, PART_KINDS[draft.kind].onFace ?? "new"));

export function createMakerDraft(
  kind: PlacedKind,
  source: DraftSource,
  params: PartParams = {},
): DraftCreation<GeneratorDraft> {
  const isPocket = kind === "partPocket";
  const selection = source.selection.filter((item) => !isPocket || item.kind === "face");
  const place = placeOfSelection({ ...source, selection });
  if (!place && isPocket) return { ok: false, reason: "Select the planar face to cut the pocket into." };
  const draft: GeneratorDraft = {
    kind,
    ...AT_ORIGIN,
    rotation: 0,
    operation: "new",
    params: { ...PART_KINDS[kind].defaults, ...params },
  };
  return { ok: true, draft: place ? movedTo(draft, place) : draft };
}

/** Of the bought part, which covers the hole that it belongs to; 0 when it makes its own, null when it sits in none. */
function widthInHole({ kind, params: { part, pocketType, size } }: GeneratorDraft): number | null {
  if (kind === "fastener") return fastenerWidth(part, size);
  if (kind !== "partPocket") return null;
  if (pocketType === "nutTrap") return fastenerWidth("nut", size);
  return pocketType === "screwClearance" ? fastenerWidth("screw", size) : 0;
}

/** On a face the part goes where the click was; the preview may stand in front of that place. */
export function generatorAcceptPick(
  draft: GeneratorDraft,
  pick: DraftPick,
  evaluation: EvaluationResult,
): GeneratorDraft {
  const width = widthInHole(draft);
  const seat = width === null ? null : seatInHole(evaluation, pick, width);
  if (seat) return movedTo(draft, seat);
  const place = placeOfPick(evaluation, pick);
  if (!place) return draft;
  if (pick.kind !== "face") return draft.kind === "partPocket" ? draft : movedTo(draft, place);
  const plane = planePointNormal(place.plane, evaluation);
  const hit = plane && pick.ray && intersectRayPlane(pick.ray.origin, pick.ray.direction, plane.point, plane.normal);
  return movedTo(draft, { ...place, center: hit ?? pick.point ?? place.center });
}

/** The middle of a hole may show nothing but what lies behind the model. */
export function generatorAcceptEmptyClick(
  draft: GeneratorDraft,
  ray: Ray,
  evaluation: EvaluationResult,
): GeneratorDraft {
  const width = widthInHole(draft);
  const seat = width === null ? null : seatUnderRay(evaluation, ray, width);
  // A click into the hole that the part is in already finishes, as one beside the model does.
  return seat && vecDistance(seat.center, draft.center) > SAME_PLACE ? movedTo(draft, seat) : draft;
}

/** The body that the part changes, and how. */
export function bodyFields(draft: GeneratorDraft): { readonly targetBodyId?: string } {
  if (draft.kind === "partPocket") return { targetBodyId: draft.targetBodyId ?? bodyBeneath(draft) ?? "" };
  return PART_KINDS[draft.kind].onFace ? operationFields(draft) : {};
}

export function generatorFeature(draft: GeneratorDraft, identity: StepIdentity): FeatureRecord {
  const { kind, plane, center, rotation, flip, params } = draft;
  return {
    ...identity,
    suppressed: false,
    kind,
    plane,
    center,
    rotation,
    ...(flip && { flip }),
    ...bodyFields(draft),
    ...params,
  };
}

/** Null when its plane is lost. */
export function placedFrame(evaluation: EvaluationResult, placement: GeneratorPlacement): MakerFrame | null {
  const plane = planePointNormal(placement.plane, evaluation);
  return plane ? generatorFrame(plane, placement) : null;
}
