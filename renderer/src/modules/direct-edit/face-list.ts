import { toggleKeepingOne } from "#foundation/basics/values/toggle-item.ts";
import { isSameRef, type FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import type { DraftSource } from "#store/tools/draft-tool.ts";
import { selectedFaceRefs } from "#store/tools/selected-references.ts";

/** Empty unless all that is selected are faces that the evaluation has. */
export function onlySelectedFaces(source: DraftSource): readonly FaceRef[] {
  const faces = selectedFaceRefs(source);
  return faces.length === source.selection.length ? faces : [];
}

export const areOfOneBody = (faces: readonly FaceRef[]): boolean =>
  faces.every(({ bodyId }) => bodyId === faces[0]?.bodyId);

/** Why a tool can't start on these faces; null when it can. */
export function refusalOfFaces(faces: readonly FaceRef[]): string | null {
  if (faces.length === 0) return "Select one or more faces of one body.";
  return areOfOneBody(faces) ? null : "All faces must belong to one body.";
}

/** The very same list for a face of another body, and for its only one. */
export const toggleFaceRef = (faces: readonly FaceRef[], face: FaceRef): typeof faces =>
  face.bodyId === faces[0]?.bodyId ? toggleKeepingOne(faces, face, isSameRef) : faces;

export const bodyOfFaces = ({ faces }: { readonly faces: readonly FaceRef[] }): readonly string[] =>
  faces.slice(0, 1).map(({ bodyId }) => bodyId);
