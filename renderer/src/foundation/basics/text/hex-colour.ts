/** Red, green and blue from 0 to 1, as six hexadecimal digits write them; null for any other text. */
export function parseHexColour(text: string): readonly [red: number, green: number, blue: number] | null {
  if (!/^#?[\da-f]{6}$/iu.test(text)) return null;
  const code = Number.parseInt(text.slice(-6), 16);
  return [(code >> 16) / 255, ((code >> 8) & 255) / 255, (code & 255) / 255];
}
