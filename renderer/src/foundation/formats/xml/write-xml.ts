/*
 * Writes a tree of elements as indented XML text. A generator yields the lines of an element and
 * passes on those of its children with two more blanks in front, so depth needs no counter. Names
 * are written as given, while values, texts and comments are cleaned of control characters.
 */
import { isString } from "#foundation/basics/values/value-tests.ts";

import { formatXmlNumber } from "./xml-number.ts";
import { escapeXml, withoutControlCharacters } from "./xml-text.ts";

/** An element to be written; the values and children that are missing are left out. */
export interface NewXmlElement {
  readonly name: string;
  readonly attributes?: Readonly<Record<string, string | number | undefined>> | undefined;
  readonly children?: readonly (NewXmlElement | null)[] | undefined;
  /** Only for an element without children. */
  readonly text?: string | undefined;
  /** On a line of its own before the element. */
  readonly comment?: string;
}

export const makeXmlElement = (
  name: string,
  attributes?: NewXmlElement["attributes"],
  children?: NewXmlElement["children"],
  text?: string,
): NewXmlElement => ({ name, attributes, children, text });

/**
 * Two dashes may not meet in a comment, so "---" becomes "- - -"; the blank before the closing
 * mark keeps a last dash apart from it.
 */
const commentLine = (text: string): string => `<!-- ${withoutControlCharacters(text).replaceAll(/-(?=-)/gu, "- ")} -->`;

function* elementLines({ name, attributes = {}, children, text, comment }: NewXmlElement): Generator<string> {
  if (comment !== undefined) yield commentLine(comment);
  const values = Object.entries(attributes).flatMap(([attribute, value]) =>
    value === undefined ? [] : ` ${attribute}="${escapeXml(isString(value) ? value : formatXmlNumber(value))}"`,
  );
  const start = `<${name}${values.join("")}`;
  // A list that holds only nulls counts as empty, and the element is then written on one line.
  const inner = children?.filter((child) => child !== null) ?? [];
  if (inner.length > 0) {
    yield `${start}>`;
    for (const child of inner) for (const line of elementLines(child)) yield `  ${line}`;
    yield `</${name}>`;
  } else {
    // An empty text still gives a start and an end tag; only a missing one gives the short form.
    yield text === undefined ? `${start}/>` : `${start}>${escapeXml(text)}</${name}>`;
  }
}

/** Indented, an element a line. */
export const writeXmlDocument = (root: NewXmlElement, header = ""): string =>
  [
    '<?xml version="1.0" encoding="utf-8"?>',
    ...(header === "" ? [] : [commentLine(header)]),
    ...elementLines(root),
    "",
  ].join("\n");
