/*
 * Shapes what an agent gets back: values as text of limited length, PNG pictures as image content,
 * and errors as text marked with `isError`. Error payloads pass through `toolTextContent` too, so
 * they keep to the same limit.
 */
import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";
import { apiErrorPayload } from "#interface/agent-api/errors/api-error.ts";
import type { ToolContent, ToolResult } from "#interface/host/assistant-bridge.ts";

const MAX_TOOL_TEXT_CHARS = 49_152;
/** A longer text in Base64 is of no use to read. */
const MAX_INLINE_DATA_CHARS = 2048;

/**
 * `JSON.stringify` calls this at all depths. Four Base64 characters hold three bytes, so 4000
 * characters become "<3000 bytes of base64 omitted>".
 */
const withoutData = (key: string, value: unknown): unknown =>
  key === "data" && isString(value) && value.length > MAX_INLINE_DATA_CHARS
    ? `<${Math.round((value.length * 3) / 4)} bytes of base64 omitted>`
    : value;

/** What fits into the agent's context. */
export function toolTextContent(value: unknown): ToolContent {
  // A string goes out without quotes. `JSON.stringify` gives undefined for undefined, hence the
  // "null".
  const text = isString(value) ? value : (JSON.stringify(value, withoutData, 1) ?? "null");
  if (text.length <= MAX_TOOL_TEXT_CHARS) return { type: "text", text };
  const note = `… (result shortened to ${MAX_TOOL_TEXT_CHARS} characters; ask for less, e.g. one body or a selector)`;
  // The note comes on top of the limit, and JSON cut here no longer parses.
  return { type: "text", text: `${text.slice(0, MAX_TOOL_TEXT_CHARS)}\n${note}` };
}

/** The pictures in a method's result. */
export function resultImages(result: unknown): readonly Extract<ToolContent, { readonly type: "image" }>[] {
  if (!isRecord(result)) return [];
  const listed: readonly unknown[] = Array.isArray(result.images) ? result.images : [];
  // The result may itself be a picture, which then comes before those in its `images`.
  return [result, ...listed].flatMap((image) =>
    isRecord(image) && image.mediaType === "image/png" && isString(image.data)
      ? [{ type: "image", data: image.data, mimeType: "image/png" }]
      : [],
  );
}

export const toolErrorResult = (error: unknown): ToolResult => ({
  content: [toolTextContent(apiErrorPayload(error))],
  isError: true,
});
