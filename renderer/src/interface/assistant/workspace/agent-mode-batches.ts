/*
 * Turns the assistant's state into coloured draw batches over the bodies in view. While a turn
 * runs, the faces made by its latest progress glow and fade; once it is over, the reviewed faces
 * are marked instead. Pick candidates are drawn in both cases. Faces go into `surface` and
 * candidate edges into `last`. The time comes in as `now`, so the fade depends on how often the
 * caller asks.
 */
import { isFaceMadeBy } from "#foundation/model/evaluation/face-origin.ts";
import { findEdge } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultBody, ResultFace } from "#foundation/model/evaluation/result-body.ts";
import type { OverlayBatches, OverlayScene } from "#view/extensions/viewport-overlays.ts";
import type { DrawBatch, Rgb, Rgba } from "#view/render/frame.ts";

import type { AssistantState, PickCandidate, TurnProgress } from "../runtime/assistant-state.ts";

const REVIEW_COLOR: Rgba = [0.13, 0.77, 0.37, 0.38];
const PROGRESS_COLOR: Rgb = [0.082, 0.592, 0.949];
const PROGRESS_ALPHA = 0.6;
const CANDIDATE_COLOR: Rgb = [0.96, 0.62, 0.04];
export const PROGRESS_FADE_MS = 1600;

type ShownState = Pick<AssistantState, "review" | "busy" | "progress" | "pick">;

/** Shows in the 3D view what an agent is doing, what it has changed, and what it asks about. */
export function agentModeBatches(
  scene: Omit<OverlayScene, "transforms">,
  { review, busy, progress, pick }: ShownState,
  now: number,
): OverlayBatches {
  const { hiddenBodyIds, isolatedBodyIds } = scene;
  // With `isolatedBodyIds` null, all bodies that aren't hidden are shown; an empty list shows
  // none. A body that is both hidden and isolated stays hidden.
  const shown = scene.bodies.filter(({ id }) => !hiddenBodyIds.includes(id) && (isolatedBodyIds?.includes(id) ?? true));
  const surface: DrawBatch[] = [];
  const last: DrawBatch[] = [];
  const byId = new Map(shown.map((body) => [body.id, body]));
  // The left side is false while busy and undefined without a review. `||` turns both into an
  // empty list, whereas `??` would let false through to the loop.
  for (const { bodyId, faceKeys } of (!busy && review?.faces) || []) {
    const body = byId.get(bodyId);
    const keys = new Set(faceKeys);
    if (body)
      surface.push(
        ...faceBatches(
          body,
          body.faces.filter((face) => isOneOf(face, keys)),
          REVIEW_COLOR,
        ),
      );
  }
  if (busy && progress) surface.push(...progressBatches(shown, progress, now));
  for (const { selection } of pick?.candidates ?? []) {
    // Selections without a body, and those on a body that isn't shown, are skipped.
    const body = "bodyId" in selection ? byId.get(selection.bodyId) : undefined;
    if (!body) continue;
    // Both calls are made for each candidate found; the one that doesn't fit the selection's kind
    // gives an empty list.
    surface.push(...candidateFaces(body, selection));
    last.push(...candidateEdge(body, selection));
  }
  return { surface, last };
}

/** Also when the face has grown together with another since, and bears that one's name. */
const isOneOf = ({ key, aliases }: ResultFace, keys: ReadonlySet<string>): boolean =>
  keys.has(key) || aliases.some((alias) => keys.has(alias));

/** Lights up what the last change made, and lets it fade. */
function progressBatches(
  bodies: readonly ResultBody[],
  { featureIds, at }: TurnProgress,
  now: number,
): readonly DrawBatch[] {
  const elapsed = now - at;
  // A negative time can come from a clock that was set back. The end is excluded, so no batch with
  // an alpha of zero is made.
  if (elapsed < 0 || elapsed >= PROGRESS_FADE_MS) return [];
  // After 400 ms the alpha is 0.6 × (1 − 0.25) = 0.45.
  const color: Rgba = [...PROGRESS_COLOR, PROGRESS_ALPHA * (1 - elapsed / PROGRESS_FADE_MS)];
  const makers = new Set(featureIds);
  return bodies.flatMap((body) => {
    // A body created by one of the steps lights up whole; on an older body only the faces that
    // those steps made do.
    const isNew = makers.has(body.createdBy);
    return faceBatches(body, isNew ? body.faces : body.faces.filter((face) => isFaceMadeBy(face, makers)), color);
  });
}

function candidateFaces(body: ResultBody, selection: PickCandidate["selection"]): readonly DrawBatch[] {
  if (selection.kind === "body") return faceBatches(body, body.faces, [...CANDIDATE_COLOR, 0.3]);
  if (selection.kind !== "face") return [];
  // A set of one, so that `isOneOf` finds the face by its aliases as well.
  const keys = new Set([selection.faceKey]);
  const faces = body.faces.filter((face) => isOneOf(face, keys));
  return faceBatches(body, faces, [...CANDIDATE_COLOR, 0.55]);
}

function candidateEdge(body: ResultBody, selection: PickCandidate["selection"]): readonly DrawBatch[] {
  const edge = selection.kind === "edge" ? findEdge(body, selection.edgeKey, "exact") : undefined;
  if (!edge) return [];
  // Without the depth test the line also shows through faces in front of it.
  return [{ kind: "lines", segments: edge.segments, color: [...CANDIDATE_COLOR, 1], widthPx: 3, depthTest: false }];
}

/** Neighbouring faces lie one after the other in the mesh, and are drawn as one run. */
function faceBatches(
  { mesh: { positions, indices } }: ResultBody,
  faces: readonly ResultFace[],
  color: Rgba,
): readonly DrawBatch[] {
  const runs: { first: number; count: number }[] = [];
  // Sorted because a face is joined only to the run before it; `toSorted` leaves the body's own
  // list as it is. Faces at 0, 2 and 6 with two triangles each give the runs 0–3 and 6–7.
  for (const { triangleStart, triangleCount } of faces.toSorted((a, b) => a.triangleStart - b.triangleStart)) {
    const run = runs.at(-1);
    // A face without triangles never begins a run, so no empty batch is drawn.
    if (run && run.first + run.count === triangleStart) run.count += triangleCount;
    else if (triangleCount > 0) runs.push({ first: triangleStart, count: triangleCount });
  }
  return runs.map(({ first: firstTriangle, count: triangleCount }) => ({
    kind: "meshRange",
    positions,
    indices,
    firstTriangle,
    triangleCount,
    color,
    depthTest: true,
  }));
}
