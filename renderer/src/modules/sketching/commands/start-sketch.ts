import { isSketchFeature } from "#foundation/model/sketch/is-sketch-feature.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { activeFeatures } from "#store/document/evaluation/active-features.ts";

import { defaultSketchPlane } from "../default-sketch-plane.ts";
import { sketchSessionStore } from "../session/store.ts";
import type { SketchToolName } from "../tools/sketch-tools.ts";

import { selectedDatumPlane, selectedSketchFace } from "./selected-for-sketching.ts";

/** On the selected flat face or construction plane, else on the grid. */
export const beginSketchOnSelection = (state: DocumentState, tool: SketchToolName): boolean =>
  sketchSessionStore.getState().begin({ face: selectedSketchFace(state), datum: selectedDatumPlane(state), tool });

/** Answers whether it opened. */
export function editSketch(featureId: string, entityIds: readonly string[] = []): boolean {
  const { begin, select } = sketchSessionStore.getState();
  const isOpen = begin({ featureId });
  if (isOpen && entityIds.length > 0) select(entityIds);
  return isOpen;
}

/** The last step, if it is a sketch just where a new one would go: drawing goes on in it. */
export function findReusableSketch(state: DocumentState): string | undefined {
  const last = activeFeatures(state.features, state.rollbackBefore).at(-1);
  if (!last || last.suppressed || !isSketchFeature(last)) return undefined;
  const { plane } = last;
  const face = selectedSketchFace(state);
  const isThere =
    (plane.kind === "face" && plane.face.bodyId === face?.bodyId && plane.face.key === face.faceKey) ||
    (plane.kind === "construction" && plane.featureId === selectedDatumPlane(state)) ||
    (plane.kind === "plane" &&
      state.selection.length === 0 &&
      plane.offset === 0 &&
      plane.plane === defaultSketchPlane());
  return isThere ? last.id : undefined;
}
