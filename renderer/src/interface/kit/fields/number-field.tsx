/*
 * Turns typed text into a plain number between limits and steps it with the arrow keys. The text
 * being edited lives in useTextEntry; this component supplies how a number is read, rounded and
 * formatted, and what a commit does. Typing and stepping both make a draft, which is reported
 * through onValueChange at once but reaches onCommit only on Enter or, if allowed, when the field
 * is left.
 */
import { useId, useState, type ComponentProps, type KeyboardEvent, type ReactNode } from "react";

import { roundTo } from "#foundation/basics/math/round-to.ts";

import { classNames } from "../class-names.ts";

import { FieldFrame, PLAIN_INPUT } from "./field.tsx";
import { stepped } from "./number-text.ts";
import { useTextEntry } from "./text-entry.ts";

interface NumberFieldProps extends Omit<ComponentProps<"input">, "type" | "onChange"> {
  readonly value?: number;
  readonly defaultValue?: number;
  readonly onCommit?: (value: number) => void;
  /** On every edit; null while the text is no number within the limits. */
  readonly onValueChange?: (value: number | null) => void;
  readonly unit?: string;
  /** Decimals; without it the number stays as it was typed. */
  readonly precision?: number;
  readonly step?: number;
  readonly invalidMessage?: string;
  /** Without it only Enter commits, and does so even when nothing changed. */
  readonly commitOnBlur?: boolean;
}

/**
 * Takes "5.", ".5" and "1e3". Number alone would also read an empty text as 0 and "0x10" as 16.
 */
const DECIMAL = /^[-+]?(?:\d+\.?\d*|\.\d+)(?:e[-+]?\d+)?$/iu;

/** A plain number between limits, which the arrow keys step. */
export function NumberField({
  value,
  defaultValue = 0,
  onCommit,
  onValueChange,
  unit,
  precision,
  step = 1,
  min,
  max,
  invalidMessage = "Enter a valid number.",
  commitOnBlur = true,
  className,
  ...input
}: NumberFieldProps): ReactNode {
  // Shown only while no value is passed in; a value from the caller wins over it.
  const [ownValue, setOwnValue] = useState(defaultValue);
  const id = useId();
  const committed = value ?? ownValue;
  // As input attributes, min and max may be strings, and a missing one sets no limit.
  const [low, high] = [Number(min ?? -Infinity), Number(max ?? Infinity)];
  const decimals = precision === undefined ? undefined : Math.max(0, precision);
  const round = (number: number): number => (decimals === undefined ? number : roundTo(number, decimals));
  const format = (number: number): string =>
    decimals === undefined ? String(number) : round(number).toFixed(decimals);
  // Only the first comma becomes a point: "1,5" gives 1.5, while "1,2,3" is refused. "1e999" fits
  // the pattern but overflows to Infinity, so it gives null as well.
  const read = (text: string): number | null => {
    const decimal = text.trim().replace(",", ".");
    const number = DECIMAL.test(decimal) ? Number(decimal) : Number.NaN;
    return Number.isFinite(number) && number >= low && number <= high ? number : null;
  };

  const entry = useTextEntry({
    text: format(committed),
    commitOnBlur,
    commit(typed) {
      const reading = read(typed);
      if (reading === null) return invalidMessage;
      // The comparison below uses the rounded number: with precision 1, typing 2.04 over 2 gives 2
      // again, and onCommit is not called unless commitOnBlur is off.
      const number = round(reading);
      setOwnValue(number);
      onValueChange?.(number);
      if (number !== committed || !commitOnBlur) onCommit?.(number);
      return undefined;
    },
    // Passing this replaces the default of leaving the field, so the focus stays after Enter.
    // Changed text has already gone through commit, hence only unchanged text is handed on here,
    // and never twice.
    onEnter(_, wasChanged) {
      if (!wasChanged && !commitOnBlur) onCommit?.(committed);
    },
    onType: (typed) => onValueChange?.(read(typed)),
    onRevert: () => onValueChange?.(committed),
  });
  const reading = read(entry.input.value);
  const takeKey = (event: KeyboardEvent<HTMLInputElement>): void => {
    input.onKeyDown?.(event);
    const direction = { ArrowUp: 1, ArrowDown: -1 }[event.key];
    if (direction === undefined) return entry.input.onKeyDown(event);
    event.preventDefault();
    // Steps from the text as it stands, or from the committed number if that can't be read. With
    // max 10 and step 4, an 8 leads to 12, which is cut to 10. The result is still a draft that
    // Escape can revert.
    entry.type(format(Math.min(high, Math.max(low, stepped(reading ?? committed, direction, step)))));
  };
  return (
    <FieldFrame {...{ id, unit, className }} problem={entry.problem}>
      <input
        {...PLAIN_INPUT}
        inputMode="decimal"
        role="spinbutton"
        aria-valuemin={min === undefined ? undefined : low}
        aria-valuemax={max === undefined ? undefined : high}
        aria-valuenow={reading ?? undefined}
        {...input}
        {...entry.input}
        aria-describedby={
          classNames(input["aria-describedby"], unit && `${id}-unit`, entry.problem && `${id}-problem`) || undefined
        }
        onKeyDown={takeKey}
        onFocus={(event) => {
          entry.input.onFocus(event);
          // Typing replaces a number; a text that was refused stays to be mended.
          if (reading !== null) event.currentTarget.select();
          input.onFocus?.(event);
        }}
        onBlur={(event) => {
          entry.input.onBlur(event);
          input.onBlur?.(event);
        }}
      />
    </FieldFrame>
  );
}
