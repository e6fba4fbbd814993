/*
 * Gathers what a click at a place could mean and hands it to overlapCandidates, which turns it
 * into rows. Besides the targets found near the pointer, it passes the faces that the ray through
 * that place meets, the edges close by on the screen and the distance along the ray to a sketch
 * profile. Names come from the stores, through functions that go along with the rest.
 */
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { vecDot, vecSub } from "#foundation/basics/math/vec3.ts";
import { bodyDisplayName } from "#foundation/model/items/items-meta.ts";
import { referenceMeshIdOf } from "#foundation/model/reference-mesh/display-body.ts";
import type { SelectionItemOf } from "#foundation/model/selection/selection-item.ts";
import { documentStore } from "#store/document/document-store.ts";
import { viewedCut } from "#store/document/view-state.ts";
import { itemsStore } from "#store/items-store.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import { overlapCandidates, type CandidateNames, type CandidateRow } from "#view/picking/candidates.ts";
import type { PickTarget } from "#view/picking/pick-target.ts";
import { nearestEdgesOnScreen } from "#view/picking/ray-picks.ts";
import { shownFaceHits } from "#view/picking/surface-point.ts";

import type { PointerType } from "./pointer-event.ts";
import type { ViewPort } from "./view-port.ts";

/** How far from the pointer a thing may be and still be meant, in pixels. */
export const HIT_TOLERANCE_PX: Readonly<Record<PointerType, number>> = { mouse: 4, pen: 6, touch: 12 };

type Candidate = SelectionItemOf<"face" | "edge" | "sketchProfile">;
const isCandidate = (target: PickTarget): target is Candidate =>
  target.kind === "face" || target.kind === "edge" || target.kind === "sketchProfile";

/** What a click at this place could mean. */
export function clickCandidates(
  view: ViewPort,
  place: Vec2,
  radiusPx: number,
  selectThrough: boolean,
): readonly CandidateRow[] {
  // Other kinds of target, such as tool handles, drop out here.
  const visible = view.targetsNear(place, radiusPx).filter(isCandidate);
  const bodies = view.visibleBodies();
  const ray = view.rayAt(place);
  const profile = visible.find(({ kind }) => kind === "sketchProfile");
  // Only the first profile near the pointer gets a distance; without one, or when the scene lacks
  // its sketch, the frame stays undefined.
  const frame = view
    .scene()
    .sketches.find(({ featureId }) => profile?.kind === "sketchProfile" && profile.featureId === featureId)?.frame;
  // Near 0 the ray runs along the sketch plane and dividing by the slope would give no usable
  // distance, so profileT is null then. For a plane at z = 2 with normal [0, 0, 1] and a ray
  // straight down from z = 50, the slope is -1 and profileT is (2 - 50) / -1 = 48.
  const slope = ray && frame ? vecDot(frame.normal, ray.direction) : 0;
  return overlapCandidates(
    {
      visible,
      rayFaces: ray ? shownFaceHits(bodies, ray, viewedCut(documentStore.getState().viewState)) : [],
      nearEdges: selectThrough
        ? nearestEdgesOnScreen(bodies, (point) => view.project(point), view.toView(place), radiusPx)
        : [],
      selectThrough,
      profileT:
        ray && frame && Math.abs(slope) > 1e-12 ? vecDot(frame.normal, vecSub(frame.origin, ray.origin)) / slope : null,
    },
    candidateNames(bodies),
  );
}

function candidateNames(bodies: CandidateNames["bodies"]): CandidateNames {
  // Features and meshes are read once, when the names are set up; itemsStore is read anew whenever
  // bodyName names a body.
  const { features, referenceMeshes } = documentStore.getState();
  return {
    bodies,
    units: preferencesStore.getState().units,
    bodyName(bodyId) {
      const meshId = referenceMeshIdOf(bodyId);
      if (meshId !== null) return referenceMeshes.find(({ id }) => id === meshId)?.name ?? "Mesh";
      // An id that matches neither a mesh nor a visible body serves as its own name.
      const body = bodies.find(({ id }) => id === bodyId);
      return body ? bodyDisplayName(body, itemsStore.getState()) : bodyId;
    },
    sketchName: (featureId) => features.find(({ id }) => id === featureId)?.name ?? "Sketch",
  };
}
