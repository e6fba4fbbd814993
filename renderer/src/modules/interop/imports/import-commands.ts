/*
 * Defines the import commands of the file menu. They differ in the file types they offer and in
 * when they are available; each then goes through `openImport`, which shows the file picker and
 * passes what was chosen to `importFiles`.
 */
import { importAcceptList } from "#foundation/formats/format-tables.ts";
import { pickFiles } from "#interface/host/file-picker.ts";
import { kernelUnavailable } from "#store/commands/command-availability.ts";
import { ENABLED, type Command } from "#store/commands/command.ts";
import { fileImporters } from "#store/imports/file-importers.ts";

import { currentKernelCapabilities, igesAvailability } from "../interop-kernel.ts";

import { importFiles } from "./import-files.ts";

/** Without file types, all that can be imported are offered, and several may be chosen. */
async function openImport(accept?: string): Promise<void> {
  // Asked for at each opening, so importers that were registered later are offered as well.
  const extensions = fileImporters().flatMap((importer) => importer.extensions);
  // While the kernel's capabilities are unknown, IGES counts as not readable.
  const all = importAcceptList(currentKernelCapabilities()?.igesRead === true, extensions);
  const files = await pickFiles(accept ?? all, accept === undefined);
  // Nothing chosen means nothing to do, and no import is begun.
  if (files.length > 0) await importFiles(files);
}

export const IMPORT_STEP: Command = {
  id: "file.importStep",
  label: "Import STEP…",
  group: "file",
  separatorBefore: true,
  keywords: ["import", "step", "cad", "assembly"],
  // A reason why the kernel can't be used comes first; without one the command is enabled.
  availability: (state) => kernelUnavailable(state) ?? ENABLED,
  // The promise is dropped, so the command is over while the picker is still open.
  run: () => void openImport(".step,.stp"),
};

export const IMPORT_STL: Command = {
  id: "file.importStl",
  label: "Import STL…",
  group: "file",
  keywords: ["import", "stl", "mesh", "scan", "reference"],
  // Enabled without asking for the kernel, unlike STEP.
  availability: () => ENABLED,
  run: () => void openImport(".stl"),
};

export const IMPORT_ANY: Command = {
  id: "file.import",
  label: "Import…",
  group: "file",
  adaptive: false,
  keywords: ["import", "open", "step", "stp", "stl", "3mf", "obj", "ply", "dxf", "mesh", "cad", "drag", "drop"],
  availability: () => ENABLED,
  run: () => void openImport(),
};

export const IMPORT_DRAWING: Command = {
  id: "file.importDxf",
  label: "Import DXF/DWG into Sketch…",
  group: "file",
  adaptive: false,
  keywords: ["import", "dxf", "dwg", "autocad", "drawing", "sketch", "2d", "outline", "laser"],
  availability: () => ENABLED,
  run: () => void openImport(".dxf,.dwg"),
};

export const IMPORT_IGES: Command = {
  id: "file.importIges",
  label: "Import IGES…",
  group: "file",
  adaptive: false,
  keywords: ["import", "iges", "igs", "cad"],
  // IGES has a check of its own, as not every kernel can read it.
  availability: (state) => igesAvailability(state, "read"),
  run: () => void openImport(".igs,.iges"),
};
