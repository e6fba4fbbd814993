import { tokenizeExpression } from "./tokens.ts";

export const renameInExpression = (text: string, name: string, newName: string): string =>
  renameAllInExpression(text, new Map([[name, newName]]));

/**
 * The text with new names wherever it reads the old ones, and all else as it was typed. One pass replaces them all, so
 * that names can be exchanged; functions and units that are spelled like an old name stay.
 */
export function renameAllInExpression(text: string, newNames: ReadonlyMap<string, string>): string {
  const tokens = tokenizeExpression(text) ?? [];
  let renamed = "";
  let copied = 0;
  for (const [index, token] of tokens.entries()) {
    if (token.kind !== "name" || tokens[index + 1]?.kind === "lparen") continue;
    const newName = newNames.get(token.value);
    if (newName === undefined) continue;
    renamed += text.slice(copied, token.start) + newName;
    copied = token.start + token.value.length;
  }
  return renamed + text.slice(copied);
}
