export type KeyPress = Readonly<Record<"ctrlKey" | "metaKey" | "shiftKey" | "altKey", boolean>> & {
  readonly key: string;
};

const MODIFIERS = new Set(["Control", "Shift", "Alt", "Meta", "AltGraph", "CapsLock"]);
const RENAMED = new Map([
  ["Delete", "Del"],
  ["Backspace", "Del"],
  [" ", "Space"],
]);

/** Such as "Ctrl+Shift+Z", where Ctrl also stands for Command; null for a modifier alone. */
export function shortcutKeyFromEvent({ key, ctrlKey, metaKey, shiftKey, altKey }: KeyPress): string | null {
  if (MODIFIERS.has(key)) return null;
  const name = RENAMED.get(key) ?? (key.length === 1 ? key.toUpperCase() : key);
  return [(ctrlKey || metaKey) && "Ctrl", shiftKey && "Shift", altKey && "Alt", name].filter(Boolean).join("+");
}

export const isBarePress = ({ ctrlKey, metaKey, altKey }: KeyPress): boolean => !ctrlKey && !metaKey && !altKey;
export const isLetter = (key: string): boolean => /^[a-z]$/iu.test(key);
