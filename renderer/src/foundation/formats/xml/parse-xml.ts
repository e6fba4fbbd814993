/*
 * Turns XML text into a tree of elements in one pass from front to back. The reader alternates
 * between the text up to the next "<" and the markup that begins there, and keeps the elements not
 * yet closed on a stack, whose last entry receives text and children. Position and line number
 * move together, and only once a piece has been read, so an error names the line where the faulty
 * piece begins. Any fault ends the reading with an XmlParseError; there is no partial result.
 */
import { decodeXmlReferences } from "./xml-text.ts";

export interface XmlElement {
  readonly name: string;
  readonly attributes: ReadonlyMap<string, string>;
  readonly children: readonly XmlElement[];
  /** All that stands directly in the element, put together. */
  readonly text: string;
  /** Where its start tag begins, counted from 1. */
  readonly line: number;
}

export class XmlParseError extends Error {
  override readonly name = "XmlParseError";
  readonly line: number;

  constructor(problem: string, line: number) {
    super(`XML line ${line}: ${problem}`);
    this.line = line;
  }
}

/**
 * The same object that callers later see as read-only, still open to additions while its end tag
 * is awaited.
 */
interface OpenElement extends XmlElement {
  readonly children: XmlElement[];
  text: string;
}

/**
 * Both patterns are sticky and shared, so `lastIndex` must be set before each use; they then match
 * exactly there or not at all.
 */
const NAME = /[A-Za-z_:][A-Za-z0-9_.:-]*/y;
const BLANKS = /\s*/y;
const CDATA = "<![CDATA[";

/**
 * Null gives an empty list, so lookups can be chained without testing each step.
 */
export const xmlChildren = (element: XmlElement | null, name: string): readonly XmlElement[] =>
  element?.children.filter((child) => child.name === name) ?? [];

export const xmlChild = (element: XmlElement | null, name: string): XmlElement | null =>
  element?.children.find((child) => child.name === name) ?? null;

/**
 * The line is that of the start of the text, not of the reference: an unknown one on the second
 * line of a text is reported on the first.
 */
const decodeXmlEntities = (text: string, line: number): string =>
  decodeXmlReferences(text, (reference) => {
    throw new XmlParseError(`unknown entity ${reference}`, line);
  });

/**
 * Reads a whole document into a tree, without document types. Elements may lie in each other as deeply as they like:
 * the text can come from anywhere.
 */
export const parseXml = (text: string): XmlElement => new XmlReader(text).read();

class XmlReader {
  readonly #text: string;
  #at: number;
  #line = 1;
  /**
   * Offset of the first line feed not yet counted, or -1 when none is left. Keeping it spares a
   * search through every short piece.
   */
  #nextLineFeed: number;
  /**
   * A list instead of recursion, so that deep nesting cannot exhaust the call stack.
   */
  readonly #open: OpenElement[] = [];
  #root: XmlElement | null = null;

  constructor(text: string) {
    this.#text = text;
    this.#at = text.startsWith("\uFEFF") ? 1 : 0;
    this.#nextLineFeed = text.indexOf("\n");
  }

  read(): XmlElement {
    // Each kind of markup moves the position behind its own end, so every round makes progress.
    for (let tag = this.#text.indexOf("<", this.#at); tag >= 0; tag = this.#text.indexOf("<", this.#at)) {
      this.#readText(tag, "text outside the root element");
      this.#readMarkup();
    }
    this.#readText(this.#text.length, "text after the root element");
    const unclosed = this.#open.at(-1);
    if (unclosed) throw new XmlParseError(`<${unclosed.name}> is never closed`, unclosed.line);
    return this.#root ?? this.#fail("no root element", 1);
  }

  #fail(problem: string, line = this.#line): never {
    throw new XmlParseError(problem, line);
  }

  /**
   * Moves forward only. A line feed at `end` itself is not counted yet, as it belongs to what
   * follows.
   */
  #goTo(end: number): void {
    while (this.#nextLineFeed >= 0 && this.#nextLineFeed < end) {
      this.#line += 1;
      this.#nextLineFeed = this.#text.indexOf("\n", this.#nextLineFeed + 1);
    }
    this.#at = end;
  }

  #readText(end: number, problemOutside: string): void {
    const text = this.#text.slice(this.#at, end);
    const element = this.#open.at(-1);
    if (element) element.text += decodeXmlEntities(text, this.#line);
    else if (text.trim() !== "") this.#fail(problemOutside);
    this.#goTo(end);
  }

  #readMarkup(): void {
    const startsWith = (mark: string): boolean => this.#text.startsWith(mark, this.#at);
    // Comments and CDATA also begin with "<!", so they must be tested before the refusal of
    // document types.
    if (startsWith("<!--")) this.#goTo(this.#behind("-->", 4, "unterminated comment"));
    else if (startsWith(CDATA)) this.#readCdata();
    else if (startsWith("<?")) this.#goTo(this.#behind("?>", 2, "unterminated processing instruction"));
    else if (startsWith("<!")) this.#fail("document type declarations are not supported");
    else if (startsWith("</")) this.#readEndTag();
    else this.#readStartTag();
  }

  /** Where the markup that begins here ends, its mark included. */
  #behind(mark: string, from: number, problem: string): number {
    // The search starts behind the opening mark, so the dashes of "<!-->" cannot also close the
    // comment.
    const at = this.#text.indexOf(mark, this.#at + from);
    return at < 0 ? this.#fail(problem) : at + mark.length;
  }

  #readCdata(): void {
    const end = this.#behind("]]>", CDATA.length, "unterminated CDATA section");
    const element = this.#open.at(-1) ?? this.#fail("CDATA outside the root element");
    // Taken as it stands: "&amp;" in a section remains five characters.
    element.text += this.#text.slice(this.#at + CDATA.length, end - 3);
    this.#goTo(end);
  }

  #readEndTag(): void {
    const end = this.#behind(">", 2, "unterminated end tag");
    const name = this.#text.slice(this.#at + 2, end - 1).trim();
    const element = this.#open.pop() ?? this.#fail(`end tag </${name}> without a start tag`);
    if (element.name !== name) this.#fail(`</${name}> closes <${element.name}> (line ${element.line})`);
    this.#goTo(end);
  }

  #readStartTag(): void {
    // Runs ahead of the reader's own position, which stays at "<" until the whole tag is read.
    let at = this.#at + 1;
    const take = (pattern: RegExp): string => {
      pattern.lastIndex = at;
      const [taken = ""] = pattern.exec(this.#text) ?? [];
      at += taken.length;
      return taken;
    };
    const name = take(NAME) || this.#fail('expected an element name after "<"');
    const attributes = new Map<string, string>();
    const element: OpenElement = { name, attributes, children: [], text: "", line: this.#line };

    const readAttribute = (): void => {
      const attribute = take(NAME) || this.#fail(`bad attribute in <${name}>`);
      take(BLANKS);
      if (this.#text[at++] !== "=") this.#fail(`attribute ${attribute} of <${name}> needs a value`);
      take(BLANKS);
      const quote = this.#text[at] ?? "";
      if (quote !== '"' && quote !== "'") this.#fail(`attribute ${attribute} of <${name}> is not quoted`);
      // Only the same quote ends a value, so it may hold ">" and the other kind of quote.
      const end = this.#text.indexOf(quote, at + 1);
      if (end < 0) this.#fail(`unterminated attribute ${attribute}`);
      if (attributes.has(attribute)) this.#fail(`<${name}> repeats attribute ${attribute}`);
      // Decoded after the value is cut out, so a quote written as a reference cannot end it.
      attributes.set(attribute, decodeXmlEntities(this.#text.slice(at + 1, end), this.#line));
      at = end + 1;
    };
    // Blanks between attributes are optional: after a closing quote the next name may follow at
    // once.
    for (take(BLANKS); !this.#text.startsWith(">", at) && !this.#text.startsWith("/>", at); take(BLANKS)) {
      if (at >= this.#text.length) this.#fail(`unterminated <${name}>`);
      readAttribute();
    }

    // Joined to its parent at the start tag, which keeps children in document order.
    const parent = this.#open.at(-1);
    if (parent) parent.children.push(element);
    else if (this.#root) this.#fail("more than one root element");
    else this.#root = element;
    const isEmpty = this.#text[at] === "/";
    if (!isEmpty) this.#open.push(element);
    this.#goTo(at + (isEmpty ? 2 : 1));
  }
}
