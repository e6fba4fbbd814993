/*
 * Turns a STEP or IGES file into one feature that carries the bytes as base64, has it added to the
 * document, and then files the bodies that came of it. The feature id ties the flow together: it
 * is allocated first and later picks the new bodies and the warning out of the evaluation. The job
 * is checked again after waits, since it may have been cancelled or replaced meanwhile.
 */
import { bytesToBase64 } from "#foundation/basics/bytes/base64.ts";
import { countText } from "#foundation/basics/text/count-text.ts";
import { createImportStepFeature } from "#foundation/model/feature-kinds/document/create-import-step.ts";
import { IGES_UNAVAILABLE_HINT } from "#kernel/exchange/iges-support.ts";
import { sendCameraCommand } from "#store/camera-channel.ts";
import { isToolRunning } from "#store/commands/command-availability.ts";
import { documentStore } from "#store/document/document-store.ts";
import { nextFeatureName } from "#store/document/feature-ids.ts";
import { fileImportedBodies } from "#store/imports/items-filing.ts";

import { waitForKernelCapabilities } from "../interop-kernel.ts";

import { addImportStep } from "./add-import-step.ts";
import type { RunningJob } from "./import-job.ts";
import { reportDone } from "./reports.ts";

/** The whole file becomes one step, which the kernel reads. Answers whether it was imported. */
export async function importStepFile(
  job: RunningJob,
  fileName: string,
  bytes: Uint8Array,
  format: "step" | "iges",
): Promise<boolean> {
  job.update({ detail: "Building geometry" });
  // STEP doesn't wait for the capabilities. IGES waits for a kernel that is still loading, and
  // null capabilities count as not readable.
  const isReadable = format === "step" || (await waitForKernelCapabilities())?.igesRead === true;
  if (!job.isCurrent()) return false;
  if (!isReadable) throw new Error(IGES_UNAVAILABLE_HINT);
  if (bytes.length === 0) throw new Error("The file is empty.");

  const { features } = documentStore.getState();
  const id = documentStore.getState().allocateFeatureId("import");
  const name = nextFeatureName("Import", features);
  const step = createImportStepFeature({ id, name, data: bytesToBase64(bytes), fileName, format });
  if (!(await addImportStep(job, step, [{ kind: "feature", featureId: id }]))) return false;

  // Read anew after the wait, because a state taken before the step was added can't hold its
  // bodies.
  const { evaluation } = documentStore.getState();
  const bodies = evaluation.bodies.filter(({ createdBy }) => createdBy === id);
  // Comes before the job is checked: the step has been added by now, so its bodies are filed even
  // if another import has taken over. Only the selection, the view and the message are then left
  // out.
  fileImportedBodies(bodies);
  if (!job.isCurrent()) return false;
  // Whoever has begun a sketch or a tool meanwhile keeps the view and the selection for that.
  if (!isToolRunning(documentStore.getState())) {
    documentStore.getState().setSelection(bodies.map((body) => ({ kind: "body", bodyId: body.id })));
    sendCameraCommand({ kind: "fitAll" });
  }
  // Counts distinct paths, without their parents: bodies in A, A/B and A again and one without a
  // path make two folders.
  const folders = new Set(bodies.map(({ itemPath = [] }) => itemPath.join("/")).filter((path) => path !== "")).size;
  const into = folders > 0 ? ` into ${countText(folders, "Items folder")}` : "";
  const message = `Imported ${countText(bodies.length, "part")}${into} (one History step).`;
  reportDone(`Imported "${fileName}"`, message, [evaluation.warnings[id]]);
  return true;
}
