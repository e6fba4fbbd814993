export type KeyPress = Readonly<Record<"ctrlKey" | "metaKey" | "shiftKey" | "altKey", boolean>> & {
  readonly key: string;
  readonly code: string;
};

const MODIFIERS = new Set(["Control", "Shift", "Alt", "Meta", "AltGraph", "CapsLock"]);
const RENAMED = new Map([
  ["Delete", "Del"],
  ["Backspace", "Del"],
  [" ", "Space"],
]);

/**
 * What a shortcut calls the key. Keyboards of other alphabets have the Latin letter on the same key, and some write the
 * digits of the upper row only with Shift.
 */
export function shortcutCharacter({ key, code, ctrlKey, metaKey, shiftKey, altKey }: KeyPress): string {
  const [, letter, digit] = /^(?:Key([A-Z])|Digit(\d))$/u.exec(code) ?? [];
  if (letter && /^\p{L}$/u.test(key) && !/\p{Script=Latin}/u.test(key)) return shiftKey ? letter : letter.toLowerCase();
  // All keys that put an accent on the next letter say the same, so that only their place tells them apart.
  if (key === "Dead") return letter ?? digit ?? code;
  // Ctrl and Alt together are how some systems report AltGr, which writes a character of its own.
  if (digit && !shiftKey && (ctrlKey || metaKey) !== altKey) return digit;
  return key;
}

/** Such as "Ctrl+Shift+Z", where Ctrl also stands for Command; null for a modifier alone. */
export function shortcutKeyFromEvent(event: KeyPress): string | null {
  const { ctrlKey, metaKey, shiftKey, altKey } = event;
  const key = shortcutCharacter(event);
  if (MODIFIERS.has(key)) return null;
  const name = RENAMED.get(key) ?? (key.length === 1 ? key.toUpperCase() : key);
  return [(ctrlKey || metaKey) && "Ctrl", shiftKey && "Shift", altKey && "Alt", name].filter(Boolean).join("+");
}

export const isBarePress = ({ ctrlKey, metaKey, altKey }: KeyPress): boolean => !ctrlKey && !metaKey && !altKey;
export const isLetter = (key: string): boolean => /^[a-z]$/iu.test(key);
