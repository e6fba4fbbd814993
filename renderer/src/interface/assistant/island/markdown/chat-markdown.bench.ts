/*
 * Measures how long the parser takes on long texts chosen to slow it down. Each piece is repeated
 * to about `LENGTH` characters behind four different openings, and a staircase of nested lists is
 * added. Only the slowest median is reported against the yardstick.
 */
import { it } from "vitest";

import { measure } from "#test/support/bench/measure.ts";
import { reportAgainstYardstick } from "#test/support/bench/yardstick.ts";

import { parseChatMarkdown } from "./chat-markdown.ts";

const LENGTH = 131_072;

/** Answers, and texts that make a careless pattern start over at every character. */
const PIECES = [
  "A **plate** of `80 mm` with *four* holes:\n- one\n  - two\n\n| a | b |\n|---|---|\n| 1 | 2 |\n",
  "*a",
  "**a* ",
  "** ",
  "__a_",
  "`",
  "|",
  "| ",
  "|--",
  " ",
  "\t-",
  "#",
  "- a\n  b\n",
  "1. ",
  "\\|",
  "a\n",
];

it("parses a long message of any kind at once", () => {
  const repeated = PIECES.flatMap((piece) =>
    ["", "|", "**", "- "].map((start) => [JSON.stringify(start + piece), start + piece.repeat(LENGTH / piece.length)]),
  );
  // Line n has n spaces before its marker: 128,778 spaces and 130,809 characters in all, just
  // under `LENGTH`.
  const stairs = Array.from({ length: 508 }, (_, depth) => `${" ".repeat(depth)}- a`).join("\n");
  const times = [...repeated, ["ever deeper lists", stairs]].map(([what, text = ""]) => ({
    what,
    ms: measure(() => parseChatMarkdown(text), 5).median,
  }));
  const [slowest] = times.toSorted((a, b) => b.ms - a.ms);
  if (slowest) reportAgainstYardstick(`Markdown of ${LENGTH} characters like ${slowest.what}`, slowest.ms, 100);
});
