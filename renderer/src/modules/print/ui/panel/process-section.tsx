/*
 * Lets the user choose the print process and read the limits behind it. The segments are built
 * once from the process table, and a choice goes to the store, from where it returns as the
 * process shown. The tip is put together anew for the process in force.
 */
import Info from "lucide-react/icons/info";
import type { ReactNode } from "react";

import { IconButton } from "#interface/kit/buttons/icon-button.tsx";
import { SegmentedControl } from "#interface/kit/choices/segmented-control.tsx";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import { ReadoutSection } from "#interface/kit/panels/readout-row.tsx";

import {
  FDM_THRESHOLDS_SOURCE,
  printProcessById,
  printProcesses,
  toleranceText,
  type PrintProcess,
  type PrintProcessId,
} from "../../settings/print-processes.ts";
import { setProcess } from "../../store/print-mode.ts";

/**
 * The short label is what fits in the segment; the description is its accessible name.
 */
const SEGMENTS = printProcesses.map(({ id, label, description }) => ({
  value: id,
  label: id === "pbf" ? "Metal" : label,
  ariaLabel: description,
}));

/**
 * Builds the tip line by line. Lines that don't apply to the process come out as false or empty
 * and are filtered before joining, so they leave no blank line.
 */
function processLimitsText({ id, description, limits, tolerance, thresholds }: PrintProcess): string {
  // The angle and the bridge length may be missing for a process, while the walls, hole and
  // feature are read without a check.
  const {
    selfSupportingDeg: angle,
    minSupportedWallMm,
    minUnsupportedWallMm,
    minHoleMm,
    minFeatureMm,
    maxBridgeMm,
  } = limits;
  // Limits are stored from the horizontal, but overhangs are given from the vertical, hence the
  // 90° complement: self-supporting from 50° means an overhang of up to 40°.
  return [
    description,
    angle
      ? `Self-supporting ≥ ${angle.value}° from horizontal (overhang ${90 - angle.value}° from vertical)`
      : "No supports: the powder carries every face",
    `Min. wall ${minSupportedWallMm.value} mm supported, ${minUnsupportedWallMm.value} mm unsupported`,
    `Min. hole Ø${minHoleMm.value} mm · min. feature ${minFeatureMm.value} mm`,
    maxBridgeMm && `Max. bridge ${maxBridgeMm.value} mm (not measured)`,
    `Tolerance ${toleranceText(tolerance)}`,
    `Source: ${minSupportedWallMm.source}; tolerance: ${tolerance.source}`,
    id === "fdm" &&
      `Thresholds used: ${thresholds.minWallMm} mm wall, Ø${thresholds.minHoleMm} mm hole, Ø${thresholds.minPinMm} mm pin (${FDM_THRESHOLDS_SOURCE})`,
  ]
    .filter(Boolean)
    .join("\n");
}

export const PrintProcessSection = ({ process }: { readonly process: PrintProcessId }): ReactNode => (
  <>
    <ReadoutSection title="Process">
      <IconButton icon={Info} label="Process limits and sources" tip={processLimitsText(printProcessById[process])} />
    </ReadoutSection>
    <div className={rightStackClasses.stack} data-tight="">
      <SegmentedControl fill aria-label="Print process" value={process} options={SEGMENTS} onChange={setProcess} />
    </div>
  </>
);
