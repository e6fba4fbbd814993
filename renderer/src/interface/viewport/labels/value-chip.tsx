/*
 * Shows a value as a button over the view, and as a text field once it is opened. Both write the
 * number with valueText, so the field begins with the button's digits, without its prefix. Typed
 * text goes through typedValue to label.commit, and losing the focus calls onClose. Neither
 * component keeps whether the field is open; that is up to whoever renders them.
 */
import { useLayoutEffect, useEffectEvent, useRef, type ReactNode } from "react";

import type { DisplayUnit } from "#foundation/basics/text/display-units.ts";
import { PLAIN_INPUT } from "#interface/kit/fields/field.tsx";
import { typedValue } from "#interface/kit/fields/number-text.ts";
import { useTextEntry } from "#interface/kit/fields/text-entry.ts";
import { keepToItself } from "#interface/kit/layers/overlay-layer.tsx";
import { spokenName } from "#interface/kit/spoken-name.ts";
import type { ViewLabel } from "#view/handles/tool-view.ts";

import type { PlacedLabel } from "./placed-labels.ts";
import { spokenValue, valueText } from "./value-text.ts";

import "./value-chip.css";

interface ValueChipProps {
  readonly label: ViewLabel;
  /** Of its middle, in pixels of the view. */
  readonly x: number;
  readonly y: number;
  readonly lengthUnit: DisplayUnit;
}

/** A value in the view; a click opens it for typing. */
export function ValueChip({
  label,
  x,
  y,
  movedFrom,
  lengthUnit,
  onEdit,
}: ValueChipProps & Pick<PlacedLabel, "movedFrom"> & { readonly onEdit: () => void }): ReactNode {
  const { value, unit, prefix, invalid } = label;
  // Without a prefix the text would begin with a space, which trim takes away.
  const text = `${prefix ?? ""} ${valueText(value, unit, lengthUnit)}`.trim();
  return (
    <button
      type="button"
      className="kor-value"
      style={{ left: x, top: y }}
      aria-label={spokenName(text, `${label.label}: ${spokenValue(value, unit, lengthUnit)}, click to edit`)}
      data-label-key={label.key}
      data-invalid={invalid || undefined}
      data-chip-anchor={movedFrom?.map(Math.round).join()}
      onPointerDown={keepToItself}
      onPointerUp={keepToItself}
      onClick={onEdit}
    >
      {text}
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
  // The user's own unit comes first, so feet give "ft mm".
  return lengthUnit === "mm" ? "mm in" : `${lengthUnit} mm`;
}

/** The open field of a value: Enter and leaving it apply what was typed, unless that is no value; Escape doesn't. */
export function ValueField({ label, x, y, lengthUnit, typed, onClose }: ValueFieldProps): ReactNode {
  const field = useRef<HTMLInputElement>(null);
  const shown = valueText(label.value, label.unit, lengthUnit);
  // 4/3 is shown as 1.33, which reads back as another number. isRounded reports this, so that
  // Enter on an untouched field doesn't replace the exact value.
  const { input, type } = useTextEntry({
    text: shown,
    isRounded: typedValue(shown, label.unit, lengthUnit) !== label.value,
    selectOnFocus: typed === null,
    commit(text) {
      const value = typedValue(text, label.unit, lengthUnit);
      if (value !== undefined) label.commit(value);
      return undefined;
    },
    // The blur runs onBlur below, which closes the field.
    onRevert: () => field.current?.blur(),
  });
  // An effect event, so that the effect depends on typed alone and doesn't put the first text back
  // after a later render.
  const begin = useEffectEvent(type);
  useLayoutEffect(() => {
    field.current?.focus({ preventScroll: true });
    if (typed !== null) begin(typed);
  }, [typed]);
  return (
    <input
      ref={field}
      className="kor-value"
      style={{ left: x, top: y }}
      aria-label={label.label}
      inputMode="decimal"
      data-ov-keypad="expression"
      data-ov-keypad-units={keypadUnits(label, lengthUnit)}
      {...PLAIN_INPUT}
      {...input}
      onKeyDown={(event) => {
        // Keeps typed keys from listeners that wait for them to bubble up to the window, such as
        // the one for Space.
        event.stopPropagation();
        input.onKeyDown(event);
      }}
      onBlur={(event) => {
        // The entry handles the blur first, so a commit comes before the owner hears of the
        // closing.
        input.onBlur(event);
        onClose();
      }}
      onPointerDown={keepToItself}
      onPointerUp={keepToItself}
    />
  );
}
