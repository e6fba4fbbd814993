/*
 * Turns the unit code of an imported drawing into a factor to millimetres, with a label that tells
 * where the factor came from.
 */
import type { DisplayUnit } from "#foundation/basics/text/display-units.ts";

import type { ImportedDrawing } from "./drawing-entity.ts";

/** What $INSUNITS is in a file of that unit. */
export const insunitsCodes: Readonly<Record<DisplayUnit, number>> = { in: 1, ft: 2, mm: 4, cm: 5, m: 6 };

const INSUNITS_MM: Readonly<Record<number, number>> = {
  1: 25.4,
  2: 304.8,
  3: 1_609_344,
  4: 1,
  5: 10,
  6: 1000,
  7: 1_000_000,
  8: 0.000_025_4,
  9: 0.0254,
  10: 914.4,
  13: 0.001,
  14: 100,
  15: 10_000,
  16: 100_000,
};

const INSUNITS_NAMES: Readonly<Record<number, string>> = {
  1: "inches",
  2: "feet",
  4: "millimetres",
  5: "centimetres",
  6: "metres",
};

export interface DrawingUnits {
  /** Millimetres for each unit of the drawing. */
  readonly scale: number;
  readonly source: "override" | "file" | "unitless";
  readonly label: string;
  readonly fileUnit: string | null;
}

export function resolveDrawingUnits(
  { insunits }: Pick<ImportedDrawing, "insunits">,
  override: number | null = null,
): DrawingUnits {
  // A null code becomes 0, which the table lacks, so it ends as unitless, just as code 11 does.
  const code = insunits ?? 0;
  const scale = INSUNITS_MM[code];
  // A code may have a factor but no name: 3 gives "unit code 3".
  const fileUnit = scale === undefined ? null : (INSUNITS_NAMES[code] ?? `unit code ${code}`);
  // The override wins over the file, but fileUnit still tells what the file said: code 1 with the
  // override 10 gives scale 10 and "inches".
  if (override !== null) return { scale: override, source: "override", label: `×${override} to mm (chosen)`, fileUnit };
  if (scale !== undefined) return { scale, source: "file", label: `${fileUnit} (from the file)`, fileUnit };
  return { scale: 1, source: "unitless", label: "no unit in the file: read as millimetres", fileUnit };
}
