/*
 * Computes what a field holds after a keypad key, from its text and selection, without touching
 * the field. Insert and backspace work on the selection, while clear, sign and unit work on the
 * whole text. The result has a bare caret, and the state passed in stays as it was.
 */
import { UNIT_ALTERNATIVES } from "#foundation/model/expressions/units.ts";

export type KeypadKey =
  | { readonly kind: "insert"; readonly text: string }
  | { readonly kind: "backspace" | "clear" | "sign" }
  | { readonly kind: "unit"; readonly unit: string };

/** A field's text and its selection. */
interface EditState {
  readonly value: string;
  readonly start: number;
  readonly end: number;
}

/** Names may end in the same letters. */
const TRAILING_UNIT = new RegExp(`\\s*(?<!\\p{L})(?:${UNIT_ALTERNATIVES})\\s*$`, "iu");

const withCaret = (value: string, caret = value.length): EditState => ({ value, start: caret, end: caret });

export function applyKeypadKey(state: EditState, key: KeypadKey): EditState {
  const { value } = state;
  // Positions outside the text are pulled in, and end can't come before start.
  const start = Math.max(0, Math.min(state.start, value.length));
  const end = Math.max(start, Math.min(state.end, value.length));
  const replaced = (from: number, to: number, text: string): string => value.slice(0, from) + text + value.slice(to);
  switch (key.kind) {
    case "insert":
      return withCaret(replaced(start, end, key.text), start + key.text.length);
    case "backspace": {
      const from = start < end ? start : Math.max(0, start - 1);
      return withCaret(replaced(from, end, ""), from);
    }
    case "clear":
      return withCaret("");
    case "sign": {
      // The sign goes after leading spaces, and the caret moves along with the text: "  5" with
      // the caret at 3 becomes "  -5" with it at 4.
      const at = value.length - value.trimStart().length;
      return value[at] === "-"
        ? withCaret(replaced(at, at + 1, ""), Math.max(0, end - 1))
        : withCaret(replaced(at, at, "-"), end + 1);
    }
    case "unit":
      // A unit at the end is replaced, not added to: "30 MM " becomes "30 in".
      return withCaret(value.replace(TRAILING_UNIT, "") + (key.unit === "°" ? "°" : ` ${key.unit}`));
  }
}
