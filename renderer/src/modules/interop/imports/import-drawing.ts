/*
 * Takes a DXF or DWG file from its bytes to a sketch in the document, in two halves with a
 * question between them. `readDrawingFile` parses the file and leaves the drawing in
 * `interopStore` as `dxfPending`; `confirmDxf` takes it from there with the user's answer and
 * starts a job of its own. The sketch is built by the import client and added by `addImportStep`.
 * After each wait the job is asked whether it is still the current one.
 */
import { countLabel } from "#foundation/basics/text/count-text.ts";
import { errorText } from "#foundation/basics/text/error-text.ts";
import type { ImportedDrawing } from "#foundation/formats/drawings/drawing-entity.ts";
import { resolveDrawingUnits } from "#foundation/formats/drawings/drawing-units.ts";
import { mirrorDrawingEntities } from "#foundation/formats/drawings/mirror-entities.ts";
import { faceRefAt } from "#foundation/model/evaluation/find-topology.ts";
import type { FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import type { PlaneRef } from "#foundation/model/references/plane-refs.ts";
import { isFaceSeenMirrored } from "#foundation/model/references/viewing-side.ts";
import { sendCameraCommand } from "#store/camera-channel.ts";
import { documentStore } from "#store/document/document-store.ts";
import { nextFeatureName } from "#store/document/feature-ids.ts";
import { isSketchSessionOpen } from "#store/document/sketch-session-probe.ts";
import { notify } from "#store/notices.ts";
import { TOOL_IS_ACTIVE } from "#store/tools/active-tool.ts";
import { visibleBodies } from "#view/snapping/visible-bodies.ts";

import { ImportCancelledError, importWorkerClient } from "../import-worker/client.ts";
import { interopStore, type PendingDrawing } from "../interop-store.ts";

import { addImportStep } from "./add-import-step.ts";
import { startJob, type RunningJob } from "./import-job.ts";
import { couldNotImport, reportError, reportWarning } from "./reports.ts";

export interface DrawingChoice {
  readonly plane: PlaneRef;
  readonly connect: boolean;
  /** Millimetres for each unit of the drawing; null believes the file. */
  readonly unitScale: number | null;
}

/** Empty when all was read. */
export const skippedList = ({ skipped }: ImportedDrawing): string =>
  Array.from(skipped, ([kind, count]) => `${count} × ${kind}`).join(", ");

/**
 * An empty list, so that it adds no line where it is spread.
 */
const skippedLines = (drawing: ImportedDrawing): readonly string[] =>
  drawing.skipped.size === 0 ? [] : [`Not imported: ${skippedList(drawing)}.`];

/** Ends with the question where the drawing goes. */
export async function readDrawingFile(
  job: RunningJob,
  fileName: string,
  bytes: Uint8Array,
  format: "dxf" | "dwg",
): Promise<void> {
  // Otherwise its step would be refused only after the user has said where it goes.
  if (documentStore.getState().activeTool || isSketchSessionOpen()) throw new Error(TOOL_IS_ACTIVE);
  job.update({ detail: "Reading the drawing" });
  const drawing = await importWorkerClient().parseDrawing(bytes, format);
  // The job may have ended during the reading, and a late answer must not open the question.
  if (!job.isCurrent()) return;
  if (drawing.entities.length > 0) {
    // The face is looked up after the reading, so it is the one selected when the question
    // appears.
    interopStore.setState({ dxfPending: { fileName, drawing, face: selectedPlanarFace() } });
    return;
  }
  const nothing = "The drawing has no lines, arcs, circles, polylines, splines, ellipses or points in the XY plane.";
  // The kinds that were skipped are listed too, so a drawing of nothing but text tells why it came
  // out empty.
  reportError(`Nothing to import from "${fileName}"`, nothing, ...skippedLines(drawing));
}

function selectedPlanarFace(): FaceRef | null {
  const state = documentStore.getState();
  // Only the first selected face counts. If it is curved the answer is null, even with a flat one
  // selected after it.
  const item = state.selection.find((selected) => selected.kind === "face");
  const face = item && faceRefAt(state.evaluation, item.bodyId, item.faceKey);
  // The normal is required because `placeDrawing` tells by it whether the face is seen mirrored.
  return face?.signature.surface === "plane" && face.signature.normal ? face : null;
}

export const dismissDxf = (): void => interopStore.setState({ dxfPending: null });

export async function confirmDxf(choice: DrawingChoice): Promise<void> {
  const { dxfPending } = interopStore.getState();
  if (!dxfPending) return;
  // Cleared before the first wait, so a second confirmation finds nothing and can't add the
  // drawing twice.
  dismissDxf();
  const job = startJob(`Importing ${dxfPending.fileName}`, "Building the sketch");
  try {
    await placeDrawing(job, dxfPending, choice);
  } catch (error) {
    // A cancel is no failure and gets no error report.
    if (!(error instanceof ImportCancelledError)) reportError(couldNotImport(dxfPending.fileName), errorText(error));
  }
  // Reached after a failure as well, since the `catch` lets nothing through from `placeDrawing`.
  job.end();
}

async function placeDrawing(
  job: RunningJob,
  { fileName, drawing }: PendingDrawing,
  choice: DrawingChoice,
): Promise<void> {
  const { plane, connect, unitScale } = choice;
  const units = resolveDrawingUnits(drawing, unitScale);
  // Allocated up front, because the sketch is built with this id and the selection, the camera and
  // the warnings refer to it.
  const id = documentStore.getState().allocateFeatureId("sketch");
  const name = nextFeatureName("Sketch", documentStore.getState().features);
  // A drawing on a face that is seen from its other side would read backwards. In the tests the
  // plate's first corner lies at x = 0 on a top face, and at x = 40 on a bottom one.
  const isMirrored = plane.kind === "face" && isFaceSeenMirrored(plane.face.signature.normal);
  const entities = isMirrored ? mirrorDrawingEntities(drawing.entities) : drawing.entities;
  // Only the entities go along; what was skipped and warned of stays here for the report.
  const step = { id, name, plane, drawing: { entities }, scaleToMm: units.scale, connect };
  const { feature, stats, gapLines } = await importWorkerClient().drawSketch(step);
  // Nothing has been added yet, so the document stays as it was.
  if (!job.isCurrent()) return;
  const sketch = { kind: "sketchProfile", featureId: id } as const;
  // False means that the step is not in the document. When it is there but the job is over, the
  // step stays, while the view is not moved and nothing is reported.
  if (!(await addImportStep(job, feature, [sketch])) || !job.isCurrent()) return;
  // "Fit all" sees only bodies, and drawings often lie far from the origin.
  const bodies = visibleBodies(documentStore.getState()).map((body) => ({ kind: "body", bodyId: body.id }) as const);
  sendCameraCommand({ kind: "fitItems", items: [sketch, ...bodies] });

  const { curves, points, connected, approximated } = stats;
  const summary = `${countLabel(curves, "curve")} and ${countLabel(points, "point")} in "${name}"; ${countLabel(connected, "end point")} connected. Units: ${units.label}.`;
  // Can be read only now, as `addImportStep` has waited for the evaluation of the step.
  const warning = documentStore.getState().evaluation.warnings[id];
  const remarks = [
    ...(approximated > 0 ? [`${approximated} rational or periodic spline(s) were approximated by fit splines.`] : []),
    ...gapLines,
    ...skippedLines(drawing),
    ...drawing.warnings,
    ...(warning === undefined ? [] : [warning]),
  ];
  // A drawing without units gets the report even if there are no other remarks, so that the scale
  // in the summary is seen.
  if (remarks.length > 0 || units.source === "unitless") reportWarning(`Imported "${fileName}"`, [summary, ...remarks]);
  else notify(summary);
}
