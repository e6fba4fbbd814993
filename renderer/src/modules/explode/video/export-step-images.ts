/*
 * Saves an exploded view as a ZIP file of PNG pictures, one of the assembled model and one for the
 * end of each step. Inside a dialog task it waits for the settled model, finds the view by its id,
 * works out where the bodies are in all pictures, and then draws them with a single camera pose.
 * The positions have to be known before the first picture is drawn, because the camera must fit
 * all of them. Cancelling throws out of the drawing loop, so nothing is saved.
 */
import { nextTask } from "#foundation/basics/bytes/next-task.ts";
import { writeZip } from "#foundation/basics/bytes/zip/write-zip.ts";
import type { NamedFile } from "#foundation/basics/bytes/zip/zip-named-files.ts";
import { fileStem } from "#foundation/basics/text/file-stem.ts";
import { encodePng } from "#foundation/formats/pictures/encode-png.ts";
import type { BodyTransformContext } from "#foundation/model/body-transforms/body-transforms.ts";
import type { ExplodeView } from "#foundation/model/explode/explode-view.ts";
import { renderCameraPose } from "#foundation/viewing/camera/render-camera.ts";
import { saveExport, ZIP_FILE } from "#interface/model-export/save-export.ts";
import { documentStore } from "#store/document/document-store.ts";
import { liveViewportSize } from "#view/capture/view-capture.ts";

import { explodePositionOf } from "../evaluation/evaluate-view.ts";
import { runDialogTask } from "../tasks/run-explode-task.ts";

import { modelToExport } from "./model-to-export.ts";
import { movedBounds } from "./moved-bounds.ts";
import { explodedModel, type MovedModel } from "./moved-model.ts";
import { PICTURE_MARGIN } from "./prepare-video.ts";
import { pictureDrawer, type PictureFormat } from "./render-frame.ts";
import { USUAL_CAMERA, type VideoCamera } from "./video-request.ts";

export interface StepImagesRequest extends PictureFormat {
  /** Its id. */
  readonly view: string;
  readonly camera?: VideoCamera;
}

interface StepImage {
  readonly name: string;
  readonly model: MovedModel;
}

/** The assembled model, then each step as it ends. */
export function stepImages(view: ExplodeView, context: BodyTransformContext): readonly StepImage[] {
  const modelAt = explodedModel(view, undefined, context);
  // The spread replaces whatever trails the model has, even when the view shows them in a video.
  const withoutTrails = (position: number): MovedModel => ({ ...modelAt(position), trails: [] });
  // Position 0 means that no phase is done. Numbers begin at 01 for the first step, so the
  // pictures sort in the order of the steps, and two steps of the same name still get different
  // names.
  return [
    { name: "00 Assembled", model: withoutTrails(0) },
    ...view.steps.map(({ name }, step) => ({
      name: `${String(step + 1).padStart(2, "0")} ${name}`,
      model: withoutTrails(explodePositionOf(view, step)),
    })),
  ];
}

/** Answers whether a file was saved: not when the user cancels, or opens another project meanwhile. */
export async function exportStepImagesZip(request: StepImagesRequest): Promise<boolean> {
  const isSaved = await runDialogTask(
    { kind: "images", label: "Rendering step images…" },
    async ({ signal, onProgress }) => {
      const context = await modelToExport(signal);
      // Read before the drawing starts, so a later change of the name does not reach this file.
      const { projectName } = documentStore.getState();
      const view = context.assemblyDocument.explodeViews.find(({ id }) => id === request.view);
      if (!view) throw new Error(`No exploded view "${request.view}"`);
      const files = await drawImages(stepImages(view, context), context, request, signal, onProgress);
      const name = `${fileStem(projectName, "Explode")} - ${fileStem(view.name, "Explode")} steps`;
      const entries = files.map((file) => ({ path: `${fileStem(file.name, "Explode")}.png`, data: file.data }));
      return saveExport(writeZip(entries), name, ZIP_FILE);
    },
  );
  // The task gives nothing when it did not run to its end, which callers see as false.
  return isSaved ?? false;
}

/** All from the same place, so that nothing jumps from one picture to the next. */
async function drawImages(
  images: readonly StepImage[],
  context: BodyTransformContext,
  { camera = USUAL_CAMERA, ...format }: StepImagesRequest,
  signal: AbortSignal,
  onProgress: (progress: number) => void,
): Promise<readonly NamedFile[]> {
  const { width, height } = format;
  // Joined over all pictures, not just the first: the bodies of the assembled model fill less of
  // the picture, but those of the last step are not cut off.
  const bounds = movedBounds(
    context.bodies,
    images.map(({ model }) => model.transforms),
  );
  const margin = PICTURE_MARGIN;
  const pose = renderCameraPose(camera.view, camera.projection, bounds, width / height, { margin });
  const draw = pictureDrawer(context, format, liveViewportSize() !== null);
  const files: NamedFile[] = [];
  for (const { name, model } of images) {
    // Throws before the next picture is drawn, so cancelling costs at most the picture that is
    // under way.
    signal.throwIfAborted();
    // oxlint-disable-next-line no-await-in-loop -- each picture is large, so only one exists at a time
    files.push({ name, data: await encodePng(await draw(model, pose), width, height) });
    onProgress(files.length / images.length);
    // Clicks on Cancel, too, have to get their turn.
    // oxlint-disable-next-line no-await-in-loop
    await nextTask();
  }
  // The last turn given to other tasks comes after the last check in the loop, so a click in that
  // turn is noticed here.
  signal.throwIfAborted();
  return files;
}
