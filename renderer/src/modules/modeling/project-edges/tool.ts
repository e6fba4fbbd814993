/*
 * Defines the tool that projects sketch curves or edges onto faces and splits them. A draft starts
 * from the selection, after which face picks toggle the targets and other picks change the source.
 * Because the preview shows the faces already split, picked pieces are traced back to the face
 * they came from. A step exists only while at least one face is chosen.
 */
import { countText } from "#foundation/basics/text/count-text.ts";
import { toggleId, toggleKeepingOne, toggleListItem } from "#foundation/basics/values/toggle-item.ts";
import { withFields } from "#foundation/basics/values/with-fields.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { edgeRefAt, faceRefAt } from "#foundation/model/evaluation/find-topology.ts";
import type { ProjectEdgesFeature } from "#foundation/model/feature-kinds/modeling/project-edges.ts";
import { isSameRef } from "#foundation/model/references/face-and-edge-refs.ts";
import type { FeatureDraft } from "#store/tools/active-tool.ts";
import type { DraftPick } from "#store/tools/draft-pick.ts";
import type { DraftCreation, DraftSource } from "#store/tools/draft-tool.ts";
import { defineDraftTool } from "#store/tools/draft-tools.ts";
import {
  selectedEdgeRefs,
  selectedFaceRefs,
  selectedOfKind,
  selectedSketchCurves,
} from "#store/tools/selected-references.ts";

/** The faces are of one body; there may be none yet. */
interface ProjectEdgesDraft extends FeatureDraft, Pick<ProjectEdgesFeature, "source" | "faces"> {
  readonly kind: "projectEdges";
  /** Also those that were let go of: when the projection fails, the last valid preview still shows their pieces. */
  readonly everChosen: ProjectEdgesFeature["faces"];
}

type Source = ProjectEdgesFeature["source"];

/**
 * The order sets the priority: single curves, then a profile, which stands for its whole sketch,
 * then edges.
 */
function selectedSource(state: DraftSource): Source | null {
  const curves = selectedSketchCurves(state);
  if (curves) return { kind: "sketch", ...curves };
  const [profile] = selectedOfKind(state, "sketchProfile");
  if (profile) return { kind: "sketch", featureId: profile.featureId };
  const edges = selectedEdgeRefs(state, "exact");
  return edges.length > 0 ? { kind: "edges", edges } : null;
}

function createDraft(_kind: string, state: DraftSource): DraftCreation<ProjectEdgesDraft> {
  const source = selectedSource(state);
  if (!source) {
    return { ok: false, reason: "Select a sketch (a profile or curves of it) or edges to project, then the faces." };
  }
  // Keeps the faces on the body of the first one. With nothing selected `first` is undefined, but
  // then there is nothing to filter either.
  const faces = selectedFaceRefs(state, "exact").filter(({ bodyId }, _index, [first]) => bodyId === first?.bodyId);
  return { ok: true, draft: { kind: "projectEdges", source, faces, everChosen: faces } };
}

function sourceAfter(source: Source, pick: DraftPick, evaluation: EvaluationResult): Source {
  if (pick.kind === "sketchProfile") return { kind: "sketch", featureId: pick.featureId };
  if (pick.kind === "sketchLine") {
    const { featureId, entityId } = pick;
    // Curves are kept only within the same sketch. A whole sketch has no list, so the first curve
    // clicked narrows the source to that curve instead of removing it.
    const before = source.kind === "sketch" && source.featureId === featureId ? source.curves : undefined;
    const curves = toggleId(before ?? [], entityId);
    // An emptied list is left out, which makes the source the whole sketch again.
    return { kind: "sketch", featureId, ...(curves.length > 0 && { curves }) };
  }
  const edge = pick.kind === "edge" ? edgeRefAt(evaluation, pick.bodyId, pick.edgeKey, "exact") : null;
  if (!edge) return source;
  // The last edge cannot be removed, since a source of no edges would project nothing. Coming from
  // a sketch, the list starts with this edge.
  return { kind: "edges", edges: toggleKeepingOne(source.kind === "edges" ? source.edges : [], edge, isSameRef) };
}

function acceptPick(draft: ProjectEdgesDraft, pick: DraftPick, evaluation: EvaluationResult): ProjectEdgesDraft {
  if (pick.kind !== "face") return withFields(draft, { source: sourceAfter(draft.source, pick, evaluation) });
  // The reference is taken without the piece counter, so `a:top#2` is resolved as `a:top` and can
  // be compared with the chosen faces.
  const face = faceRefAt(evaluation, pick.bodyId, pick.faceKey, "withoutCounter");
  if (!face) return draft;
  const wasChosen = draft.everChosen.some((chosen) => isSameRef(chosen, face));
  // The preview shows a chosen face in numbered pieces, and a click on any of them means that face.
  if (face.key !== pick.faceKey && !wasChosen) return draft;
  // A face of another body replaces the earlier ones, which keeps all targets on one body.
  const kept = draft.faces.filter(({ bodyId }) => bodyId === face.bodyId);
  // Grows but does not shrink when a face is let go of, so a piece still on show can bring its
  // face back.
  const everChosen = wasChosen ? draft.everChosen : [...draft.everChosen, face];
  return { ...draft, faces: toggleListItem(kept, face, isSameRef), everChosen };
}

export const projectEdgesTool = defineDraftTool<ProjectEdgesDraft>({
  module: "modeling",
  kinds: ["projectEdges"],
  createDraft,
  acceptPick,
  // Without faces there is no step yet, but the draft and its source stay as they are.
  toFeature: ({ kind, source, faces }, { id, name }): ProjectEdgesFeature | null =>
    faces.length > 0 ? { id, name, suppressed: false, kind, source, faces } : null,
  meta: ({ faces }) => ({
    label: "Project",
    shortcut: "",
    prompt:
      faces.length === 0
        ? "Click the faces to project onto (planar or curved)."
        : `${countText(faces.length, "face")} split by the projection. Click faces to add or remove, sketch curves or edges to change the source.`,
  }),
  picksSketchCurves: () => true,
  picksFacesUnderSketch: () => true,
});
