/*
 * Shows one measurement as a readout with a row for each value, for the current selection as well
 * as for pins. Each row can copy its value and, where measureAsCheck finds a fitting check, add it
 * with the range proposed. The refs are passed down to the rows because a value alone doesn't tell
 * what it was measured on.
 */
import Copy from "lucide-react/icons/copy";
import ListPlus from "lucide-react/icons/list-plus";
import type { ReactNode } from "react";

import { IconButton } from "#interface/kit/buttons/icon-button.tsx";
import { useLengthUnit } from "#interface/kit/fields/use-length-unit.ts";
import { Readout, ReadoutRow } from "#interface/kit/panels/readout-row.tsx";
import { DelayedSpinner } from "#interface/kit/status/spinner.tsx";

import type { MeasureRef } from "../measurement/measure-ref.ts";
import type { Measurement, MeasurementValue } from "../measurement/measurement.ts";

import { addAndEditCheck } from "./add-check.ts";
import { measureAsCheck } from "./as-check.ts";
import { copyToClipboard } from "./copy-to-clipboard.ts";
import { formatMeasurementValue } from "./format-value.ts";

interface MeasurementCardProps {
  readonly measurement: Measurement;
  readonly refs: readonly MeasureRef[];
  /** Without the secondary values. */
  readonly brief?: boolean;
  /** Buttons beside the title. */
  readonly children?: ReactNode;
}

export function MeasurementCard({ measurement, refs, brief = false, children }: MeasurementCardProps): ReactNode {
  const { title, subject, values, note, pending } = measurement;
  // Values known so far are shown while the exact distance is still being worked out.
  const status = pending && (
    <>
      <DelayedSpinner size="small" /> exact distance…
    </>
  );
  // Rows are keyed by label, so labels must be unique within a measurement.
  return (
    <Readout title={title} status={status} actions={children} lines={[subject, note ?? ""]}>
      {values.map((value) => !(brief && value.secondary) && <ValueRow key={value.label} value={value} refs={refs} />)}
    </Readout>
  );
}

interface ValueRowProps {
  readonly value: MeasurementValue;
  readonly refs: readonly MeasureRef[];
}

function ValueRow({ value, refs }: ValueRowProps): ReactNode {
  const { label, approx, secondary } = value;
  // The very text shown is what gets copied, with its unit and any "≈ ".
  const text = formatMeasurementValue(value, useLengthUnit());
  // Worked out on each render from the unrounded value, not from the text, so the display unit has
  // no effect on the range.
  const check = measureAsCheck(refs, value);
  return (
    <ReadoutRow label={label} tag={approx && "approx."} value={text} subdued={secondary}>
      <IconButton icon={Copy} label={`Copy ${label}`} onClick={() => void copyToClipboard(text)} />
      {check && (
        <IconButton
          icon={ListPlus}
          label={`Add ${label} as check`}
          tip="Add as check: keep this value within a range"
          onClick={() => addAndEditCheck(check.kind, check.params)}
        />
      )}
    </ReadoutRow>
  );
}
