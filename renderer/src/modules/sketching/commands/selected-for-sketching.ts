import { isPlanarFaceAt } from "#foundation/model/evaluation/find-topology.ts";
import type { SelectionItem, SelectionItemOf } from "#foundation/model/selection/selection-item.ts";
import type { DocumentState } from "#store/document/document-state.ts";

import { findSketchFeature } from "../session/open.ts";

const onlyItem = ({ selection }: DocumentState): SelectionItem | undefined =>
  selection.length === 1 ? selection[0] : undefined;

export function selectedSketchFace(state: DocumentState): SelectionItemOf<"face"> | undefined {
  const item = onlyItem(state);
  return item?.kind === "face" && isPlanarFaceAt(state.evaluation, item.bodyId, item.faceKey) ? item : undefined;
}

/** The id of its step, which is what is selected when the plane has just been made. */
export function selectedDatumPlane(state: DocumentState): string | undefined {
  const item = onlyItem(state);
  if (item?.kind !== "datum" && item?.kind !== "feature") return undefined;
  return state.evaluation.datums?.find(({ featureId, kind }) => featureId === item.featureId && kind === "plane")
    ?.featureId;
}

export const isPlaneSelected = (state: DocumentState): boolean =>
  (selectedSketchFace(state) ?? selectedDatumPlane(state)) !== undefined;

/** When nothing but curves of one sketch is selected. */
export function selectedSketchCurves({
  selection,
}: DocumentState): { readonly featureId: string; readonly entityIds: readonly string[] } | undefined {
  const curves = selection.filter((item) => item.kind === "sketchCurve");
  const [first] = curves;
  if (!first || curves.length < selection.length || curves.some(({ featureId }) => featureId !== first.featureId)) {
    return undefined;
  }
  return { featureId: first.featureId, entityIds: curves.map(({ entityId }) => entityId) };
}

/** Only a sketch that is a step of its own: the copies that a pattern makes can't be opened. */
export function selectedSketchId(state: DocumentState): string | undefined {
  const item = onlyItem(state);
  const named = item?.kind === "sketchProfile" || item?.kind === "feature" ? item : selectedSketchCurves(state);
  return named && findSketchFeature(state.features, named.featureId)?.id;
}
