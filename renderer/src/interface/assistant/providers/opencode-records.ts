/*
 * Translates OpenCode's stream into the records that the event mappers know. Each normalizer keeps
 * its own memory of tool labels by call id, so it must serve one stream only. Step marks vanish,
 * tool calls and errors are rewritten, and anything else passes through untouched.
 */
import { isRecord } from "#foundation/basics/values/value-tests.ts";

import { BoundedMemory } from "./bounded-memory.ts";
import { firstText, type RecordNormalizer } from "./provider-record.ts";
import { previewText, toolCallLabel } from "./tool-call-text.ts";

/** OpenCode puts the server's name before each tool. */
const SERVER_PREFIX = /^orvk_/;

/** OpenCode's stream: parts of messages, and calls of tools once they are done. */
export function openCodeRecordNormalizer(): RecordNormalizer {
  const labels = new BoundedMemory<string>();

  function toolCall(part: Readonly<Record<string, unknown>>): object {
    const id = firstText(part.callID, part.id, "tool");
    const { status, input, output, error } = isRecord(part.state) ? part.state : {};
    const tool = firstText(part.tool, "tool").replace(SERVER_PREFIX, "");
    // The label made at the first sight of a call is used again while it is remembered, so a later
    // record with other input doesn't rename it.
    const command = labels.get(id) ?? toolCallLabel(tool, input);
    labels.set(id, command);
    const answer = firstText(output, error);
    return {
      id,
      command,
      state: status === "error" ? "failed" : firstText(status, "running"),
      ...(answer && { outputPreview: previewText(answer) }),
    };
  }

  return (record) => {
    if (!isRecord(record)) return [record];
    const { type, part, error } = record;
    if (type === "step_start" || type === "step_finish") return [];
    if (type === "tool_use" && isRecord(part)) return [{ type: "tool", part: toolCall(part) }];
    if (type === "error" && isRecord(error)) {
      // The most specific text wins; firstText skips the false that comes from an error without
      // data.
      const message = firstText(isRecord(error.data) && error.data.message, error.message, error.name);
      return [{ type, message }];
    }
    return [record];
  };
}
