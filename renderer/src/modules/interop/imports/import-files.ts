/*
 * Takes chosen files through import one by one: the name decides the format, a job shows the
 * progress, and the bytes go to the STEP, drawing or mesh importer or to one that the store knows.
 * Project files leave this path as a request to open. What the importers throw is caught here and
 * becomes a report, and when the batch stops without being cancelled or replaced, the files not
 * reached are named in a warning.
 */
import { errorText } from "#foundation/basics/text/error-text.ts";
import { quotedNames } from "#foundation/basics/text/quoted-names.ts";
import { closedFormatFor, closedFormatMessage } from "#foundation/formats/closed-formats.ts";
import { detectImportFormat, type ImportFormat } from "#foundation/formats/import-format.ts";
import { fileImporterFor } from "#store/imports/file-importers.ts";
import { notify } from "#store/notices.ts";
import { getProjectFileActions } from "#store/project-file/project-file-actions.ts";

import { ImportCancelledError } from "../import-worker/client.ts";
import { currentKernelCapabilities } from "../interop-kernel.ts";

import { readDrawingFile } from "./import-drawing.ts";
import { startJob, type RunningJob } from "./import-job.ts";
import { importMeshFile } from "./import-mesh-file.ts";
import { importStepFile } from "./import-step-file.ts";
import { couldNotImport, dismissReport, reportError } from "./reports.ts";

/**
 * One after the other, each read only when its turn comes. A failure, a question about a drawing, Cancel and a newer
 * import all end the batch.
 */
export async function importFiles(files: readonly File[]): Promise<void> {
  dismissReport();
  for (const [index, file] of files.entries()) {
    const format = detectImportFormat(file.name);
    if (format === "orvk") {
      // The text is read inside the callback, so the file isn't loaded before the open request
      // asks for it.
      getProjectFileActions()?.requestOpen(async () => ({ path: null, text: await file.text() }));
      tellOfTheRest(files.slice(index + 1));
      return;
    }
    const job = startJob(`Importing ${file.name}`, "Reading the file");
    // Stays false when the import throws, so a failure ends the job and names the remaining files
    // just as a drawing does.
    let mayGoOn = false;
    try {
      // oxlint-disable-next-line no-await-in-loop -- each file may end the batch
      mayGoOn = await importFile(job, file, format);
    } catch (error) {
      if (!(error instanceof ImportCancelledError)) reportError(couldNotImport(file.name), errorText(error));
    }
    // Whoever has cancelled it, or begun another import, knows.
    if (!job.isCurrent()) return;
    job.end();
    if (!mayGoOn) {
      tellOfTheRest(files.slice(index + 1));
      return;
    }
  }
}

function tellOfTheRest(files: readonly File[]): void {
  if (files.length > 0) notify(`Not imported yet: ${quotedNames(files.map(({ name }) => name))}.`, "warning");
}

/** Answers whether the next file may follow. */
async function importFile(job: RunningJob, file: File, format: Exclude<ImportFormat, "orvk"> | null): Promise<boolean> {
  const { name } = file;
  const importer = fileImporterFor(name);
  // Refused before the bytes are read, so an unsupported file costs no loading however large it
  // is.
  if (format === null && !importer) throw new Error(unsupportedMessage(name));
  const bytes = new Uint8Array(await file.arrayBuffer());
  // The job may have been cancelled or replaced during the read. The caller checks the job before
  // it looks at this answer, so false raises no warning then.
  if (!job.isCurrent()) return false;

  if (format === "step" || format === "iges") return importStepFile(job, name, bytes, format);
  // A drawing answers false even when it was read well: of a.stl, b.dxf and c.stl, the batch stops
  // after b.dxf and c.stl is named as not imported yet.
  if (format === "dxf" || format === "dwg") return readDrawingFile(job, name, bytes, format).then(() => false);
  if (format !== null) return importMeshFile(job, name, bytes);
  // These importers hand back a problem as text, and undefined means success. Throwing the text
  // brings it to the same report as other failures.
  const problem = await importer?.importFile({ name, bytes });
  if (problem !== undefined) throw new Error(problem);
  return true;
}

function unsupportedMessage(fileName: string): string {
  const closed = closedFormatFor(fileName);
  if (closed) return closedFormatMessage(fileName, closed);
  // Capabilities are null until the kernel reports them, and IGES is then left out of the list.
  const iges = currentKernelCapabilities()?.igesRead ? "IGES, " : "";
  return `Unsupported file type. Import takes STEP, ${iges}STL, 3MF, OBJ, DXF, DWG, images, PDF and VovaroVAD projects (.orvk).`;
}
