const SHOWN = 4;

/** Such as `"A", "B", "C", "D" and 2 more`. */
export function quotedNames(names: readonly string[]): string {
  const shown = names.slice(0, SHOWN).map((name) => `"${name}"`);
  return shown.join(", ") + (names.length > SHOWN ? ` and ${names.length - SHOWN} more` : "");
}
