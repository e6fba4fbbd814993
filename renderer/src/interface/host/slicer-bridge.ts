/** What was asked for, or one sentence for the user. */
export type Answer<Fields extends object = object, More extends object = object> =
  | ({ readonly ok: true } & Fields)
  | ({ readonly ok: false; readonly error: string } & More);

export interface SlicerEntry {
  /** "detected:" and the kind, or "user:" and a number. */
  readonly id: string;
  readonly name: string;
  /** Whatever the user added is "custom". */
  readonly kind: "bambu" | "orca" | "prusa" | "cura" | "custom";
  readonly path: string;
  readonly source: "detected" | "user";
}

export interface SlicerList {
  readonly slicers: readonly (SlicerEntry & { readonly available: boolean })[];
  readonly defaultId: string | null;
  readonly platform: string;
}

/** The page names slicers and slices by their ids, never by a path. */
export interface SlicersBridge {
  list(): Promise<SlicerList>;
  /** Has the user choose a program; `error` says why it was refused. */
  add(): Promise<SlicerList & { readonly error: string | null }>;
  remove(id: string): Promise<SlicerList>;
  setDefault(id: string): Promise<SlicerList>;
  /** Starts the slicer with a 3MF file. */
  open(
    id: string,
    bytes: Uint8Array,
    projectName: string,
  ): Promise<Answer<{ readonly path: string; readonly slicer: string }>>;
  /** Ends a running slice, which then answers that it failed. */
  stopSlicing(): Promise<void>;
  readonly orca?: OrcaAccess;
}

/** Slices with the user's own OrcaSlicer, without its window. */
export interface OrcaAccess {
  status(): Promise<OrcaStatus>;
  /** The printers, or what is made for one of them. */
  presets(printer: string | null): Promise<Answer<OrcaPresetLists>>;
  /** `log` is the end of what OrcaSlicer printed. */
  slice(
    bytes: Uint8Array,
    projectName: string,
    choice: OrcaSliceChoice,
  ): Promise<Answer<OrcaSlice, { readonly log?: string }>>;
  bambuConnect(sliceId: string): Promise<Answer<{ readonly url: string }>>;
}

export interface OrcaStatus {
  readonly available: boolean;
  readonly path: string | null;
  readonly reason: string | null;
}

export interface OrcaPresetInfo {
  readonly name: string;
  readonly kind: "machine" | "process" | "filament";
  /** The user's own, one that OrcaSlicer has set up for them, or one of its installation. */
  readonly origin: "user" | "system" | "app";
  readonly vendor: string | null;
}

export interface OrcaPrinterPresets {
  /** The name of OrcaSlicer's own preset that the printer's derives from. */
  readonly printerSystem: string;
  readonly processes: readonly OrcaPresetInfo[];
  readonly filaments: readonly OrcaPresetInfo[];
}

export type OrcaPresetLists =
  | { readonly printers: readonly OrcaPresetInfo[] }
  | ({ readonly printer: string } & OrcaPrinterPresets);

/** Names of presets; one filament for each extruder or slot. */
export interface OrcaSliceChoice {
  readonly printer: string;
  readonly process: string;
  readonly filaments: readonly string[];
}

export interface OrcaSlice {
  readonly sliceId: string;
  readonly slicedName: string;
  readonly summary: SliceSummary;
  readonly ms: number;
  /** Only without a window. */
  readonly slicedPath?: string;
}

/** What the G-code says; time and filament are those of all plates. */
export interface SliceSummary {
  readonly printerModel: string | null;
  readonly printerPreset: string | null;
  readonly processPreset: string | null;
  readonly filamentPreset: string | null;
  readonly nozzleDiameterMm: number | null;
  readonly filamentType: string | null;
  readonly nozzleTemperatureC: number | null;
  readonly bedTemperatureC: number | null;
  readonly layerHeightMm: number | null;
  readonly printTimeText: string | null;
  readonly printSeconds: number | null;
  readonly filamentGrams: number | null;
  readonly filamentMm: number | null;
  readonly filamentCm3: number | null;
}
