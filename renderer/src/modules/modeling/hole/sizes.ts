import { round3 } from "#foundation/basics/math/round3.ts";
import { COUNTERSINK_ANGLE, type HoleFeature } from "#foundation/model/feature-kinds/modeling/hole.ts";

/** In millimetres: clearances of ISO 273, counterbores of DIN 974-1, countersinks of ISO 15065. */
export const HOLE_SIZES = [
  size("M2", [2.2, 2.4, 2.6], 1.6, [4.3, 2.4], 4.4),
  size("M2.5", [2.7, 2.9, 3.1], 2.05, [5, 2.9], 5.5),
  size("M3", [3.2, 3.4, 3.6], 2.5, [6.5, 3.4], 6.3),
  size("M4", [4.3, 4.5, 4.8], 3.3, [8, 4.4], 9.4),
  size("M5", [5.3, 5.5, 5.8], 4.2, [10, 5.4], 10.4),
  size("M6", [6.4, 6.6, 7], 5, [11, 6.4], 12.6),
  size("M8", [8.4, 9, 10], 6.8, [15, 8.4], 17.3),
  size("M10", [10.5, 11, 12], 8.5, [18, 10.4], 20),
];

function size(
  thread: string,
  [clearanceFine, clearanceNormal, clearanceCoarse]: readonly [number, number, number],
  tapDrill: number,
  [counterboreDiameter, counterboreDepth]: readonly [number, number],
  countersinkDiameter: number,
) {
  const diameters = { clearanceFine, clearanceNormal, clearanceCoarse, tapDrill };
  return { thread, ...diameters, counterboreDiameter, counterboreDepth, countersinkDiameter } as const;
}

export const DEFAULT_HOLE_SIZE = "M3";

/** Of a printed pin in a printed hole; the allowance is added to the pin's diameter. */
export const PRINTED_FITS = {
  "fit:press": { label: "press fit", allowance: 0 },
  "fit:snug": { label: "snug fit", allowance: 0.1 },
  "fit:clearance": { label: "clearance fit", allowance: 0.2 },
  "fit:loose": { label: "loose fit", allowance: 0.4 },
} as const;

const COLUMN_LABELS = {
  clearanceFine: "clearance (close)",
  clearanceNormal: "clearance (normal)",
  clearanceCoarse: "clearance (loose)",
  tapDrill: "tap drill",
} as const;

type PrintedFit = keyof typeof PRINTED_FITS;

/** What sets the diameter: a column of the table, a printed fit, or the user. */
export type HoleSizing = keyof typeof COLUMN_LABELS | PrintedFit | "custom";

const isPrintedFit = (sizing: HoleSizing): sizing is PrintedFit => Object.hasOwn(PRINTED_FITS, sizing);

export type HoleType = HoleFeature["holeType"];

export const HOLE_TYPE_LABELS: Readonly<Record<HoleType, string>> = {
  simple: "Simple",
  counterbore: "Counterbore",
  countersink: "Countersink",
};

export const HOLE_EXTENT_LABELS = { through: "Through all", blind: "Blind" } as const;

/** A hole that becomes blind gets a depth to start from. */
export const holeExtent = (kind: keyof typeof HOLE_EXTENT_LABELS, diameter: number): HoleFeature["extent"] =>
  kind === "blind" ? { kind, depth: Math.max(5, 2 * diameter) } : { kind };

/** The recess for a screw's head. */
export type HoleHead = Pick<
  HoleFeature,
  "counterboreDiameter" | "counterboreDepth" | "countersinkDiameter" | "countersinkAngle"
>;

const sizeOf = (thread: string) => HOLE_SIZES.find((row) => row.thread === thread);

/** For the thread's screw, and always wider than the hole. */
export function standardHead(holeType: HoleType, thread: string, diameter: number): HoleHead {
  const { counterboreDiameter = 0, counterboreDepth = 3, countersinkDiameter = 0 } = sizeOf(thread) ?? {};
  const least = round3(diameter + 1);
  switch (holeType) {
    case "simple":
      return {};
    case "counterbore":
      return { counterboreDiameter: Math.max(counterboreDiameter, least), counterboreDepth };
    case "countersink":
      return { countersinkDiameter: Math.max(countersinkDiameter, least), countersinkAngle: COUNTERSINK_ANGLE.default };
  }
}

export interface HolePreset {
  /** A thread of the table. */
  readonly size: string;
  readonly sizing: HoleSizing;
}

/** Null where the diameter is the user's own. */
export function presetDiameter({ size: thread, sizing }: HolePreset): number | null {
  const row = sizeOf(thread);
  if (!row || sizing === "custom") return null;
  return isPrintedFit(sizing) ? round3(Number(thread.slice(1)) + PRINTED_FITS[sizing].allowance) : row[sizing];
}

export function holePresetLabel({ size: thread, sizing }: HolePreset): string {
  if (sizing === "custom") return "custom size";
  return isPrintedFit(sizing)
    ? `${thread.slice(1)} mm pin, ${PRINTED_FITS[sizing].label} (printed)`
    : `${thread} ${COLUMN_LABELS[sizing]}`;
}
