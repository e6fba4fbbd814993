import { vecDistance } from "#foundation/basics/math/vec3.ts";
import { withFields } from "#foundation/basics/values/with-fields.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { GearFeature } from "#foundation/model/feature-kinds/maker/gear-and-knob.ts";
import type { GeneratorPlacement } from "#foundation/model/feature-kinds/maker/placement.ts";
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
import { numbersOf, type PartParams } from "./part-kind.ts";
import { PART_KINDS, type PlacedKind } from "./part-kinds.ts";
import { endAt, seatAroundPost, seatOnEnd } from "./post-seat.ts";

/** Places are rounded to three decimals. */
const SAME_PLACE = 2e-3;

export interface GeneratorDraft extends DraftOnPlane {
  readonly kind: PlacedKind;
  /** In degrees about the plane's normal. */
  readonly rotation: number;
  readonly params: PartParams;
  /** Of the post or screw on whose end it was put. */
  readonly postWidth?: number;
  /** The gear that this one was added to; it follows its own teeth until it is put elsewhere. */
  readonly meshesWith?: GearFeature;
}

/** Whether a cut has to turn it into the body: what reaches below its plane cuts as it stands. */
export const cutsInward = (kind: PlacedKind, plane: PlaneRef, params: PartParams): boolean =>
  plane.kind === "face" && !PART_KINDS[kind].reachesBelow?.(params);

/** What has a bore goes over the end of a post that fits into it, instead of standing in front. */
export function onItsSide(draft: GeneratorDraft): GeneratorDraft {
  const { kind, plane, params, postWidth = Infinity, sideLocked } = draft;
  const bore = PART_KINDS[kind].bore?.(numbersOf(params), params) ?? 0;
  const placed = withAutoSide(draft, cutsInward(kind, plane, params));
  return postWidth <= bore + SAME_PLACE && !sideLocked ? withFields(placed, { flip: true }) : placed;
}

const movedTo = (draft: GeneratorDraft, place: PlaceOnPlane, postWidth?: number): GeneratorDraft =>
  onItsSide(
    movedToPlace(
      withFields(draft, { meshesWith: undefined, postWidth }),
      place,
      PART_KINDS[draft.kind].onFace ?? "new",
    ),
  );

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
  if (!place) return { ok: true, draft };
  const end = endAt(source.evaluation, place);
  return { ok: true, draft: movedTo(draft, { ...place, center: end?.center ?? place.center }, end?.postWidth) };
}

const widthOf = ({ kind, params }: GeneratorDraft): number => PART_KINDS[kind].width?.(numbersOf(params), params) ?? 0;

/** Of a part that covers the hole that it belongs to; 0 for a magnet, which makes its own, and null for all others. */
function widthInHole(draft: GeneratorDraft): number | null {
  if (!["fastener", "partPocket", "grommet"].includes(draft.kind)) return null;
  return draft.params.pocketType === "magnet" ? 0 : widthOf(draft);
}

/** On a wider end there is room for a second screw, or for a second pocket with walls around it. */
const widestEnd = (draft: GeneratorDraft): number =>
  (draft.kind === "fastener" ? 2 : draft.kind === "partPocket" ? 2.5 : 1) * widthOf(draft);

const standsAroundPosts = ({ kind, params }: GeneratorDraft): boolean => kind === "gear" || params.part === "washer";

/** On a face the part goes where the click was; the preview may stand in front of that place. */
export function generatorAcceptPick(
  draft: GeneratorDraft,
  pick: DraftPick,
  evaluation: EvaluationResult,
): GeneratorDraft {
  const width = widthInHole(draft);
  const seat = width === null ? null : seatInHole(evaluation, pick, width);
  if (seat) return movedTo(draft, seat);
  const foot = standsAroundPosts(draft) ? seatAroundPost(evaluation, pick) : null;
  if (foot) return movedTo(draft, foot);
  const end = seatOnEnd(evaluation, pick, widestEnd(draft));
  if (end) return movedTo(draft, end.place, end.postWidth);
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
