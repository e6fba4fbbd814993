import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";

const PREVIEW_LIMIT = 4000;
const LABEL_FIELDS = ["method", "id", "view", "query"];
/** The server's part of an MCP tool's name. */
const SERVER_PREFIX = /^mcp__[^_]+(?:_[^_]+)*?__/;

export const previewText = (text: string): string =>
  text.length > PREVIEW_LIMIT ? `${text.slice(0, PREVIEW_LIMIT)} …` : text;

/** What a tool answered, as one text. */
export function toolResultText(content: unknown): string {
  if (isString(content)) return content;
  if (!Array.isArray(content)) return "";
  return content
    .filter(isRecord)
    .flatMap(({ type, text }) => {
      if (type === "image") return ["[image]"];
      return type === "text" && isString(text) ? [text] : [];
    })
    .join("\n");
}

/** The tool with what says most about the call: "orvk_call · feature.create". */
export function toolCallLabel(name: string, input: unknown): string {
  const tool = name.replace(SERVER_PREFIX, "");
  const argument = isRecord(input)
    ? LABEL_FIELDS.map((field) => input[field]).find((value) => isString(value) && value !== "")
    : undefined;
  return isString(argument) ? `${tool} · ${argument}` : tool;
}
