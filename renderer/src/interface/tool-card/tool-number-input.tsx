/*
 * Shows a number as editable text and reports what is typed back through `onCommit`. The value is
 * formatted for display, in the chosen length unit when `unit` is "mm", then handed to the text
 * entry hook, whose `commit` reads the text back, rounds it if asked, limits it and passes on a
 * real change.
 */
import type { ReactNode } from "react";

import { formatUnitNumber } from "#foundation/basics/text/display-units.ts";
import { TextField } from "#interface/kit/fields/field.tsx";
import { fieldUnit, formatRounded, typedValue } from "#interface/kit/fields/number-text.ts";
import { useTextEntry } from "#interface/kit/fields/text-entry.ts";
import { NO_NUMBER } from "#interface/kit/fields/unit-value-field.tsx";
import { useLengthUnit } from "#interface/kit/fields/use-length-unit.ts";

interface ToolNumberInputProps {
  readonly value: number;
  readonly unit: string;
  readonly onCommit: (value: number) => void;
  readonly min?: number | undefined;
  readonly max?: number | undefined;
  readonly integer?: boolean | undefined;
  readonly disabled?: boolean | undefined;
  readonly id?: string;
  readonly "aria-label"?: string;
}

const KEYPAD_UNITS: Readonly<Record<string, string>> = { mm: "mm in", "°": "°" };

/** A number that may be typed as arithmetic, and is brought within its limits. */
export function ToolNumberInput(props: ToolNumberInputProps): ReactNode {
  const { value, unit, onCommit, min = -Infinity, max = Infinity, integer, ...field } = props;
  const lengthUnit = useLengthUnit();
  const shown = unit === "mm" ? formatUnitNumber(value, lengthUnit) : formatRounded(value);
  // `isRounded` holds when reading the shown text back gives another number than `value`, so the
  // text alone doesn't carry the exact value.
  const { input, problem } = useTextEntry({
    text: shown,
    isRounded: typedValue(shown, unit, lengthUnit) !== value,
    selectOnFocus: true,
    commit(typed) {
      const reading = typedValue(typed, unit, lengthUnit);
      if (reading === undefined) return NO_NUMBER;
      // Rounding comes before the limits: with `integer` and a max of 10, a typed 10.6 becomes 11
      // and then 10.
      const number = Math.min(max, Math.max(min, integer ? Math.round(reading) : reading));
      // Typing 12 at a max of 10 while the value is already 10 reports nothing.
      if (number !== value) onCommit(number);
      return undefined;
    },
  });
  return (
    <TextField
      inputMode="decimal"
      unit={fieldUnit(unit, lengthUnit)}
      problem={problem}
      data-ov-keypad="expression"
      data-ov-keypad-units={KEYPAD_UNITS[unit]}
      {...field}
      {...input}
    />
  );
}
