/*
 * Turns a message into a flat row of blocks, reading it line by line with one index that only
 * moves forward. `parseChatMarkdown` tries the kinds of block in a fixed order, and lines that fit
 * none gather into a paragraph, which is flushed before the next block is added. List lines are
 * first collected flat by `takeListLine`, then nested by `listsOf` according to their indents.
 * Texts other than code go through `inlineMarkdown`.
 */
import { inlineMarkdown, type Inline } from "./inline-markdown.ts";

type Cells = readonly (readonly Inline[])[];

export interface ListBlock {
  readonly kind: "list";
  readonly ordered: boolean;
  readonly start: number;
  /** Each with its paragraph first, then the lists inside it. */
  readonly items: readonly (readonly Block[])[];
}

export type Block =
  | { readonly kind: "paragraph" | "heading"; readonly inlines: readonly Inline[] }
  | { readonly kind: "code"; readonly text: string }
  | { readonly kind: "table"; readonly head: Cells; readonly rows: readonly Cells[] }
  | ListBlock;

interface ListItem {
  readonly indent: number;
  readonly ordered: boolean;
  /** 0 for bullets. */
  readonly number: number;
  /**
   * Not readonly, since continuation lines are added to it.
   */
  text: string;
}

const FENCE = /^\s*```/;
/**
 * Each cell needs two dashes or more, so `| - |` makes no table.
 */
const TABLE_SEPARATOR = /^\s*\|(?:\s*:?-{2,}:?\s*\|)+\s*$/;
const HEADING = /^#{1,6}\s+(.*)$/s;
/**
 * At most three digits, so a line that starts with a year, such as `1999. `, stays text.
 */
const LIST_ITEM = /^(\s*)(?:[-*•]|(\d{1,3})[.)])\s+(.*)$/s;
const CONTINUATION = /^\s{2}/;
const PIPE = /(?<!\\)\|/;

const isBlank = (line: string): boolean => line.trim() === "";

function isTableRow(line: string | undefined): line is string {
  const row = line?.trim() ?? "";
  // The length keeps out a lone `|`, which both starts and ends with a pipe.
  return row.length > 1 && row.startsWith("|") && row.endsWith("|");
}

const cellsOf = (row: string): Cells =>
  row
    .trim()
    .slice(1, -1)
    .split(PIPE)
    .map((cell) => inlineMarkdown(cell.trim().replaceAll("\\|", "|")));

/** The small part of Markdown that agents' answers are shown with. All else stays text. */
export function parseChatMarkdown(text: string): readonly Block[] {
  const lines = text.split(/\r\n?|\n/);
  const blocks: Block[] = [];
  let paragraph: string[] = [];
  // Must run before any other block is pushed, or the paragraph would land after it.
  const flush = (): void => {
    if (paragraph.length > 0) blocks.push({ kind: "paragraph", inlines: inlineMarkdown(paragraph.join("\n")) });
    paragraph = [];
  };

  let at = 0;
  // Reads on from `at` and stops at the first line answered with undefined, leaving `at` on that
  // line. An empty string is kept, so blank lines survive inside code.
  const take = <Taken>(read: (line: string) => Taken | undefined): Taken[] => {
    const taken: Taken[] = [];
    for (; at < lines.length; at += 1) {
      const one = read(lines[at] ?? "");
      if (one === undefined) break;
      taken.push(one);
    }
    return taken;
  };
  while (at < lines.length) {
    const line = lines[at] ?? "";
    const [, heading] = HEADING.exec(line) ?? [];
    if (FENCE.test(line)) {
      flush();
      at += 1;
      const code = take((next) => (FENCE.test(next) ? undefined : next));
      blocks.push({ kind: "code", text: code.join("\n") });
      // Steps over the closing fence. Where the text ended without one, this only moves further
      // past the end.
      at += 1;
    } else if (isBlank(line)) {
      flush();
      at += 1;
    } else if (isTableRow(line) && TABLE_SEPARATOR.test(lines[at + 1] ?? "")) {
      flush();
      at += 2;
      const rows = take((next) => (isTableRow(next) ? cellsOf(next) : undefined));
      blocks.push({ kind: "table", head: cellsOf(line), rows });
    } else if (heading !== undefined) {
      flush();
      at += 1;
      blocks.push({ kind: "heading", inlines: inlineMarkdown(heading) });
    } else if (LIST_ITEM.test(line)) {
      flush();
      const items: ListItem[] = [];
      // `take` stops at undefined only, so false has to become that.
      take((next) => takeListLine(next, items) || undefined);
      blocks.push(...listsOf(items));
    } else {
      paragraph.push(line);
      at += 1;
    }
  }
  flush();
  return blocks;
}

/** Answers whether the line belongs to the list. */
function takeListLine(line: string, items: ListItem[]): boolean {
  const [, indent = "", number, text = ""] = LIST_ITEM.exec(line) ?? [];
  const last = items.at(-1);
  if (LIST_ITEM.test(line)) {
    items.push({ indent: indent.length, ordered: number !== undefined, number: Number(number ?? 0), text });
  } else if (last && !isBlank(line) && CONTINUATION.test(line)) {
    last.text += ` ${line.trim()}`;
  } else {
    return false;
  }
  return true;
}

function listsOf(items: readonly ListItem[]): ListBlock[] {
  let at = 0;
  // Shares `at` with its nested calls. In `- a`, `  - b`, `- c`, the deeper b is read by a nested
  // call into the entry of a; c has a smaller indent than b, ends that call and becomes the second
  // entry.
  const readList = (first: ListItem): ListBlock => {
    const entries: Block[][] = [];
    for (let item = items[at]; item && item.indent >= first.indent; item = items[at]) {
      const entry = entries.at(-1);
      if (entry && item.indent > first.indent) {
        entry.push(readList(item));
        continue;
      }
      // A bullet among numbers, or the reverse, ends this list. The caller then starts another
      // from the same item.
      if (item.ordered !== first.ordered) break;
      entries.push([{ kind: "paragraph", inlines: inlineMarkdown(item.text) }]);
      at += 1;
    }
    // Bullets and `0.` both have number 0 and so start at 1.
    return { kind: "list", ordered: first.ordered, start: first.number || 1, items: entries };
  };
  const lists: ListBlock[] = [];
  for (let first = items[at]; first; first = items[at]) lists.push(readList(first));
  return lists;
}
