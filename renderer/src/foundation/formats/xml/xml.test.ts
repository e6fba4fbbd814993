/*
 * Checks the reader against a document full of unusual but accepted forms and a table of broken
 * ones, then sends awkward text through writer and reader together. Numbers are tested apart, at
 * the limits of their format.
 */
import { describe, expect, it } from "vitest";

import { parseXml } from "./parse-xml.ts";
import { makeXmlElement, writeXmlDocument } from "./write-xml.ts";
import { formatXmlNumber } from "./xml-number.ts";

describe("reading", () => {
  it("puts texts, references and sections together, and drops what only machines and authors read", () => {
    // Holds a byte order mark, a comment with ">", double quotes within single ones, attributes
    // without a blank between them, blanks around "=" and a value that runs over two lines.
    const { name, attributes, text, children, line } = parseXml(
      `\uFEFF<?xml version="1.0"?>\n<!-- a > b -->\n<p:a x='"1"'xmlns:p = "&#x41;&#66; &amp;lt;
        & Co">one &lt; <b/>two<![CDATA[ &amp; <c>]]></p:a >\n`,
    );
    expect([name, text, line]).toEqual(["p:a", "one < two &amp; <c>", 3]);
    expect([...attributes]).toEqual([
      ["x", '"1"'],
      ["xmlns:p", "AB &lt;\n        & Co"],
    ]);
    expect(children).toMatchObject([{ name: "b", line: 4, children: [] }]);
  });

  it.each([
    ["", 1, "no root element"],
    ["<a/>\n\n<b/>", 3, "more than one root element"],
    ["<a>\n<b>\n</a>", 3, "</a> closes <b> (line 2)"],
    ["<a>\n<b>", 2, "<b> is never closed"],
    ["</a>", 1, "end tag </a> without a start tag"],
    ["<a/>x", 1, "text after the root element"],
    ["x<a/>", 1, "text outside the root element"],
    ["<a>\n&foo;</a>", 1, "unknown entity &foo;"],
    ["<a>&#x110000;</a>", 1, "unknown entity &#x110000;"],
    ["<!DOCTYPE a><a/>", 1, "document type declarations are not supported"],
    ["<a><!-- </a>", 1, "unterminated comment"],
    ["<a b/>", 1, "attribute b of <a> needs a value"],
    ["<a b=1/>", 1, "attribute b of <a> is not quoted"],
    ['<a b="1/>', 1, "unterminated attribute b"],
    ['<a b="1" b="2"/>', 1, "<a> repeats attribute b"],
    ['<a b="1"', 1, "unterminated <a>"],
    ["<a 1/>", 1, "bad attribute in <a>"],
    ["< a/>", 1, 'expected an element name after "<"'],
  ])("refuses %j", (text, line, problem) => {
    expect(() => parseXml(text)).toThrow(`XML line ${line}: ${problem}`);
  });
});

it("writes what reads back the same, whatever names hold", () => {
  // Holds signs to be escaped, a control character, which is dropped, and a row of dashes, which
  // only comments must break up.
  const odd = `<"Ä' & B">\u0007 --- `;
  // The sum is not exactly 0.3 in binary, but 12 significant digits bring it back to that.
  const inner = { ...makeXmlElement("b", { size: 0.1 + 0.2, none: undefined }, undefined, odd), comment: odd };
  const text = writeXmlDocument(makeXmlElement("a", { odd }, [null, inner, makeXmlElement("c", {}, [null])]), odd);
  const { attributes, children } = parseXml(text);
  const clean = odd.replace("\u0007", "");
  expect(attributes.get("odd")).toBe(clean);
  expect(children.map((child) => [child.name, child.text, [...child.attributes]])).toEqual([
    ["b", clean, [["size", "0.3"]]],
    ["c", "", []],
  ]);
  // Two blanks stand before the closing mark: one ends the text, the other is the writer's own.
  expect(text.split("\n").slice(0, 4)).toEqual([
    '<?xml version="1.0" encoding="utf-8"?>',
    `<!-- <"Ä' & B"> - - -  -->`,
    `<a odd="&lt;&quot;Ä' &amp; B&quot;&gt; --- ">`,
    `  <!-- <"Ä' & B"> - - -  -->`,
  ]);
});

it.each([
  [1e-16, "0"],
  [-0, "0"],
  [Number.NaN, "0"],
  [Infinity, "0"],
  [123_456_789.123_456, "123456789.123"],
  [1e-7, "1e-7"],
  [1.5e21, "1.5e+21"],
  [-1 / 3, "-0.333333333333"],
])("writes the number %d as %s", (value, text) => {
  expect(formatXmlNumber(value)).toBe(text);
});
