export const XML_DECLARATION = '<?xml version="1.0" encoding="UTF-8"?>';

const ENTITIES: ReadonlyMap<string, string> = new Map([
  ["amp", "&"],
  ["lt", "<"],
  ["gt", ">"],
  ["quot", '"'],
  ["apos", "'"],
]);
const ESCAPES: ReadonlyMap<string, string> = new Map([...ENTITIES].map(([name, sign]) => [sign, `&${name};`]));
const LAST_CODE_POINT = 0x10_ff_ff;

/** Control characters, which names from other files may hold, make XML unreadable, in comments too. */
export const withoutControlCharacters = (text: string): string =>
  text.replaceAll(/[^\t\n\r -\uD7FF\uE000-\uFFFD\u{10000}-\u{10FFFF}]/gu, "");

/** For content, and for attributes in double quotes. */
export const escapeXml = (text: string): string =>
  withoutControlCharacters(text).replaceAll(/[&<>"]/gu, (sign) => ESCAPES.get(sign) ?? sign);

/** Puts signs in the place of their references; `otherwise` is asked about those that stand for nothing. */
export function decodeXmlReferences(text: string, otherwise: (reference: string) => string): string {
  if (!text.includes("&")) return text;
  return text.replaceAll(/&(?:#(\d+|x[\da-f]+)|([a-z]+));/giu, (reference: string, digits?: string, name?: string) => {
    if (digits === undefined) return ENTITIES.get(name ?? "") ?? otherwise(reference);
    const code = Number(`0${digits}`);
    return code <= LAST_CODE_POINT ? String.fromCodePoint(code) : otherwise(reference);
  });
}
