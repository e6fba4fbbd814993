/*
 * Turns a hole step into the rows that edit it: a sentence that sums it up, then numbers and
 * choices. The step decides which rows appear, so a depth row comes only with a plain blind
 * extent, and the head rows follow the hole type. Each edit yields a partial set of fields, and a
 * new type or extent brings along the fields that depend on it, with starting values from the size
 * table.
 */
import { formatMm } from "#foundation/basics/text/format-mm.ts";
import { COUNTERSINK_ANGLE, type HoleFeature } from "#foundation/model/feature-kinds/modeling/hole.ts";
import { stepChoice } from "#interface/history-cards/common-rows.ts";
import type { ChoiceRow, NumberRow, StepRow } from "#interface/history-cards/step-row.ts";

import {
  DEFAULT_HOLE_SIZE,
  HOLE_EXTENT_LABELS,
  HOLE_SIZES,
  HOLE_TYPE_LABELS,
  holeExtent,
  standardHead,
} from "./sizes.ts";

/**
 * A choice needs a key for every option, so "none" stands for a step without a thread; holeRows
 * turns it back into undefined.
 */
const THREAD_LABELS: Readonly<Record<string, string>> = {
  none: "None",
  ...Object.fromEntries(HOLE_SIZES.map(({ thread }) => [thread, `${thread} (label only)`])),
};

type BlindExtent = Extract<HoleFeature["extent"], { kind: "blind" }>;

/** "4 × Ø3.4 through all, counterbore Ø6.5 × 3.4 (M3 thread, cosmetic)". */
function describeHoleStep(step: HoleFeature): string {
  // The three head texts are built before holeType picks one, so the zeros give even a simple hole
  // numbers to format.
  const { placements, diameter, extent, thread, counterboreDiameter = 0, counterboreDepth = 0 } = step;
  const { countersinkDiameter = 0, countersinkAngle = COUNTERSINK_ANGLE.default } = step;
  const depth = extent.kind === "through" ? "through all" : depthText(extent);
  const head = {
    simple: "",
    counterbore: `, counterbore Ø${formatMm(counterboreDiameter)} × ${formatMm(counterboreDepth)}`,
    countersink: `, countersink Ø${formatMm(countersinkDiameter)} ${formatMm(countersinkAngle)}°`,
  }[step.holeType];
  return `${placements.length} × Ø${formatMm(diameter)} ${depth}${head}${thread ? ` (${thread} thread, cosmetic)` : ""}`;
}

const depthText = ({ depth, throughWall }: BlindExtent): string =>
  throughWall ? "through one wall" : `${formatMm(depth)} mm deep`;

export function holeRows(step: HoleFeature): readonly StepRow[] {
  const { diameter, extent, preset, thread } = step;
  return [
    { note: describeHoleStep(step) },
    ...(preset ? [{ note: `Preset: ${preset}` }] : []),
    { label: "Diameter", unit: "mm", value: diameter, field: "diameter", also: { preset: undefined } },
    ...(extent.kind === "blind" && !extent.throughWall ? [depthRow(extent.depth)] : []),
    stepChoice(step, {
      label: "Type",
      purpose: "hole type",
      value: step.holeType,
      labels: HOLE_TYPE_LABELS,
      // The head follows the new type at once. An M3 thread at Ø3.4 gives a counterbore of
      // max(6.5, 4.4) = 6.5; a Ø10 hole without a thread takes the M3 row but gets 11, from
      // diameter + 1.
      choose: (holeType) => ({ holeType, ...standardHead(holeType, thread ?? DEFAULT_HOLE_SIZE, diameter) }),
    }),
    extentRow(step),
    ...headRows(step),
    stepChoice(step, {
      label: "Cosmetic thread",
      purpose: "cosmetic thread",
      value: thread ?? "none",
      labels: THREAD_LABELS,
      choose: (size) => ({ thread: size === "none" ? undefined : size }),
    }),
  ];
}

function extentRow(step: HoleFeature): ChoiceRow {
  const { diameter, extent } = step;
  const row = { label: "Extent", purpose: "extent" };
  if (extent.kind === "through" || !extent.throughWall) {
    // Choosing blind starts from max(5, 2 × diameter): Ø3.4 gives 6.8 mm, Ø2 gives 5.
    const choose = (kind: HoleFeature["extent"]["kind"]) => ({ extent: holeExtent(kind, diameter) });
    return stepChoice(step, { ...row, value: extent.kind, labels: HOLE_EXTENT_LABELS, choose });
  }
  // Recognised holes have it; it can't be chosen for others.
  return stepChoice(step, {
    ...row,
    value: "wall",
    labels: { ...HOLE_EXTENT_LABELS, wall: "Through one wall" },
    // Choosing "wall" again patches nothing, so the recognised extent stays. Any other choice
    // replaces the whole extent and with it throughWall, after which this option is no longer
    // offered.
    choose: (kind) => (kind === "wall" ? {} : { extent: holeExtent(kind, diameter) }),
  });
}

const depthRow = (value: number): NumberRow => ({
  label: "Depth",
  unit: "mm",
  value,
  // Replaces the whole extent, which is sound because the row is shown only when throughWall isn't
  // set.
  patch: (depth) => ({ extent: { kind: "blind", depth } }),
});

function headRows(step: HoleFeature): readonly NumberRow[] {
  const row = (label: string, field: `counter${"bore" | "sink"}Diameter` | "counterboreDepth"): NumberRow => ({
    label,
    unit: "mm",
    value: step[field] ?? 0,
    patch: (value) => ({ [field]: value }),
  });
  switch (step.holeType) {
    case "simple":
      return [];
    case "counterbore":
      return [row("Counterbore Ø", "counterboreDiameter"), row("Counterbore depth", "counterboreDepth")];
    case "countersink":
      return [
        row("Countersink Ø", "countersinkDiameter"),
        {
          label: "Countersink angle",
          unit: "°",
          value: step.countersinkAngle ?? COUNTERSINK_ANGLE.default,
          patch: (countersinkAngle) => ({ countersinkAngle }),
        },
      ];
  }
}
