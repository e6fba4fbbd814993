export type Inline =
  | { readonly kind: "text" | "code"; readonly text: string }
  | { readonly kind: "strong" | "em"; readonly children: readonly Inline[] };

/**
 * Code, bold with asterisks, bold with underscores, italics. One pattern, which reads a text once: a search for each
 * of them takes seconds for a long message. No part of it can match the same characters in two ways.
 */
const MARKS = /`([^`]+)`|\*\*([^*]+(?:\*(?!\*)[^*]*)*)\*\*|__([^_]+)__|\*([^*\s][^*]*)\*/g;

const HAS_MARKS = /[`*_]/;

export function inlineMarkdown(text: string): readonly Inline[] {
  if (text !== "" && !HAS_MARKS.test(text)) return [{ kind: "text", text }];
  const inlines: Inline[] = [];
  let end = 0;
  for (const match of text.matchAll(MARKS)) {
    const [whole, code, starred, underscored, italic] = match;
    if (match.index > end) inlines.push({ kind: "text", text: text.slice(end, match.index) });
    end = match.index + whole.length;
    const bold = starred ?? underscored;
    if (code !== undefined) inlines.push({ kind: "code", text: code });
    else if (bold !== undefined) inlines.push({ kind: "strong", children: inlineMarkdown(bold) });
    else inlines.push({ kind: "em", children: inlineMarkdown(italic ?? "") });
  }
  if (end < text.length) inlines.push({ kind: "text", text: text.slice(end) });
  return inlines;
}
