/*
 * Exports the selected sketch or face as a drawing file: it waits for the settled document, finds
 * the source, converts it, writes the file and offers it for saving.
 */
import { drawingExportFormats } from "#foundation/formats/drawings/drawing-formats.ts";
import { writeDrawingFile } from "#foundation/formats/drawings/write-drawing-file.ts";
import { saveExport } from "#interface/model-export/save-export.ts";
import { settledDocument } from "#store/document/settled-document.ts";

import { drawingAsSeen } from "./drawing-as-seen.ts";
import { drawingExportSource, NO_DRAWING_SOURCE } from "./drawing-source.ts";
import { exportStore, type DrawingExportSettings } from "./export-store.ts";

/** Answers whether the file was saved. */
export async function exportDrawing(settings: DrawingExportSettings, signal?: AbortSignal): Promise<boolean> {
  // Remembered before anything can fail, so a failed or cancelled export keeps the settings too.
  exportStore.setState({ drawingExportSettings: settings });
  const state = await settledDocument();
  const source = drawingExportSource(state);
  if (!source) throw new Error(NO_DRAWING_SOURCE);
  const entities = drawingAsSeen(source, state.evaluation, settings);
  if (entities.length === 0) throw new Error("There is no geometry to export.");
  const file = await writeDrawingFile(entities, { ...settings, title: source.name });
  // The writer isn't given the signal; without this check a cancelled export would still ask for a
  // place to save.
  signal?.throwIfAborted();
  return saveExport(file, source.name, { ...drawingExportFormats[settings.format], extensions: [settings.format] });
}
