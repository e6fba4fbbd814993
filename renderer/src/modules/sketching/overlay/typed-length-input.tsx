/*
 * Shows a text field that takes focus as soon as it mounts and starts with the key that opened it.
 * Every way out goes through blur: the text entry handles it first, then the owner is told to
 * close. Tab does the same and afterwards asks for the next field.
 */
import { useEffectEvent, useLayoutEffect, useRef, type CSSProperties, type KeyboardEvent, type ReactNode } from "react";

import { PLAIN_INPUT } from "#interface/kit/fields/field.tsx";
import { useTextEntry } from "#interface/kit/fields/text-entry.ts";
import { keepToItself } from "#interface/kit/layers/overlay-layer.tsx";

interface TypedLengthInputProps {
  readonly label: string;
  readonly unit: "mm" | "°" | "";
  /** The key that opened it. */
  readonly initialText: string;
  readonly placeholder: string;
  readonly awaitsClick: boolean;
  readonly style: CSSProperties;
  readonly onCommit: (text: string) => void;
  readonly onClose: () => void;
  /** After Tab has closed it. */
  readonly onNext: (wasTyped: boolean) => void;
}

/** The open field of a tool's quantity: Enter, Tab and leaving it give the value, Escape doesn't. */
export function TypedLengthInput(props: TypedLengthInputProps): ReactNode {
  const { label, unit, initialText, placeholder, awaitsClick, style, onCommit, onClose, onNext } = props;
  const field = useRef<HTMLInputElement>(null);
  const { input, type } = useTextEntry({
    text: "",
    commit(text) {
      onCommit(text);
      return undefined;
    },
    onRevert: () => field.current?.blur(),
  });
  // An effect event, so the effect below can run just once and a later render doesn't type the
  // text again.
  const begin = useEffectEvent(() => type(initialText));
  useLayoutEffect(() => {
    // Done before the browser paints, so the next key already lands in the field. Without
    // scrolling, the view under the label stays where it is.
    field.current?.focus({ preventScroll: true });
    begin();
  }, []);

  const takeKey = (event: KeyboardEvent<HTMLInputElement>): void => {
    if (event.key !== "Tab") return input.onKeyDown(event);
    // Keeps the browser from moving the focus itself, as onNext decides where to go.
    event.preventDefault();
    // Read before the blur, which ends the entry. Blank text such as "  " counts as not typed.
    const wasTyped = input.value.trim() !== "";
    // Blur runs its handler at once, so the field has been closed by the time onNext is called.
    event.currentTarget.blur();
    onNext(wasTyped);
  };
  return (
    <input
      ref={field}
      className="kor-sketch-label"
      data-tool-value={awaitsClick ? undefined : ""}
      style={style}
      aria-label={label}
      placeholder={placeholder}
      inputMode="decimal"
      data-ov-keypad="expression"
      data-ov-keypad-units={unit === "mm" ? "mm in" : unit}
      {...PLAIN_INPUT}
      {...input}
      onKeyDown={takeKey}
      onBlur={(event) => {
        // The entry comes first, so a value is committed before the owner closes the field.
        input.onBlur(event);
        onClose();
      }}
      onPointerDown={keepToItself}
      onDoubleClick={keepToItself}
    />
  );
}
