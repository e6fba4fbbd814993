/*
 * Checks what the parser makes of short messages. The first table compares whole blocks through
 * `outline`, which shrinks them to strings and small objects; the second compares the inline nodes
 * themselves. Together they pin down the edge cases of lists, tables, headings and fences.
 */
import { describe, expect, it } from "vitest";

import { parseChatMarkdown, type Block } from "./chat-markdown.ts";
import type { Inline } from "./inline-markdown.ts";

/**
 * Written on both sides of an inline, so that an outline reads like its source again.
 */
const MARKS = { text: "", code: "`", strong: "**", em: "*" };
const inlineText = (inlines: readonly Inline[]): string =>
  inlines
    .map((inline) => {
      // Text and code hold a string; bold and italics hold children, which are read the same way.
      const text = "text" in inline ? inline.text : inlineText(inline.children);
      return MARKS[inline.kind] + text + MARKS[inline.kind];
    })
    .join("");

/** A short outline of what was understood. */
const outline = (block: Block): unknown => {
  switch (block.kind) {
    case "paragraph":
      return inlineText(block.inlines);
    case "heading":
      return { heading: inlineText(block.inlines) };
    case "code":
      return { code: block.text };
    case "table":
      return { table: [block.head, ...block.rows].map((row) => row.map(inlineText)) };
    case "list":
      // The key tells the sort of list and its first number at once: `3. x` gives the key 3, a
      // bullet list the key •.
      return { [block.ordered ? block.start : "•"]: block.items.map((item) => item.map(outline)) };
    // no default
  }
};

describe("Markdown of agents", () => {
  // Each row is a text and then one outline for each block expected from it, in order.
  it.each<[text: string, ...outline: unknown[]]>([
    ["one\r\ntwo\rthree", "one\ntwo\nthree"],
    ["text\n- a\n\n- b", "text", { "•": [["a"]] }, { "•": [["b"]] }],
    ["3. x\n4) y", { 3: [["x"], ["y"]] }],
    ["0. x", { 1: [["x"]] }],
    ["* a\n1. b", { "•": [["a"]] }, { 1: [["b"]] }],
    ["- a\n  - b\n    - c\n- d", { "•": [["a", { "•": [["b", { "•": [["c"]] }]] }], ["d"]] }],
    ["  - a\n- b", { "•": [["a"]] }, { "•": [["b"]] }],
    ["- a\n  1. b\n  - c", { "•": [["a", { 1: [["b"]] }, { "•": [["c"]] }]] }],
    ["- a\n  more\nafter", { "•": [["a more"]] }, "after"],
    ["| a | b |\n|:--|--:|\n| `x` \\| y |\nend", { table: [["a", "b"], ["`x` | y"]] }, "end"],
    ["| a |\n| - |", "| a |\n| - |"],
    ["# One #\n####### seven\n#tag", { heading: "One #" }, "####### seven\n#tag"],
    ["a\n```js\n# no\n\n  *x*\n```\nb", "a", { code: "# no\n\n  *x*" }, "b"],
    ["```\nopen\n- end", { code: "open\n- end" }],
    ["![x](y) <b>z</b> ~~s~~\n> q", "![x](y) <b>z</b> ~~s~~\n> q"],
  ])("reads %j", (text, ...expected) => {
    expect(parseChatMarkdown(text).map(outline)).toEqual(expected);
  });

  // These need the full nodes: an outline writes `**b**` both for a bold b and for asterisks left
  // as text, so it could not tell the two apart.
  it.each<[text: string, expected: readonly Inline[]]>([
    [
      "**a *b* c**",
      [
        {
          kind: "strong",
          children: [
            { kind: "text", text: "a " },
            { kind: "em", children: [{ kind: "text", text: "b" }] },
            { kind: "text", text: " c" },
          ],
        },
      ],
    ],
    ["2 * 3 * 4", [{ kind: "text", text: "2 * 3 * 4" }]],
    [
      "`**a**` __b__ snake_case_name",
      [
        { kind: "code", text: "**a**" },
        { kind: "text", text: " " },
        { kind: "strong", children: [{ kind: "text", text: "b" }] },
        { kind: "text", text: " snake_case_name" },
      ],
    ],
  ])("reads the marks in %j", (text, inlines) => {
    expect(parseChatMarkdown(text)).toEqual([{ kind: "paragraph", inlines }]);
  });
});
