const PLAIN_NUMBER = /^(?:(\d+(?:[.,]\d*)?)(?:\s*(?:mm|°|deg))?|([.,]\d+))$/i;

/** The value of a bare number, which is kept as a number and not as an expression; a sign makes it an expression. */
export function readPlainNumber(text: string): number | undefined {
  const match = PLAIN_NUMBER.exec(text.trim());
  const digits = match?.[1] ?? match?.[2];
  return digits === undefined ? undefined : Number(digits.replace(",", "."));
}

export const isPlainNumber = (text: string): boolean => readPlainNumber(text) !== undefined;
