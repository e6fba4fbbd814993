/*
 * Turns the summary of a slice into the lines that the dialogs, the card and the notices show. A
 * value that the summary lacks is null; its part then becomes false and is left out together with
 * its separator.
 */
import { formatPrintTime } from "#foundation/basics/text/print-time.ts";
import { isString } from "#foundation/basics/values/value-tests.ts";
import type { SliceSummary } from "#interface/host/slicer-bridge.ts";

import type { SliceDialogChoice } from "./slice-choice.ts";

/**
 * Parts that aren't strings drop out: "A", false and "B" give "A · B" with that separator.
 */
const joined = (separator: string, ...parts: readonly unknown[]): string => parts.filter(isString).join(separator);

/** Such as "Sliced: 1 h 42 m · 23.1 g PLA". */
export function sliceSummaryLine({ printSeconds, filamentGrams, filamentType }: SliceSummary): string {
  const time = printSeconds !== null && formatPrintTime(printSeconds);
  // 23.14 grams of PLA give "23.1 g PLA", and without a type just "23.1 g".
  const filament = filamentGrams !== null && joined(" ", `${filamentGrams.toFixed(1)} g`, filamentType);
  return `Sliced: ${joined(" · ", time, filament) || "done"}`;
}

/** What the G-code says that it is for. */
export function sliceFactsLine(summary: SliceSummary): string {
  const { printerModel, nozzleDiameterMm, filamentType, layerHeightMm, filamentMm } = summary;
  const { nozzleTemperatureC: nozzle, bedTemperatureC: bed } = summary;
  // The inner join has no separator of its own: PLA with 220 and 60 gives "PLA 220 °C, bed 60 °C".
  // Without a filament type the temperatures are left out as well. A length of 7730 mm reads "7.73
  // m filament".
  return joined(
    " · ",
    printerModel !== null && `Printer ${printerModel}`,
    nozzleDiameterMm !== null && `Nozzle ${nozzleDiameterMm} mm`,
    filamentType !== null &&
      joined("", filamentType, nozzle !== null && ` ${nozzle} °C`, bed !== null && `, bed ${bed} °C`),
    layerHeightMm !== null && `Layer ${layerHeightMm} mm`,
    filamentMm !== null && `${(filamentMm / 1000).toFixed(2)} m filament`,
  );
}

/** The presets that the G-code names in the place of the chosen ones. */
export const presetMismatches = (summary: SliceSummary, choice: SliceDialogChoice): readonly string[] =>
  (["printer", "process", "filament"] as const).flatMap((kind) => {
    // A preset that the G-code doesn't name is no mismatch, as there is nothing to compare.
    const named = summary[`${kind}Preset`];
    return named && named !== choice[kind] ? [`${kind} “${named}”`] : [];
  });
