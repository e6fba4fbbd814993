/*
 * Turns a colour, opacity or material picked in the interface into appearance steps in the
 * document's history. Each change is built as a new feature list from one reading of the store and
 * committed in one go, so several bodies or faces take one undo. The selection functions look at
 * the faces first, then at whole bodies, and answer a message for the user when nothing was
 * changed. The list must be edited at the rollback position, because steps after it don't count
 * for the look at that point.
 */
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { faceRefAt, findBody } from "#foundation/model/evaluation/find-topology.ts";
import { getMaterial } from "#foundation/model/materials/find-material.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { documentStore } from "#store/document/document-store.ts";
import { nextFeatureName } from "#store/document/feature-ids.ts";
import { selectedOfKind, selectedWholeBodyIds } from "#store/tools/selected-references.ts";

import {
  inColour,
  inMaterial,
  lastAppearanceStep,
  paintBodies,
  paintFaces,
  withOpacity,
  type FaceChange,
  type PaintedBody,
  type StepNamer,
} from "./edit-steps.ts";
import { LIGHT_GREY } from "./quick-colours.ts";

export const TOOL_IN_THE_WAY = "Finish the running tool first.";
const NOTHING_SELECTED = "Select bodies or faces first.";

const PREFIX = "Appearance";

type Place = Pick<DocumentState, "features" | "rollbackBefore">;

/** Where new steps take effect: before the rollback bar, else at the end. */
export function appearanceInsertIndex({ features, rollbackBefore }: Place): number {
  // When no step has the id, findIndex gives -1 and the end of the list is used; that also covers
  // a rollback id that is no longer among the features.
  const bar = features.findIndex(({ id }) => id === rollbackBefore);
  return bar < 0 ? features.length : bar;
}

function appearanceStepNamer(state: DocumentState): StepNamer {
  // The number is read once, because steps made in the same commit aren't in state.features yet.
  // If the next name is "Appearance 3", the slice leaves " 3", which Number reads as 3 despite the
  // space, and index 1 then gives "Appearance 4".
  const first = Number(nextFeatureName(PREFIX, state.features).slice(PREFIX.length));
  // Each call allocates an id, so the namer should be called once for each step that is really
  // made.
  return (index) => ({ id: state.allocateFeatureId("appearance"), name: `${PREFIX} ${first + index}` });
}

/**
 * Must return the complete new feature list, not just the steps it adds.
 */
type Edit = (state: DocumentState, position: number, namer: StepNamer) => readonly FeatureRecord[];

/** One step of undo, which leaves the selection and the rollback bar alone. Answers whether it was accepted. */
function commit(edit: Edit): boolean {
  // Position, names and edit all work from this one state; mixing in a later reading could put a
  // step at an index that no longer fits.
  const state = documentStore.getState();
  const features = edit(state, appearanceInsertIndex(state), appearanceStepNamer(state));
  return state.commitDocumentChange(features, { keepRollback: true, selection: state.selection });
}

/** The evaluation may still lack the last change. */
const colourOf = (state: DocumentState, bodyId: string): string =>
  (
    lastAppearanceStep(state.features, appearanceInsertIndex(state), bodyId)?.color ??
    findBody(state.evaluation, bodyId)?.color ??
    LIGHT_GREY
  ).toUpperCase();

/**
 * Collects the look a body shows now, which a new step has to start from. A copied body may show
 * face colours without a step of its own, and they would be lost if they weren't taken from the
 * evaluation here.
 */
export function paintedBody(state: DocumentState, bodyId: string): PaintedBody {
  const { evaluation } = state;
  const faces = Object.entries(findBody(evaluation, bodyId)?.faceStyles ?? {}).flatMap(([key, style]) => {
    // A styled face that can't be found in the evaluation is dropped, and faces is left out
    // altogether when none remain.
    const face = faceRefAt(evaluation, bodyId, key, "exact");
    return face ? [{ face, ...style }] : [];
  });
  return { bodyId, color: colourOf(state, bodyId), ...(faces.length > 0 && { faces }) };
}

/**
 * The bodies are read inside the commit, from the same state as the features, and go into one undo
 * together.
 */
const changeBodies = (bodyIds: readonly string[], change: Parameters<typeof paintBodies>[3]): boolean =>
  commit((state, position, namer) =>
    paintBodies(
      state.features,
      position,
      bodyIds.map((id) => paintedBody(state, id)),
      change,
      namer,
    ),
  );

export const applyBodyColour = (bodyIds: readonly string[], color: string): boolean =>
  changeBodies(bodyIds, inColour(color));

export const applyBodyOpacity = (bodyIds: readonly string[], opacity: number): boolean =>
  changeBodies(bodyIds, withOpacity(opacity));

export const applyBodyMaterial = (bodyIds: readonly string[], material: string | null): boolean =>
  changeBodies(bodyIds, inMaterial(material));

interface SelectedFaces {
  readonly faces: readonly { readonly bodyId: string; readonly faceKey: string }[];
  readonly bodyIds: readonly string[];
}

export const selectedFacesAndBodies = (state: Pick<DocumentState, "selection">): SelectedFaces => ({
  faces: selectedOfKind(state, "face"),
  bodyIds: selectedWholeBodyIds(state),
});

/**
 * Faces that can't be resolved to a reference are skipped. With none left, nothing is committed
 * and the answer is false.
 */
function applyFaceAppearance(faces: SelectedFaces["faces"], change: FaceChange): boolean {
  const state = documentStore.getState();
  const found = faces.flatMap(({ bodyId, faceKey }) => {
    const face = faceRefAt(state.evaluation, bodyId, faceKey);
    return face ? [{ face, body: paintedBody(state, bodyId) }] : [];
  });
  return (
    found.length > 0 && commit(({ features }, position, namer) => paintFaces(features, position, found, change, namer))
  );
}

/**
 * A commit that isn't accepted is reported to the user as a running tool.
 */
const refusalUnless = (isDone: boolean): string | null => (isDone ? null : TOOL_IN_THE_WAY);

// These answer why nothing was changed, or null. Faces come before bodies.

/** A material that has a colour of its own brings it along. */
export function selectionMaterialApply(id: string | null): string | null {
  const { faces, bodyIds } = selectedFacesAndBodies(documentStore.getState());
  // When no material is found, ownColor is false and the colours stay as they are.
  const { ownColor = false, color = "" } = getMaterial(id ?? undefined) ?? {};
  // The color key has to be absent, not null, when the material brings no colour: null would strip
  // the faces of their own colours.
  if (faces.length > 0) return refusalUnless(applyFaceAppearance(faces, { material: id, ...(ownColor && { color }) }));
  if (bodyIds.length === 0) return NOTHING_SELECTED;
  // Material and colour are chained into one change, so both land in the same step and one undo
  // takes both back.
  const wear = inMaterial(id);
  return refusalUnless(changeBodies(bodyIds, ownColor ? (step) => inColour(color)(wear(step)) : wear));
}

/** Null gives the faces the colour of their body again. */
export function selectionFaceColourApply(color: string | null): string | null {
  const { faces } = selectedFacesAndBodies(documentStore.getState());
  return faces.length > 0 ? refusalUnless(applyFaceAppearance(faces, { color })) : "Select faces first.";
}

export function selectionColourApply(color: string): string | null {
  const { faces, bodyIds } = selectedFacesAndBodies(documentStore.getState());
  // Goes on to the function for faces, which reads the selection again itself.
  if (faces.length > 0) return selectionFaceColourApply(color);
  return bodyIds.length > 0 ? refusalUnless(applyBodyColour(bodyIds, color)) : NOTHING_SELECTED;
}
