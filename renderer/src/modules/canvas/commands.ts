/*
 * Defines the canvas commands for inserting a picture as an image or decal, hiding or showing
 * decals, and calibrating an image. Both insertions go through `pickPicture`, which reads the
 * chosen file into bytes and shows whatever text the insertion returns as a warning. For decals
 * and calibration, `availability` and `run` use the same lookup on the state, so they agree on
 * what counts as a target.
 */
import { faceRefAt } from "#foundation/model/evaluation/find-topology.ts";
import { isDecal } from "#foundation/model/feature-kinds/canvas/decal.ts";
import type { FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import { pickFiles } from "#interface/host/file-picker.ts";
import { ENABLED, type Command } from "#store/commands/command.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { OTHER_PROJECT, rememberProject } from "#store/document/remember-project.ts";
import { notify } from "#store/notices.ts";

import { canvasStore, onlySelectedImage, startCalibration, toggleDecals } from "./canvas-store.ts";
import { pictureAcceptList } from "./convert/picture-format.ts";
import { insertPictureAsDecal, insertPictureAsImage } from "./insert/insert-picture.ts";

/** Lets the user choose a picture, and tells them when it can't be inserted. */
async function pickPicture(
  insert: (fileName: string, bytes: Uint8Array) => Promise<string | undefined>,
): Promise<void> {
  // Taken before the first wait, since another project may be opened while the picker is up or the
  // file is being read.
  const isStillOpen = rememberProject();
  const [file] = await pickFiles(`${pictureAcceptList()},image/*,application/pdf`, false);
  if (!file) return;
  const bytes = new Uint8Array(await file.arrayBuffer());
  // Asked after both waits and right before inserting, so that a picture chosen for one project
  // doesn't land in another.
  const problem = isStillOpen() ? await insert(file.name, bytes) : OTHER_PROJECT;
  if (problem !== undefined) notify(problem, "warning");
}

/**
 * Gives a face only when it is selected alone: a face with any second item beside it yields null,
 * as does an empty selection.
 */
function onlySelectedFace({ selection, evaluation }: DocumentState): FaceRef | null {
  const [item, another] = selection;
  return item?.kind === "face" && !another ? faceRefAt(evaluation, item.bodyId, item.faceKey) : null;
}

const insertImage: Command = {
  id: "add.image",
  label: "Image…",
  group: "add",
  separatorBefore: true,
  keywords: [
    "insert image",
    "canvas",
    "reference image",
    "pdf",
    "tiff",
    "raw",
    "photo",
    "scan",
    "picture",
    "trace",
    "png",
    "jpg",
    "blueprint",
  ],
  availability: () => ENABLED,
  run: () => void pickPicture(insertPictureAsImage),
};

const insertDecal: Command = {
  id: "add.decal",
  label: "Decal…",
  group: "add",
  keywords: ["decal", "sticker", "label", "logo", "picture on face", "png", "jpg", "visualization"],
  availability: (state) =>
    onlySelectedFace(state) ? ENABLED : { enabled: false, reason: "Select the face to put the decal on." },
  run(state) {
    // Looked up again from the state that `run` receives; without a face, no picker opens.
    const face = onlySelectedFace(state);
    if (face) void pickPicture((fileName, bytes) => insertPictureAsDecal(face, fileName, bytes));
  },
};

const showDecals: Command = {
  id: "display.decals",
  // A getter, so each read follows the store; a plain string would keep the wording from when the
  // module loaded.
  get label() {
    return canvasStore.getState().decalsHidden ? "Show decals" : "Hide decals";
  },
  group: "display",
  adaptive: false,
  keywords: ["decals", "stickers", "labels", "display", "visualization"],
  // Recommended only while decals are shown, that is, while running it would hide them.
  availability: ({ features }) =>
    features.some(isDecal)
      ? { enabled: true, recommended: !canvasStore.getState().decalsHidden }
      : { enabled: false, reason: "The project has no decals." },
  run: toggleDecals,
};

const calibrate: Command = {
  id: "canvas.calibrate",
  label: "Calibrate Image",
  group: "tools",
  keywords: ["canvas", "scale image", "two points", "known distance", "reference image"],
  availability: (state) =>
    onlySelectedImage(state) === undefined
      ? { enabled: false, reason: "Select an image (its History step or Items row)." }
      : { enabled: true, recommended: true, priority: 60 },
  run(state) {
    const id = onlySelectedImage(state);
    if (id !== undefined) startCalibration(id);
  },
};

export const canvasCommands: readonly Command[] = [insertImage, insertDecal, showDecals, calibrate];
