import type { ReadProgress } from "../mesh-files/imported-mesh-file.ts";
import { decodeXmlReferences } from "../xml/xml-text.ts";

/** The value of an attribute of the tag that is being reported; it answers only during that call. */
export type AttributeOf = (name: string) => string | undefined;

/** Names of elements and attributes come without their prefixes. */
export interface XmlHandler {
  open(name: string, attribute: AttributeOf): void;
  close?(name: string): void;
  /** Asked after `open`; true makes `text` hear what the element holds. */
  wantsText?(name: string): boolean;
  text?(name: string, text: string): void;
}

const PROGRESS_STEP = 2 ** 21;
const BLANK = 0x20;
const EXCLAMATION = 0x21;
const DOUBLE_QUOTE = 0x22;
const QUOTE = 0x27;
const SLASH = 0x2f;
const COLON = 0x3a;
const EQUALS = 0x3d;
const GREATER = 0x3e;
const QUESTION = 0x3f;
const CDATA = "<![CDATA[";

const isBlank = (code: number | undefined): boolean => code !== undefined && code <= BLANK;
const localXmlName = (name: string): string => name.slice(name.indexOf(":") + 1);

/** What stands for nothing stays as it is. */
const decodeXmlEntities = (text: string): string => decodeXmlReferences(text, (reference) => reference);

/** Behind the next mark, or at the end of the text. */
function behind(text: string, mark: string, from: number): number {
  const at = text.indexOf(mark, from);
  return at < 0 ? text.length : at + mark.length;
}

const contentOf = (raw: string): string =>
  raw
    .split(/<!\[CDATA\[(.*?)(?:\]\]>|$)/su)
    .map((piece, index) => (index % 2 === 1 ? piece : decodeXmlEntities(piece)))
    .join("")
    .trim();

/** Reports the elements in their order. It builds no tree and no record for a tag: a model has millions. */
export function scanXml(text: string, handler: XmlHandler, onProgress?: ReadProgress): void {
  /** Where the quoted values of the present tag begin and end. */
  const quotes: number[] = [];
  let quoteCount = 0;
  let captured: { readonly name: string; readonly start: number } | null = null;
  let reportedAt = 0;

  function endOfTag(start: number): number {
    quoteCount = 0;
    for (let at = start; at < text.length; at++) {
      const code = text.codePointAt(at);
      if (code === GREATER) return at;
      if (code !== DOUBLE_QUOTE && code !== QUOTE) continue;
      quotes[quoteCount++] = at++;
      while (at < text.length && text.codePointAt(at) !== code) at++;
      quotes[quoteCount++] = at;
    }
    throw new Error("Unterminated tag");
  }

  function isValueOf(name: string, quote: number): boolean {
    let at = quote - 1;
    while (isBlank(text.codePointAt(at))) at--;
    if (text.codePointAt(at--) !== EQUALS) return false;
    while (isBlank(text.codePointAt(at))) at--;
    for (let letter = name.length - 1; letter >= 0; letter--) {
      if (text.codePointAt(at--) !== name.codePointAt(letter)) return false;
    }
    const before = text.codePointAt(at);
    return isBlank(before) || before === COLON;
  }

  const attribute: AttributeOf = (name) => {
    for (let pair = 0; pair < quoteCount; pair += 2) {
      const quote = quotes[pair] ?? 0;
      if (isValueOf(name, quote)) return decodeXmlEntities(text.slice(quote + 1, quotes[pair + 1]));
    }
    return undefined;
  };

  function startTag(start: number, end: number): void {
    const isEmpty = text.codePointAt(end - 1) === SLASH;
    let nameEnd = start + 1;
    while (nameEnd < (isEmpty ? end - 1 : end) && !isBlank(text.codePointAt(nameEnd))) nameEnd++;
    const name = localXmlName(text.slice(start + 1, nameEnd));
    handler.open(name, attribute);
    if (isEmpty) handler.close?.(name);
    else if (handler.wantsText?.(name)) captured = { name, start: end + 1 };
  }

  function endTag(start: number, end: number): void {
    const name = localXmlName(text.slice(start + 2, end).trim());
    if (captured?.name === name) {
      handler.text?.(name, contentOf(text.slice(captured.start, start)));
      captured = null;
    }
    handler.close?.(name);
  }

  /** Answers where the markup ends. */
  function readMarkup(start: number): number {
    const second = text.codePointAt(start + 1);
    if (second === EXCLAMATION || second === QUESTION) {
      if (text.startsWith("<!--", start)) return behind(text, "-->", start + 4);
      return behind(text, text.startsWith(CDATA, start) ? "]]>" : ">", start);
    }
    const end = endOfTag(start);
    (second === SLASH ? endTag : startTag)(start, end);
    return end + 1;
  }

  for (let at = text.indexOf("<"); at >= 0; at = text.indexOf("<", readMarkup(at))) {
    if (at - reportedAt < PROGRESS_STEP) continue;
    reportedAt = at;
    onProgress?.(at / text.length);
  }
}
