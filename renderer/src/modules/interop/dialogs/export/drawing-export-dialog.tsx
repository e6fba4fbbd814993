/*
 * Shows the dialog that exports a sketch or the outline of a face as a drawing. The document state
 * decides what is drawn, and with it the line that names the source, whether the export can start
 * and whether construction geometry is offered. The settings start from those in the export store,
 * are changed through `control`, and go to `exportDrawing` together with a signal to stop. Its
 * answer decides whether a notice is given.
 */
import type { ReactNode } from "react";

import { DRAWING_FORMATS, drawingExportFormats, dwgVersions } from "#foundation/formats/drawings/drawing-formats.ts";
import { Checkbox } from "#interface/kit/choices/checkbox.tsx";
import { ChoiceRow } from "#interface/kit/choices/choice-row.tsx";
import { notifyExported } from "#interface/model-export/notify-exported.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { documentStore } from "#store/document/document-store.ts";
import { notify } from "#store/notices.ts";
import { useSelected } from "#store/use-selected.ts";

import { drawingExportSource, NO_DRAWING_SOURCE } from "../../exports/drawing-source.ts";
import { exportDrawing } from "../../exports/export-drawing.ts";
import { exportStore } from "../../exports/export-store.ts";

import { UnitRow } from "./choice-rows.tsx";
import { ExportDialog } from "./export-dialog.tsx";
import { useSettings } from "./use-settings.ts";

/**
 * These lists depend on no setting, so they are built once and not at each rendering.
 */
const FORMATS = DRAWING_FORMATS.map((value) => ({ value, label: drawingExportFormats[value].label }));
const DWG_VERSIONS = dwgVersions.map(({ id, label }) => ({ value: id, label }));
const DXF_VERSIONS = [
  { value: "R2000", label: "R2000 (splines, ellipses)" },
  { value: "R12", label: "R12 (widest support)" },
] as const;

/**
 * Names what will be drawn. Without a source it gives the text that explains the disabled Export
 * button.
 */
function sourceLine(state: DocumentState): string {
  const source = drawingExportSource(state);
  if (!source) return NO_DRAWING_SOURCE;
  return source.kind === "sketch" ? `Sketch "${source.name}"` : `Face of "${source.body.name}"`;
}

export function DrawingExportDialog(): ReactNode {
  const [settings, control] = useSettings(() => exportStore.getState().drawingExportSettings);
  // Undefined means that there is no source, which disables the export; `sketch` also brings the
  // checkbox for construction geometry.
  const kind = useSelected(documentStore, (state) => drawingExportSource(state)?.kind);
  const line = useSelected(documentStore, sourceLine);
  const { format } = settings;
  // Answers whether a file was saved. After false, as when the user cancels the save, no notice is
  // given and the dialog stays open.
  const run = async (signal: AbortSignal): Promise<boolean> => {
    const saved = await exportDrawing(settings, signal);
    // A sketch is drawn as it is, whatever fails after it.
    if (saved) (kind === "sketch" ? notify : notifyExported)(`${drawingExportFormats[format].label} exported.`);
    return saved;
  };
  // Each row shows only for formats it acts on: PDF has neither version nor unit. DXF and DWG keep
  // their versions in separate settings, so changing the format doesn't carry a DXF version over
  // to DWG.
  return (
    <ExportDialog title="Export Drawing" disabled={kind === undefined} onExport={run}>
      <p>{line}</p>
      <ChoiceRow label="Format" name="Drawing format" options={FORMATS} {...control("format")} />
      {format === "dxf" && (
        <ChoiceRow label="Version" name="DXF version" options={DXF_VERSIONS} {...control("version")} />
      )}
      {format === "dwg" && (
        <ChoiceRow label="Version" name="DWG version" options={DWG_VERSIONS} {...control("dwgVersion")} />
      )}
      {format !== "pdf" && <UnitRow name="Drawing unit" {...control("unit")} />}
      {kind === "sketch" && (
        <Checkbox
          label="Include construction geometry"
          checked={settings.includeConstruction}
          onChange={({ target }) => control("includeConstruction").onChange(target.checked)}
        />
      )}
    </ExportDialog>
  );
}
