/** Whatever stands for other characters; coded ones that nothing closes go to the end. */
const ESCAPES =
  /''|\\\\|\\P[A-Za-z]\\|\\X2\\(.*?)(?:\\X0\\|$)|\\X4\\(.*?)(?:\\X0\\|$)|\\X\\([0-9A-Fa-f]{2})|\\S\\(.)/gsu;

/** The contents of a string as people read them. */
export function decodeStepString(raw: string): string {
  if (!/['\\\r\n]/u.test(raw)) return raw;
  // Writers break long lines wherever they are.
  const line = raw.replaceAll(/[\r\n]+/gu, "");
  return line.replaceAll(ESCAPES, (escape: string, two?: string, four?: string, latin?: string, shifted?: string) => {
    if (two !== undefined) return String.fromCharCode(...codesIn(two, 4));
    if (four !== undefined) return String.fromCodePoint(...codesIn(four, 8).filter((code) => code <= 0x10_ff_ff));
    if (latin !== undefined) return String.fromCharCode(Number.parseInt(latin, 16));
    if (shifted !== undefined) return String.fromCharCode(shifted.charCodeAt(0) + 128);
    // What is left is a doubled character, or a change of the code page.
    return escape.length === 2 ? escape.charAt(0) : "";
  });
}

/** The hexadecimal numbers of so many digits; what is none is left out. */
const codesIn = (digits: string, size: number): readonly number[] =>
  (digits.match(new RegExp(`.{${size}}`, "gsu")) ?? [])
    .filter((group) => /^[0-9a-f]+$/iu.test(group))
    .map((group) => Number.parseInt(group, 16));
