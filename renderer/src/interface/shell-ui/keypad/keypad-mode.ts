export interface KeypadMode {
  readonly mode: "expression" | "number";
  readonly units: readonly string[];
}

interface FieldDeclaration {
  /** Its `data-ov-keypad`: "expression", "number" or "off". */
  readonly keypad?: string | undefined;
  /** Its `data-ov-keypad-units`, separated by blanks. */
  readonly units?: string | undefined;
  readonly inputMode?: string | undefined;
  readonly type?: string | undefined;
}

/** Which keypad a field gets; null for none. */
export function keypadModeFor({ keypad, units = "", inputMode, type = "" }: FieldDeclaration): KeypadMode | null {
  if (!["text", "number", ""].includes(type) || keypad === "off") return null;
  const words = units.match(/\S+/gu) ?? [];
  if (keypad === "expression" || keypad === "number") return { mode: keypad, units: words };
  return inputMode === "decimal" || inputMode === "numeric" ? { mode: "number", units: words } : null;
}
