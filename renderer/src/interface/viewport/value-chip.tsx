import { useLayoutEffect, useRef, useState, type KeyboardEvent, type ReactNode, type SyntheticEvent } from "react";

import type { DisplayUnit } from "#foundation/basics/text/display-units.ts";
import type { ViewLabel } from "#view/handles/tool-view.ts";

import { spokenValue, typedValue, valueText } from "./value-text.ts";

import "./value-chip.css";

interface ValueChipProps {
  readonly label: ViewLabel;
  /** Of its middle, in pixels of the view. */
  readonly x: number;
  readonly y: number;
  readonly lengthUnit: DisplayUnit;
}

/** What happens on a value is no business of the view below it. */
const stop = (event: SyntheticEvent): void => event.stopPropagation();

/** A value in the view; a click opens it for typing. */
export function ValueChip({
  label,
  x,
  y,
  lengthUnit,
  onEdit,
}: ValueChipProps & { readonly onEdit: () => void }): ReactNode {
  const { value, unit, prefix, invalid } = label;
  const text = valueText(value, unit, lengthUnit);
  return (
    <button
      type="button"
      className="kor-value"
      style={{ left: x, top: y }}
      aria-label={`${label.label}: ${spokenValue(value, unit, lengthUnit)}, click to edit`}
      data-invalid={invalid || undefined}
      onPointerDown={stop}
      onPointerUp={stop}
      onClick={onEdit}
    >
      {prefix === undefined ? text : `${prefix} ${text}`}
    </button>
  );
}

interface ValueFieldProps extends ValueChipProps {
  /** What was typed over the view already; null to begin with the value as it is. */
  readonly typed: string | null;
  readonly onClose: () => void;
}

/** Units that the on-screen keypad offers beside the digits. */
function keypadUnits({ unit }: ViewLabel, lengthUnit: DisplayUnit): string {
  if (unit !== "mm") return unit === "deg" ? "°" : "";
  return lengthUnit === "mm" ? "mm in" : `${lengthUnit} mm`;
}

/** The open field of a value: Enter and leaving it apply what was typed, Escape doesn't. */
export function ValueField({ label, x, y, lengthUnit, typed, onClose }: ValueFieldProps): ReactNode {
  const field = useRef<HTMLInputElement>(null);
  const [startText] = useState(typed ?? valueText(label.value, label.unit, lengthUnit));
  const isReverted = useRef(false);
  useLayoutEffect(() => {
    field.current?.focus({ preventScroll: true });
    if (typed === null) field.current?.select();
  }, [typed]);

  const takeKey = (event: KeyboardEvent<HTMLInputElement>): void => {
    event.stopPropagation();
    if (event.key !== "Enter" && event.key !== "Escape") return;
    isReverted.current = event.key === "Escape";
    event.currentTarget.blur();
  };
  const close = (text: string): void => {
    const isUntouched = typed === null && text === startText;
    const value = isReverted.current || isUntouched ? undefined : typedValue(text, label.unit, lengthUnit);
    if (value !== undefined) label.commit(value);
    onClose();
  };
  return (
    <input
      ref={field}
      className="kor-value"
      style={{ left: x, top: y }}
      defaultValue={startText}
      aria-label={label.label}
      inputMode="decimal"
      autoComplete="off"
      spellCheck={false}
      data-ov-keypad="expression"
      data-ov-keypad-units={keypadUnits(label, lengthUnit)}
      onKeyDown={takeKey}
      onBlur={(event) => close(event.currentTarget.value)}
      onPointerDown={stop}
      onPointerUp={stop}
    />
  );
}
