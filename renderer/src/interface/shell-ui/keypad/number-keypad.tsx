/*
 * Draws the on-screen keypad for whichever numeric field the keypad store has attached, and
 * nothing while there is none. Mounting it also starts the store's listeners, so fields are served
 * only while this component is mounted. A pressed key goes to the store, which edits the field and
 * fires an input event; the store then reads the field's text back, and the display follows from
 * that. Apply and Cancel do not touch the value here: they reach the field as Enter and Escape.
 */
import Check from "lucide-react/icons/check";
import Delete from "lucide-react/icons/delete";
import Keyboard from "lucide-react/icons/keyboard";
import X from "lucide-react/icons/x";
import { useEffect, type ReactNode } from "react";

import { Button, type ButtonProps } from "#interface/kit/buttons/button.tsx";
import { OverlayLayer } from "#interface/kit/layers/overlay-layer.tsx";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import { useSelected } from "#store/use-selected.ts";

import type { KeypadKey } from "./apply-keypad-key.ts";
import {
  applyKeypad,
  cancelKeypad,
  handOverToSystemKeyboard,
  keypadStore,
  pressKeypadKey,
  watchNumericFields,
} from "./keypad-store.ts";

import "./number-keypad.css";

const insert = (text: string): KeypadKey => ({ kind: "insert", text });

/** By what the key shows. Digits are named after themselves, and insert themselves. */
const SYMBOLS: Readonly<Record<string, readonly [name: string, key: KeypadKey]>> = {
  "(": ["Open bracket", insert("(")],
  ")": ["Close bracket", insert(")")],
  "÷": ["Divide", insert(" / ")],
  "×": ["Multiply", insert(" * ")],
  "−": ["Minus", insert(" - ")],
  "+": ["Plus", insert(" + ")],
  ".": ["Decimal point", insert(".")],
  "±": ["Change sign", { kind: "sign" }],
  C: ["Clear", { kind: "clear" }],
};

/**
 * Faces in reading order, parted by blanks. One that is neither a digit nor in SYMBOLS would
 * insert itself, as "×" would instead of " * ". The number layout has no C, since the bottom row
 * supplies it there.
 */
const LAYOUTS = {
  expression: "( ) ÷ × 7 8 9 − 4 5 6 + 1 2 3 C 0 . ±".split(" "),
  number: "7 8 9 4 5 6 1 2 3 ± 0 .".split(" "),
};

/**
 * Keys stay out of the tab order, so Tab moves on from the field and not through the keypad.
 */
const Key = (button: ButtonProps): ReactNode => <Button tabIndex={-1} {...button} />;

function TextKey({ face }: { readonly face: string }): ReactNode {
  // "7" has no entry, so it is named "7" and inserts "7"; "×" is named "Multiply" and inserts " *
  // ".
  const [name, key] = SYMBOLS[face] ?? [face, insert(face)];
  return (
    <Key aria-label={name} data-key={face} onClick={() => pressKeypadKey(key)}>
      {face}
    </Key>
  );
}

/**
 * Uses || and not ??, so that a label with blank text also gives way to aria-label, and an empty
 * aria-label to "Value".
 */
const labelOf = (field: HTMLInputElement): string =>
  field.labels?.[0]?.textContent.trim() || field.getAttribute("aria-label") || "Value";

/** Takes the place of the system's keyboard for all numeric fields of the page. */
export function NumberKeypad(): ReactNode {
  // The returned function is the effect's cleanup. This must come before the early return below,
  // as the watcher is what attaches a field in the first place.
  useEffect(watchNumericFields, []);
  const attached = useSelected(keypadStore, (state) => state.attached);
  const text = useSelected(keypadStore, (state) => state.text);
  const isLeftHanded = useSelected(preferencesStore, (state) => state.handedness === "left");
  if (!attached) return null;
  const { field, mode, units } = attached;
  // Preventing the default of mousedown keeps the focus in the field; otherwise focusout would
  // detach it before the click arrived. The no-break space keeps a line of text in the display
  // when the field is empty. The second key of the bottom row depends on the mode: expressions
  // already have C in their layout and get the way to the system's keyboard, numbers get C.
  return (
    <OverlayLayer>
      {/* oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions -- leaves the focus in the field */}
      <div
        className="ov-surface ov-popup kor-keypad"
        role="group"
        aria-label="Number keypad"
        data-side={isLeftHanded ? "right" : "left"}
        onMouseDown={(event) => event.preventDefault()}
      >
        <div className="kor-keypad-display" aria-live="polite">
          <span className="ov-hint ov-truncate">{labelOf(field)}</span>
          <span className="kor-keypad-text">{text || "\u00A0"}</span>
        </div>
        <div className="kor-keypad-keys" data-mode={mode}>
          {LAYOUTS[mode].map((face) => (
            <TextKey key={face} face={face} />
          ))}
        </div>
        {units.length > 0 && (
          <div className="kor-keypad-row">
            {units.map((unit) => (
              <Key key={unit} aria-label={`Unit ${unit}`} onClick={() => pressKeypadKey({ kind: "unit", unit })}>
                {unit}
              </Key>
            ))}
          </div>
        )}
        <div className="kor-keypad-row">
          <Key aria-label="Cancel" icon={<X size={18} />} onClick={cancelKeypad} />
          {mode === "expression" ? (
            <Key
              aria-label="Use the system keyboard"
              icon={<Keyboard size={18} />}
              onClick={handOverToSystemKeyboard}
            />
          ) : (
            <TextKey face="C" />
          )}
          <Key
            aria-label="Backspace"
            icon={<Delete size={18} />}
            onClick={() => pressKeypadKey({ kind: "backspace" })}
          />
          <Key aria-label="Apply" variant="primary" icon={<Check size={18} />} onClick={applyKeypad} />
        </div>
      </div>
    </OverlayLayer>
  );
}
