import { useId, type KeyboardEvent, type ReactNode } from "react";

import { LabelledField, TextField } from "./field.tsx";
import { fieldText, fieldUnit, stepped, typedValue } from "./number-text.ts";
import { useTextEntry } from "./text-entry.ts";
import { useLengthUnit } from "./use-length-unit.ts";

export const NO_NUMBER = "Enter a number or a +-*/ expression.";

interface UnitValueFieldProps {
  readonly label: string;
  /** Where the label alone says too little. */
  readonly ariaLabel?: string;
  readonly value: number;
  /** Millimetres are shown and typed in the user's unit. */
  readonly unit: string;
  readonly onCommit: (value: number) => void;
  /** Says why a number can't be taken. */
  readonly refuse?: ((value: number) => string | undefined) | undefined;
  readonly precision?: number;
  /** How far an arrow key goes; without it they do nothing. */
  readonly step?: number;
  /** The least to which they lead. */
  readonly min?: number;
  /** Where Enter leads from the field; by default it only leaves it. */
  readonly onEnter?: () => void;
}

/** A labelled row for a number that may be typed as arithmetic. */
export function UnitValueField({
  label,
  ariaLabel,
  value,
  unit,
  onCommit,
  refuse,
  precision = 3,
  step,
  min = -Infinity,
  onEnter,
}: UnitValueFieldProps): ReactNode {
  const id = useId();
  const lengthUnit = useLengthUnit();
  const { input, problem, type } = useTextEntry({
    text: fieldText(value, unit, lengthUnit, precision),
    selectOnFocus: true,
    ...(onEnter && { onEnter }),
    commit(typed) {
      const number = typedValue(typed, unit, lengthUnit);
      if (number === undefined) return NO_NUMBER;
      const refusal = refuse?.(number);
      if (refusal === undefined && number !== value) onCommit(number);
      return refusal;
    },
  });
  const takeKey = (event: KeyboardEvent<HTMLInputElement>): void => {
    const direction = { ArrowUp: 1, ArrowDown: -1 }[event.key];
    if (direction === undefined || step === undefined) return input.onKeyDown(event);
    event.preventDefault();
    const from = typedValue(input.value, unit, lengthUnit) ?? value;
    type(fieldText(Math.max(min, stepped(from, direction, step)), unit, lengthUnit, precision));
  };
  return (
    <LabelledField label={label} inputId={id}>
      <TextField
        id={id}
        aria-label={ariaLabel}
        unit={fieldUnit(unit, lengthUnit)}
        problem={problem}
        data-ov-keypad="expression"
        {...input}
        onKeyDown={takeKey}
      />
    </LabelledField>
  );
}
