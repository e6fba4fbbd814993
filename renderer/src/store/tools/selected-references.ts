import { edgeRefAt, faceRefAt, type KeyMatch } from "#foundation/model/evaluation/find-topology.ts";
import {
  sketchProfileRef,
  type ExtrudeProfile,
  type SketchProfileRef,
} from "#foundation/model/feature-kinds/profile-ref.ts";
import { readySketchProfiles } from "#foundation/model/profiles/sketch-profiles.ts";
import { solidRegions } from "#foundation/model/profiles/solid-regions.ts";
import type { AxisRef } from "#foundation/model/references/axis-refs.ts";
import {
  constructionRefOf,
  type ConstructionAxisRef,
  type ConstructionPlaneRef,
} from "#foundation/model/references/construction-refs.ts";
import { isPlanarFaceRef, type EdgeRef, type FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import type { SelectionItem, SelectionItemOf, SelectionKind } from "#foundation/model/selection/selection-item.ts";
import { sketchFeatureById } from "#foundation/model/sketch/sketch-feature-by-id.ts";

import type { DraftSource } from "./draft-tool.ts";

// Every list here is in the order of selecting, without what the evaluation no longer has.

type Selected = Pick<DraftSource, "selection">;
type Evaluated = Pick<DraftSource, "selection" | "evaluation">;

export const selectedOfKind = <Kind extends SelectionKind>(
  { selection }: Selected,
  kind: Kind,
): readonly SelectionItemOf<Kind>[] => selection.filter((item): item is SelectionItemOf<Kind> => item.kind === kind);

export const selectionKindCount = (state: Selected, kind: SelectionKind): number => selectedOfKind(state, kind).length;

/** Something is selected, and all of it is of this kind. */
export const isAllOfKind = ({ selection }: Selected, kind: SelectionKind): boolean =>
  selection.length > 0 && selection.every((item) => item.kind === kind);

export const isAllFaces = (state: Selected): boolean => isAllOfKind(state, "face");

export const isAllOfOneBody = (state: Selected, kind: "face" | "edge"): boolean =>
  isAllOfKind(state, kind) && selectedBodyIds(state.selection).length === 1;

export const isTwoOfTwoBodies = (state: Selected, kind: "face" | "edge"): boolean =>
  state.selection.length === 2 && isAllOfKind(state, kind) && selectedBodyIds(state.selection).length === 2;

export const isTwoFacesOfTwoBodies = (state: Selected): boolean => isTwoOfTwoBodies(state, "face");

/** The bodies that are selected, or a face or an edge of which is. */
export const selectedBodyIds = (selection: readonly SelectionItem[]): readonly string[] => [
  ...new Set(selection.flatMap((item) => ("bodyId" in item ? item.bodyId : []))),
];

/** Only the bodies that are selected as a whole. */
export const selectedWholeBodyIds = (state: Selected): readonly string[] =>
  selectedOfKind(state, "body").map(({ bodyId }) => bodyId);

export const selectedFaceRefs = (state: Evaluated, match?: KeyMatch): readonly FaceRef[] =>
  selectedOfKind(state, "face").flatMap(
    ({ bodyId, faceKey }) => faceRefAt(state.evaluation, bodyId, faceKey, match) ?? [],
  );

export const selectedEdgeRefs = (state: Evaluated, match?: KeyMatch): readonly EdgeRef[] =>
  selectedOfKind(state, "edge").flatMap(
    ({ bodyId, edgeKey }) => edgeRefAt(state.evaluation, bodyId, edgeKey, match) ?? [],
  );

/** The sketches reached through their profiles or their steps, each once. */
export const selectedSketchIds = ({
  selection,
  features,
}: Pick<DraftSource, "selection" | "features">): readonly string[] =>
  [
    ...new Set(
      selection.flatMap((item) => (item.kind === "sketchProfile" || item.kind === "feature" ? item.featureId : [])),
    ),
  ].filter((id) => sketchFeatureById(features, id));

/** The first selected profile, else the whole of the first selected sketch step. */
export function selectedSketchProfile(state: Pick<DraftSource, "selection" | "features">): SketchProfileRef | null {
  const [profile] = selectedOfKind(state, "sketchProfile");
  const featureId = profile?.featureId ?? selectedSketchIds(state)[0];
  return featureId === undefined ? null : sketchProfileRef(featureId, profile?.regionKey);
}

/** The selected curves of the sketch that the first of them belongs to. */
export function selectedSketchCurves(
  state: Selected,
): { readonly featureId: string; readonly curves: readonly string[] } | null {
  const items = selectedOfKind(state, "sketchCurve");
  const featureId = items[0]?.featureId;
  if (featureId === undefined) return null;
  return { featureId, curves: items.filter((item) => item.featureId === featureId).map(({ entityId }) => entityId) };
}

/** Of a whole sketch all regions but the holes: one that was finished a moment ago is extruded as it is drawn. */
function selectedProfileRef(
  features: DraftSource["features"],
  item: SelectionItemOf<"sketchProfile">,
): SketchProfileRef {
  const ref = sketchProfileRef(item.featureId, item.regionKey);
  const sketch = ref.regions ? undefined : sketchFeatureById(features, item.featureId);
  const regions = (sketch && readySketchProfiles(sketch)) ?? [];
  const solid = solidRegions(regions);
  return solid.length === regions.length ? ref : { ...ref, regions: solid.map(({ key }) => key) };
}

/** Sketch profiles and flat faces. */
export const profilesFromSelection = ({
  selection,
  evaluation,
  features,
}: Evaluated & Pick<DraftSource, "features">): readonly ExtrudeProfile[] =>
  selection.flatMap((item): readonly ExtrudeProfile[] => {
    if (item.kind === "sketchProfile") return [selectedProfileRef(features, item)];
    const face = item.kind === "face" ? faceRefAt(evaluation, item.bodyId, item.faceKey) : null;
    return face && isPlanarFaceRef(face) ? [{ kind: "face", face }] : [];
  });

/** The selected face, or the selected regions of one sketch, which make one step; null for more than that. */
export function profileFromSelection(state: DraftSource): ExtrudeProfile | null {
  const profiles = profilesFromSelection(state);
  const [first, second] = profiles;
  if (!second) return first ?? null;
  const ofSketches = profiles.filter((profile) => profile.kind === "sketch");
  const [sketch] = ofSketches;
  const isOfOneSketch = ofSketches.length === profiles.length && selectedProfileSketchIds(state).length === 1;
  if (!sketch || !isOfOneSketch) return null;
  const regions = ofSketches.map((profile) => profile.regions);
  return regions.includes(undefined)
    ? sketchProfileRef(sketch.featureId)
    : { ...sketch, regions: [...new Set(regions.flatMap((keys = []) => keys))] };
}

export function selectedWorldAxis(state: Selected): Extract<AxisRef, { readonly kind: "world" }> | null {
  const [first] = selectedOfKind(state, "worldAxis");
  return first ? { kind: "world", axis: first.axis } : null;
}

/** Also those whose step is selected, as it is when they have just been made. */
export const selectedDatumRefs = ({
  selection,
  evaluation,
}: Evaluated): readonly (ConstructionPlaneRef | ConstructionAxisRef)[] => {
  const items = selection.filter(({ kind }) => kind === "datum" || kind === "feature");
  const ids = new Set(items.flatMap((item) => ("featureId" in item ? item.featureId : [])));
  return [...ids].flatMap((id) => constructionRefOf(evaluation, id) ?? []);
};

export const selectedConstructionPlane = (state: Evaluated): ConstructionPlaneRef | null =>
  selectedDatumRefs(state).find((ref) => "frame" in ref) ?? null;

export const selectedConstructionAxis = (state: Evaluated): ConstructionAxisRef | null =>
  selectedDatumRefs(state).find((ref) => "line" in ref) ?? null;

/** An edge of any curve before a construction axis, and that before a world axis. */
export function selectedAxis(state: Evaluated): AxisRef | null {
  const [edge] = selectedEdgeRefs(state);
  return edge ? { kind: "edge", edge } : (selectedConstructionAxis(state) ?? selectedWorldAxis(state));
}

/** The sketches that a profile of is selected, each once. */
export const selectedProfileSketchIds = (state: Selected): readonly string[] => [
  ...new Set(selectedOfKind(state, "sketchProfile").map(({ featureId }) => featureId)),
];
