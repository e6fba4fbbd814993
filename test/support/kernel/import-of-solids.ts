/*
 * Writes the solids into one STEP file with the CAD library's writer and wraps its bytes as an
 * Import step.
 */
import type { ImportStepFeature } from "#foundation/model/feature-kinds/document/imports.ts";
import { writtenFile } from "#kernel/library/memory-files.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";

import { importOf } from "./import-steps.ts";
import { emptyModel } from "./kernel-context.ts";

/** The Import step of a STEP file that holds the solids. */
export function importOfSolids(...solids: readonly TopoDS_Shape[]): ImportStepFeature {
  const { oc } = emptyModel().context;
  const writer = new oc.STEPControl_Writer();
  for (const solid of solids) writer.Transfer(solid, "STEPControl_AsIs", true, new oc.Message_ProgressRange());
  // The name also sets the format: importOf finds no .igs or .iges at its end and picks "step".
  return importOf("plate.step", writtenFile(oc.FS, (path) => writer.Write(path) === "IFSelect_RetDone") ?? undefined);
}
