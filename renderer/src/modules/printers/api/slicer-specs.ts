/*
 * Describes the slicer API methods to their callers: parameters, results and the rules for using
 * them. The handlers are joined to these specs in the method table, so a change to a parameter or
 * result there needs the same change here. The texts are what an agent reads to decide on a call.
 */
import {
  idListSchema,
  listSchema,
  nonEmptyStringSchema as text,
  objectSchema,
  readScopeSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import type { ApiMethodSpec } from "#store/api/api-contribution.ts";
import { QUERY } from "#store/api/method-kinds.ts";

/**
 * The description comes after the spread so that it is the one that counts. The handlers ignore
 * this parameter where there is a window.
 */
const orcaPath = {
  ...text,
  description:
    "Headless only: the OrcaSlicer executable (orca-slicer.exe). The app uses the OrcaSlicer it detected or the user added under Slicers….",
};
const profiles = {
  ...listSchema(text),
  description: "Headless only: more OrcaSlicer preset folders, searched before the install’s.",
};

/**
 * No parameter is required: an empty call lists the printers, and a second call with one of them
 * as `printer` lists what fits it.
 */
export const PRESETS_SPEC: ApiMethodSpec = {
  ...QUERY,
  summary:
    "The presets of the user’s own OrcaSlicer install (never bundled; decision D3): without `printer` the printer presets (the user’s own first), with `printer` the process and filament presets made for it. Pick from these; never invent a preset (a wrong bed size or temperature can damage the printer).",
  params: objectSchema({ printer: text, match: text, orcaPath, profiles }),
  result:
    "{printers: [{name, origin: user|system|app, vendor}]} | {printer, printerSystem, processes: [...], filaments: [...]}",
};

/**
 * Only printer and process are required. The schema can't say here that one of `filament` and
 * `filaments` is needed, so the handler checks that and answers with a hint.
 */
export const SLICE_SPEC: ApiMethodSpec = {
  ...QUERY,
  summary:
    "Slices the bodies (default: all) with the user’s OrcaSlicer and the given presets (completed from the install at run time: parents merged, the process and filament made compatible), headless. Returns the print time, filament used and what the G-code footer says (printer, nozzle, filament, temperatures) plus `mismatches` when the footer disagrees with the choice — check it before printing. Desktop app or headless with orcaPath; the web app cannot start programs (unsupported).",
  params: objectSchema(
    {
      printer: text,
      process: text,
      filament: text,
      filaments: { ...listSchema(text, 1), maxItems: 16 },
      bodyIds: idListSchema,
      orcaPath,
      profiles,
      scope: readScopeSchema,
    },
    ["printer", "process"],
  ),
  result:
    "{sliceId, slicedName, line, printSeconds, printTime, filamentGrams, filamentType, summary: {printerModel, printerPreset, processPreset, filamentPreset, nozzleDiameterMm, nozzleTemperatureC, bedTemperatureC, layerHeightMm, printTimeText, filamentMm, filamentCm3}, mismatches: [string], ms, slicedPath? (headless)}",
};

/**
 * The target is required though there is one value, so the caller states where the slice goes. The
 * handler tests it again. Preset folders are not taken, since slicing is already done.
 */
export const SEND_SPEC: ApiMethodSpec = {
  ...QUERY,
  summary:
    'Hands a sliced file to the printer app — the only target is Bambu Connect (`target: "bambuConnect"`, Bambu Lab printers): opens the `.gcode.3mf` of `sliceId` (from slicer.slice) through its bambu-connect:// link. The user picks the printer and starts the print there; this never starts or reports a print. Tell the user to check plate, nozzle, filament/AMS mapping and to be there for the first layer. Headless returns the link without opening it.',
  params: objectSchema({ target: { enum: ["bambuConnect"] }, sliceId: text, orcaPath }, ["target", "sliceId"]),
  result: "{opened, url, checklist: [string]}",
};
