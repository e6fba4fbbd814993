/*
 * Inserts a picture file into the open document, either as a reference image or as a decal on a
 * face. Both ways share one path: convert the file, check and prepare it, make the step from the
 * current document, then store the picture and add the step. They differ only in the callback that
 * makes the step. Failures come back as text instead of being thrown.
 */
import { errorText } from "#foundation/basics/text/error-text.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { faceRefAt } from "#foundation/model/evaluation/find-topology.ts";
import { constructionRefOf } from "#foundation/model/references/construction-refs.ts";
import { isPlanarFaceRef, type FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import type { PlaneRef } from "#foundation/model/references/plane-refs.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { documentStore } from "#store/document/document-store.ts";
import { OTHER_PROJECT, rememberProject } from "#store/document/remember-project.ts";
import { leaseBlocksEdits, leaseBusyMessage } from "#store/edit-lease.ts";
import { notify } from "#store/notices.ts";

import { convertPicture } from "../convert/convert-picture.ts";
import { preparePicture, storePicture, type StoredImage } from "../pictures/image-store.ts";

import { newDecal, newReferenceImage } from "./new-steps.ts";

/** The selected plane, or else the ground. */
export function defaultImagePlane({
  selection,
  evaluation,
}: Pick<DocumentState, "selection" | "evaluation">): PlaneRef {
  // Exactly one selected item counts; with two or more the ground plane is used.
  const [item, another] = selection;
  if (item && !another) {
    const face = item.kind === "face" ? faceRefAt(evaluation, item.bodyId, item.faceKey) : null;
    if (face && isPlanarFaceRef(face)) return { kind: "face", face };
    const isDatum = item.kind === "datum" || item.kind === "feature";
    const datum = isDatum ? constructionRefOf(evaluation, item.featureId) : null;
    // Only a reference with a frame can carry the image; others fall through to the ground plane.
    if (datum && "frame" in datum) return datum;
  }
  return { kind: "plane", plane: "XY", offset: 0 };
}

/**
 * Adds the step that `create` makes of the picture. Answers why that was impossible, or nothing. Converting can take
 * seconds, in which the user goes on: the step is made of the document as it is afterwards.
 */
async function insertPicture(
  fileName: string,
  bytes: Uint8Array,
  create: (picture: StoredImage, state: DocumentState) => FeatureRecord | string,
): Promise<string | undefined> {
  // Must be taken before the first await, so that a switch of project during the conversion is
  // noticed.
  const isStillOpen = rememberProject();
  try {
    const { bytes: converted, note } = await convertPicture(fileName, bytes);
    const picture = await preparePicture(converted);
    if (!isStillOpen()) return OTHER_PROJECT;
    // From here to `addFeature` nothing is awaited, so the checks and the state that the step is
    // made of still hold when it is added.
    const state = documentStore.getState();
    if (leaseBlocksEdits()) return leaseBusyMessage();
    const step = create(picture, state);
    if (typeof step === "string") return step;
    // Stored only once the step exists, so a refused step leaves no picture behind, and before the
    // step is added, so that its `imageId` can already be found.
    storePicture(picture);
    state.addFeature(step);
    if (note !== null && step.kind === "referenceImage") notify(`${fileName}: ${note}`);
    return undefined;
  } catch (error) {
    return errorText(error);
  }
}

export const insertPictureAsImage = (fileName: string, bytes: Uint8Array): Promise<string | undefined> =>
  insertPicture(fileName, bytes, (picture, state) => {
    // The plane comes from the selection after the conversion, not from the one at the time of the
    // call.
    const { features } = state;
    const id = state.allocateFeatureId("referenceImage");
    return newReferenceImage({ id, features, picture, fileName }, { plane: defaultImagePlane(state) });
  });

export const insertPictureAsDecal = (
  { bodyId, key }: Pick<FaceRef, "bodyId" | "key">,
  fileName: string,
  bytes: Uint8Array,
): Promise<string | undefined> =>
  insertPicture(fileName, bytes, (picture, state) => {
    // The face is looked up again by its key, since edits during the conversion may have removed
    // it.
    const face = faceRefAt(state.evaluation, bodyId, key);
    if (!face) return "The face for the decal is gone.";
    const { features } = state;
    return newDecal({ id: state.allocateFeatureId("decal"), features, picture, fileName }, face);
  });
