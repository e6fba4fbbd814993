/*
 * Reads the times, the material and the settings of a slice out of the comments in its G-code. The
 * text at the two ends of a file goes to the parser, which collects the "name = value" lines first
 * and then picks the fields of the summary from them. Summaries of several plates can be added up
 * afterwards. What the text doesn't tell becomes null rather than zero, and adding plates relies
 * on that.
 */
import { open } from "node:fs/promises";

import { formatPrintTime } from "#foundation/basics/text/print-time.ts";

import type { SliceSummary } from "../../contract/desktop-bridge.ts";

import { BED_TEMPERATURE_KEYS } from "./bed-types.ts";

const END_BYTES = 65_536;
const UNIT_SECONDS: Readonly<Record<string, number>> = { d: 86_400, h: 3600, m: 60, s: 1 };
/**
 * Tried in this order when the file names no plate that is known.
 */
const ANY_BED = ["hot_plate_temp", "textured_plate_temp", "bed_temperature", "cool_plate_temp"];

/** Times and settings stand at the two ends of a file that may have hundreds of megabytes. */
export async function gcodeHeadAndTail(path: string): Promise<string> {
  const file = await open(path);
  try {
    const { size } = await file.stat();
    // Up to 131,072 bytes the two ends would meet or overlap, and below 65,536 the tail would
    // start before the file does.
    if (size <= 2 * END_BYTES) return await file.readFile("utf8");
    const textAt = async (position: number): Promise<string> =>
      (await file.read(Buffer.alloc(END_BYTES), 0, END_BYTES, position)).buffer.toString();
    const head = await textAt(0);
    // A number that is cut short would be taken for the whole.
    return head.slice(0, head.lastIndexOf("\n") + 1) + (await textAt(size - END_BYTES));
  } finally {
    await file.close();
  }
}

export function parseGcodeSummary(gcode: string): SliceSummary {
  const values = new Map<string, string>();
  let totalTime = "";
  for (const line of gcode.split(/\r?\n/u)) {
    if (!line.startsWith(";")) continue;
    // The last such line wins, unlike the settings below. The value stops at a semicolon, because
    // one line may hold several times.
    totalTime = /total estimated time:([^;]*)/iu.exec(line)?.[1]?.trim() ?? totalTime;
    // The name can't contain "=", so the first one parts name and value: "; filament used [g] =
    // 12.31" gives "filament used [g]" and "12.31".
    const [, name, value = ""] = /^;+\s*([A-Za-z][\w [\]().-]*)\s*=(.*)$/u.exec(line) ?? [];
    const key = name?.trim().toLowerCase();
    // The first line of a name wins, even when its value is empty.
    if (key !== undefined && !values.has(key)) values.set(key, value.trim());
  }
  // Passes over names that are absent or empty, but takes "0", which is a text with content.
  const of = (...keys: readonly string[]): string => keys.map((key) => values.get(key)).find(Boolean) ?? "";
  // A known plate is asked for its own temperature alone. With "Cool Plate" and cool_plate_temp =
  // 35, a hot_plate_temp of 55 plays no part.
  const bedKey = BED_TEMPERATURE_KEYS.get(firstText(of("curr_bed_type")));
  const time = totalTime || of("estimated printing time (normal mode)", "estimated printing time");
  return {
    printerModel: firstText(of("printer_model")),
    printerPreset: firstText(of("printer_settings_id")),
    processPreset: firstText(of("print_settings_id")),
    filamentPreset: firstText(of("filament_settings_id")),
    nozzleDiameterMm: firstNumber(of("nozzle_diameter")),
    filamentType: firstText(of("filament_type")),
    nozzleTemperatureC: firstNumber(of("nozzle_temperature")),
    bedTemperatureC: firstNumber(bedKey === undefined ? of(...ANY_BED) : of(bedKey)),
    layerHeightMm: firstNumber(of("layer_height")),
    printTimeText: time || null,
    printSeconds: parseDuration(time),
    filamentGrams: sumNumbers(of("total filament used [g]", "filament used [g]")),
    filamentMm: sumNumbers(of("filament used [mm]")),
    filamentCm3: sumNumbers(of("filament used [cm3]")),
  };
}

/** The settings of the first plate, with the time and the filament of both. */
export function addPlate(first: SliceSummary, second: SliceSummary): SliceSummary {
  // A plate without a value adds nothing: 5 and null make 5, and only two nulls make null.
  const both = (field: "printSeconds" | "filamentGrams" | "filamentMm" | "filamentCm3"): number | null =>
    total([first[field], second[field]].filter((value) => value !== null));
  const printSeconds = both("printSeconds");
  return {
    ...first,
    printTimeText: printSeconds === null ? null : formatPrintTime(printSeconds),
    printSeconds,
    filamentGrams: both("filamentGrams"),
    filamentMm: both("filamentMm"),
    filamentCm3: both("filamentCm3"),
  };
}

/** Of a list with one for each extruder: `"A";"B"` or `A;B`. */
const firstText = (value: string): string | null =>
  value.replaceAll(/^"|"$/gu, "").split(/";"|;/u, 1).join("").trim() || null;

const numbersIn = (value: string): readonly number[] => (value.match(/-?\d+(?:\.\d+)?/gu) ?? []).map(Number);
const firstNumber = (value: string): number | null => numbersIn(value)[0] ?? null;
const sumNumbers = (value: string): number | null => total(numbersIn(value));

/** Without the crumbs that adding decimals leaves. */
const total = (numbers: readonly number[]): number | null =>
  numbers.length > 0 ? Number(numbers.reduce((sum, number) => sum + number).toPrecision(12)) : null;

/**
 * Adds up each count with its unit: "1d 2h 3m 4s" is 86,400 + 7200 + 180 + 4 = 93,784. Text
 * without such a pair gives null.
 */
const parseDuration = (text: string): number | null =>
  total(
    Array.from(
      text.toLowerCase().matchAll(/(\d+(?:\.\d+)?)\s*([dhms])/gu),
      ([, count, unit = ""]) => Number(count) * (UNIT_SECONDS[unit] ?? 0),
    ),
  );
