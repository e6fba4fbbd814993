import { isFiniteNumber, isRecord, isString } from "#foundation/basics/values/value-tests.ts";

import { BoundedMemory } from "./bounded-memory.ts";
import { firstText, type RecordNormalizer } from "./provider-record.ts";
import { previewText, toolCallLabel, toolResultText } from "./tool-call-text.ts";

const TOLD_ATTEMPT = 3;

/** Claude Code's stream: messages in blocks, and the answers of its tools as the user's messages. */
export function claudeRecordNormalizer(): RecordNormalizer {
  const labels = new BoundedMemory<string>();
  /** Each block of a message comes in a record of its own, so the count goes on from one to the next. */
  const blockCounts = new BoundedMemory<number>();

  function assistantBlock(block: unknown, messageId: string): readonly unknown[] {
    const index = blockCounts.get(messageId) ?? 0;
    blockCounts.set(messageId, index + 1);
    if (!isRecord(block)) return [];
    const { type, text, id, name, input } = block;
    const blockId = `${messageId}:${index}`;
    if (type === "text" && isString(text) && text.trim() !== "") {
      return [{ type: "assistant", message: { id: blockId, role: "assistant", text, streaming: false } }];
    }
    if (type !== "tool_use") return [];
    const callId = firstText(id, blockId);
    const command = toolCallLabel(firstText(name, "tool"), input);
    labels.set(callId, command);
    return [{ type, id: callId, command, state: "running" }];
  }

  function toolAnswer(block: unknown): readonly unknown[] {
    if (!isRecord(block) || block.type !== "tool_result") return [];
    const id = firstText(block.tool_use_id, "tool");
    return [
      {
        type: "tool_result",
        id,
        command: labels.get(id) ?? "tool",
        state: block.is_error === true ? "failed" : "completed",
        outputPreview: previewText(toolResultText(withoutImagePaths(block.content))),
      },
    ];
  }

  return (record) => {
    if (!isRecord(record)) return [record];
    const message = isRecord(record.message) ? record.message : {};
    const content = Array.isArray(message.content) ? message.content : null;
    switch (record.type) {
      case "system":
        return retryNotice(record);
      case "assistant":
        return content?.flatMap((block) => assistantBlock(block, firstText(message.id, "assistant"))) ?? [record];
      case "user":
        return content?.flatMap(toolAnswer) ?? [record];
      case "result":
        return turnResult(record);
      default:
        return [record];
    }
  };
}

/** It goes on for minutes, also with a key that was refused, and says so only here. Short troubles aren't worth a word. */
function retryNotice({ subtype, attempt, error_status: status, error }: Readonly<Record<string, unknown>>) {
  if (subtype !== "api_retry" || attempt !== TOLD_ATTEMPT) return [];
  const reason = [status, error].filter((part) => isFiniteNumber(part) || isString(part)).join(" ") || "no connection";
  const message = `Claude Code gets no answer from its model (${reason}) and keeps trying. Stop ends that.`;
  return [{ type: "error", code: "provider_retry", message, recoverable: false }];
}

/** Claude Code says of each picture where on this computer it has put it. That is nothing for a project that is passed on. */
const withoutImagePaths = (content: unknown): unknown =>
  Array.isArray(content)
    ? content.filter((item) => !(isRecord(item) && isString(item.text) && item.text.startsWith("[Image: source: ")))
    : content;

function turnResult(record: Readonly<Record<string, unknown>>): readonly unknown[] {
  const { input_tokens: inputTokens, output_tokens: outputTokens } = isRecord(record.usage) ? record.usage : {};
  const usage = {
    type: "usage",
    ...(isFiniteNumber(inputTokens) && { inputTokens }),
    ...(isFiniteNumber(outputTokens) && { outputTokens }),
  };
  if (record.is_error !== true) return [usage];
  const message = firstText(record.result, record.subtype, "The harness reported an error.");
  return [usage, { type: "error", code: "provider_error", message, recoverable: true }];
}
