/*
 * Holds which export dialog is open and the settings for each kind of export. Commands open a
 * dialog by its kind, and the export functions write the settings back when they start, so the
 * next dialog can begin with them.
 */
import type { DisplayUnit } from "#foundation/basics/text/display-units.ts";
import type { DrawingFormat, DwgVersion, DxfVersion } from "#foundation/formats/drawings/drawing-formats.ts";
import type { MeshFormat } from "#foundation/formats/mesh-files/mesh-formats.ts";
import type { MeshResolution } from "#foundation/formats/mesh-files/mesh-resolution.ts";
import type { ExportScope } from "#interface/model-export/export-scope.ts";
import { createStore } from "#store/observable.ts";

export interface StepExportSettings {
  readonly scope: ExportScope;
  /** One file with or without the folders of Items; or a file for each body, loose or in a ZIP. */
  readonly structure: "folders" | "flat" | "each" | "zip";
  readonly schema: "AP242" | "AP214" | "AP203";
  readonly unit: DisplayUnit;
}

export interface IgesExportSettings {
  readonly scope: ExportScope;
  readonly unit: DisplayUnit;
  readonly mode: "faces" | "brep";
}

/**
 * DXF and DWG have a version each, so changing the format loses neither choice.
 */
export interface DrawingExportSettings {
  readonly format: DrawingFormat;
  readonly unit: DisplayUnit;
  readonly version: DxfVersion;
  readonly dwgVersion: DwgVersion;
  readonly includeConstruction: boolean;
}

/**
 * These are the settings as chosen. Some combinations have no effect, and `settingsInEffect` sorts
 * them out at export.
 */
export interface ModelExportSettings {
  readonly format: MeshFormat;
  readonly scope: ExportScope;
  readonly unit: DisplayUnit;
  readonly resolution: MeshResolution;
  readonly perItem: boolean;
  /**
   * The id of a view in the open document, or null for none. It is reset when another project is
   * opened, because ids may recur there.
   */
  readonly explodeView: string | null;
  /**
   * Counts only for GLB with an existing explode view, and then overrides `perItem`.
   */
  readonly animate: boolean;
}

export type ExportDialogKind = "step" | "iges" | "drawing" | "model";

/** The open dialog, and what each exported with last. */
interface ExportState {
  /**
   * Null while no dialog is open; a single field means that two can't be open at once.
   */
  readonly dialog: ExportDialogKind | null;
  readonly stepExportSettings: StepExportSettings;
  readonly igesExportSettings: IgesExportSettings;
  readonly drawingExportSettings: DrawingExportSettings;
  readonly modelExportSettings: ModelExportSettings;
}

/**
 * The settings before the first export: everything in millimetres, and all bodies where there is a
 * scope.
 */
export const exportStore = createStore<ExportState>(() => ({
  dialog: null,
  stepExportSettings: { scope: "all", structure: "folders", schema: "AP242", unit: "mm" },
  igesExportSettings: { scope: "all", unit: "mm", mode: "faces" },
  drawingExportSettings: {
    format: "dxf",
    unit: "mm",
    version: "R2000",
    dwgVersion: "AC1032",
    includeConstruction: true,
  },
  modelExportSettings: {
    format: "stl",
    scope: "all",
    unit: "mm",
    resolution: "current",
    perItem: false,
    explodeView: null,
    animate: false,
  },
}));

/**
 * Null closes the dialog. The remembered settings aren't touched.
 */
export const showExportDialog = (dialog: ExportDialogKind | null): void => exportStore.setState({ dialog });
