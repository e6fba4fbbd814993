/*
 * Imports a mesh file as reference meshes: the import worker parses the bytes, the result is filed
 * in the document, the view is fitted, and a summary follows as a notice or, if the parser left
 * warnings, as a report. The unit question comes after the filing because it refers to the meshes
 * by their ids.
 */
import { countText, formatCount } from "#foundation/basics/text/count-text.ts";
import { sendCameraCommand } from "#store/camera-channel.ts";
import { documentStore } from "#store/document/document-store.ts";
import { addReferenceMeshes } from "#store/imports/items-filing.ts";
import { notify } from "#store/notices.ts";

import { importWorkerClient } from "../import-worker/client.ts";

import { requireNoLease } from "./add-import-step.ts";
import type { RunningJob } from "./import-job.ts";
import { createReferenceMeshes, guessMeshUnit } from "./reference-meshes.ts";
import { reportWarning } from "./reports.ts";
import { offerUnit } from "./unit-question.ts";

/** Answers whether it was imported. */
export async function importMeshFile(job: RunningJob, fileName: string, bytes: Uint8Array): Promise<boolean> {
  const onProgress = (fraction: number): void => job.update({ fraction, detail: "Reading triangles" });
  const file = await importWorkerClient().parseMesh(bytes, fileName, onProgress);
  // Stands before the first change to the document, so a job cancelled during the parse files
  // nothing.
  if (!job.isCurrent()) return false;
  // Asked after the wait for the worker, so that it judges the document as it is when the meshes
  // are filed.
  requireNoLease();
  const filed = createReferenceMeshes(file, fileName);
  const problem = addReferenceMeshes(documentStore, filed);
  if (problem !== undefined) throw new Error(problem);
  sendCameraCommand({ kind: "fitAll" });

  const hint = guessMeshUnit(file);
  if (hint) offerUnit({ meshIds: filed.map(({ mesh }) => mesh.id), hint });
  const triangles = file.objects.reduce((sum, { mesh }) => sum + mesh.triangleCount, 0);
  const summary = `${countText(filed.length, "reference mesh", "reference meshes")}, ${formatCount(triangles)} triangles.`;
  if (file.warnings.length > 0) reportWarning(`Imported "${fileName}"`, [summary, ...file.warnings]);
  else notify(`Imported ${summary}`);
  return true;
}
