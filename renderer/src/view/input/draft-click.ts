import { vecDistance, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findBody, findFace, findSketch } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";
import type { SelectionItem, SelectionItemOf } from "#foundation/model/selection/selection-item.ts";
import { intersectRayPlane, type Ray } from "#foundation/viewing/camera/screen-rays.ts";
import { documentStore } from "#store/document/document-store.ts";
import { isFeatureTool, type FeatureDraft } from "#store/tools/active-tool.ts";
import type { DraftPick } from "#store/tools/draft-pick.ts";
import {
  acceptDraftPick,
  draftEmptyClick,
  draftHandleClick,
  draftPicksFacesUnderSketch,
  draftPicksMeshes,
} from "#store/tools/draft-tools.ts";
import { referencedItems } from "#store/tools/referenced-items.ts";
import type { PickTarget } from "#view/picking/pick-target.ts";
import { pickedItem } from "#view/picking/picked-item.ts";
import { rayFaceHitPoint, rayFaceHits } from "#view/picking/ray-picks.ts";

/** What the pointer hit: as it was drawn, and as it would be selected. */
export interface DraftClick {
  readonly pick: PickTarget | null;
  readonly item: SelectionItem | null;
  readonly isDouble: boolean;
  readonly ray: Ray | null;
  readonly bodies: readonly ResultBody[];
}

/** Between the triangles of a round face and those of its preview, in millimetres. */
const SAME_PLACE = 0.1;

/** For the draft that a click has just made: what it would be, had that click been a double one. */
const doubleClicked = new WeakMap<FeatureDraft, () => FeatureDraft | null>();

/** Hands a click to the running draft of a step; a click beside the model finishes it, unless the draft has a use for it. */
export function clickDraft(draft: FeatureDraft, click: DraftClick): void {
  const state = documentStore.getState();
  const { evaluation, features } = state;
  // The first click of the two has picked a face, where the whole body was meant; by now the preview may have moved it.
  const meant = click.isDouble ? doubleClicked.get(draft)?.() : null;
  doubleClicked.delete(draft);
  if (meant) return state.updateFeatureDraft(() => meant);
  if (!click.pick) {
    const changed = click.ray ? draftEmptyClick(draft, click.ray, evaluation, features) : draft;
    if (changed === draft) state.commit();
    else state.updateFeatureDraft(() => changed);
    return;
  }
  const picked = draftPickOf(click, draftPicksMeshes(draft));
  if (!picked) return;
  // What shows through a previewed hole is picked too, though the click may mean the hole.
  const accept = (pick: DraftPick): FeatureDraft =>
    acceptDraftPick(draft, click.ray ? { ...pick, ray: click.ray } : pick, evaluation, features);
  const taken = accept(picked);
  const beneath =
    taken === draft && !usesSketch(draft, picked)
      ? draftPickOf({ ...click, item: faceBeneathProfile(click, evaluation) }, false)
      : null;
  const changed = beneath ? accept(beneath) : taken;
  state.updateFeatureDraft(() => changed);
  const whole = draftPickOf({ ...click, item: pickedItem(click.pick, true) }, false);
  if (changed === draft || !whole || (whole.kind !== "body" && whole.kind !== "sketchProfile")) return;
  doubleClicked.set(changed, () => {
    const withWhole = acceptDraftPick(draft, whole, evaluation, features);
    return withWhole === draft ? null : withWhole;
  });
}

/** Most handles mean nothing but themselves. */
export function clickDraftHandle(ray: Ray | null): void {
  const state = documentStore.getState();
  const { activeTool, evaluation, features } = state;
  if (!ray || !isFeatureTool(activeTool)) return;
  state.updateFeatureDraft((draft) => draftHandleClick(draft, ray, evaluation, features));
}

/** A second click on its profile changes nothing, and mustn't put the face in the place of that. */
const usesSketch = (draft: FeatureDraft, pick: DraftPick): boolean =>
  pick.kind === "sketchProfile" &&
  !draftPicksFacesUnderSketch(draft) &&
  referencedItems(draft).some((item) => "featureId" in item && item.featureId === pick.featureId);

/** A profile that the draft has no use for covers the face that it was drawn on. */
function faceBeneathProfile(
  { item, ray, bodies }: DraftClick,
  evaluation: EvaluationResult,
): SelectionItemOf<"face"> | null {
  const frame = item?.kind === "sketchProfile" ? findSketch(evaluation, item.featureId)?.frame : undefined;
  const place = ray && frame && intersectRayPlane(ray.origin, ray.direction, frame.origin, frame.normal);
  if (!place) return null;
  const known = bodies.filter(({ id }) => findBody(evaluation, id));
  const [hit] = rayFaceHits(known, ray);
  const isThere = hit && Math.abs(hit.t - vecDistance(place, ray.origin)) < SAME_PLACE;
  return isThere ? { kind: "face", bodyId: hit.bodyId, faceKey: hit.faceKey } : null;
}

function draftPickOf({ pick, item, ray, bodies }: DraftClick, takesMeshes: boolean): DraftPick | null {
  if (pick?.kind === "sketchLine") return pick;
  switch (item?.kind) {
    case "mesh":
      return takesMeshes && ray ? { ...item, ray } : null;
    case "face": {
      const point = ray && pointOnFace(item, ray, bodies);
      return point ? { ...faceBeforePreview(item, ray, point), point } : item;
    }
    case "sketchCurve":
      return { kind: "sketchLine", featureId: item.featureId, entityId: item.entityId };
    case "body":
    case "edge":
    case "sketchProfile":
    case "datum":
    case "worldAxis":
      return item;
    case "feature":
    case undefined:
      return null;
  }
}

/** The pieces of a divided face are told apart by numbers, which a preview may have given out anew. */
function faceBeforePreview(item: SelectionItemOf<"face">, ray: Ray, point: Vec3): SelectionItemOf<"face"> {
  const body = findBody(documentStore.getState().evaluation, item.bodyId);
  const name = stripDuplicateSuffix(item.faceKey);
  const pieces = body?.faces.filter(({ key }) => stripDuplicateSuffix(key) === name) ?? [];
  if (!body || pieces.length < 2) return item;
  const distance = vecDistance(point, ray.origin);
  const hits = rayFaceHits([{ ...body, faces: pieces }], ray);
  const piece = hits.find(({ t }) => Math.abs(t - distance) < SAME_PLACE);
  return piece ? { ...item, faceKey: piece.faceKey } : item;
}

/** Exact on a flat face; on others where the ray meets the triangles that are drawn. */
function pointOnFace(
  { bodyId, faceKey }: SelectionItemOf<"face">,
  ray: Ray,
  bodies: readonly ResultBody[],
): Vec3 | null {
  const body = findBody({ bodies }, bodyId);
  const face = body && findFace(body, faceKey);
  if (!face) return null;
  return face.normal
    ? intersectRayPlane(ray.origin, ray.direction, face.centroid, face.normal)
    : rayFaceHitPoint(body, face.key, ray);
}
