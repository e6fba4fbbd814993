import { memo, type ReactNode } from "react";

import { parseChatMarkdown, type Block } from "./chat-markdown.ts";
import type { Inline } from "./inline-markdown.ts";

import "./markdown-text.css";

/** An agent's text. It becomes elements, never markup: nothing in it can make a link or run. */
export const MarkdownText = memo(function MarkdownText({ text }: { readonly text: string }): ReactNode {
  return <div className="kor-markdown">{parseChatMarkdown(text).map(blockElement)}</div>;
});

function blockElement(block: Block, key: number): ReactNode {
  switch (block.kind) {
    case "paragraph":
      return <p key={key}>{block.inlines.map(inlineElement)}</p>;
    case "heading":
      return (
        <p key={key}>
          <strong>{block.inlines.map(inlineElement)}</strong>
        </p>
      );
    case "code":
      return (
        // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- it scrolls with the keys
        <pre key={key} tabIndex={0}>
          {block.text}
        </pre>
      );
    case "table":
      return (
        // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- it scrolls with the keys
        <div key={key} className="kor-markdown-table" tabIndex={0}>
          <table>
            <thead>
              <tr>{block.head.map((cell, column) => cellElement("th", cell, column))}</tr>
            </thead>
            <tbody>
              {block.rows.map((row, index) => (
                // oxlint-disable-next-line react/no-array-index-key -- a text has no other keys
                <tr key={index}>{row.map((cell, column) => cellElement("td", cell, column))}</tr>
              ))}
            </tbody>
          </table>
        </div>
      );
    case "list": {
      // oxlint-disable-next-line react/no-array-index-key -- a text has no other keys
      const items = block.items.map((item, index) => <li key={index}>{item.map(blockElement)}</li>);
      return block.ordered ? (
        <ol key={key} start={block.start}>
          {items}
        </ol>
      ) : (
        <ul key={key}>{items}</ul>
      );
    }
    // no default
  }
}

const cellElement = (Cell: "th" | "td", inlines: readonly Inline[], key: number): ReactNode => (
  <Cell key={key}>{inlines.map(inlineElement)}</Cell>
);

function inlineElement(inline: Inline, key: number): ReactNode {
  switch (inline.kind) {
    case "text":
      return inline.text;
    case "code":
      return <code key={key}>{inline.text}</code>;
    case "strong":
      return <strong key={key}>{inline.children.map(inlineElement)}</strong>;
    case "em":
      return <em key={key}>{inline.children.map(inlineElement)}</em>;
    // no default
  }
}
