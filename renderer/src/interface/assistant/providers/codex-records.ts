/*
 * Turns the records of one Codex stream into the simpler records that the event mapping reads,
 * each giving none, one or several. The function that is returned keeps the current turn's id
 * between calls, so a stream needs its own normalizer and its records must come in order. Turn and
 * error records are dealt with there, while items go on to itemRecords, which picks a shape by the
 * item's type and leaves states, output previews and tool names to the helpers below it.
 */
import { isFiniteNumber, isRecord, isString } from "#foundation/basics/values/value-tests.ts";

import { firstText, type RecordNormalizer } from "./provider-record.ts";
import { previewText, toolCallLabel, toolResultText } from "./tool-call-text.ts";

type Item = Readonly<Record<string, unknown>>;

const ITEM_TAGS: ReadonlySet<unknown> = new Set(["item.started", "item.updated", "item.completed"]);

/** Codex' stream: items that start, change and complete. It numbers them anew in each turn. */
export function codexRecordNormalizer(): RecordNormalizer {
  let turnId = "";
  return (record) => {
    if (!isRecord(record)) return [record];
    const { type, turn_id: hostTurnId, item } = record;
    // Only a record that carries a text turn_id sets the prefix; a turn.started without one leaves
    // the earlier id in place. With turn "t1", "item_0" becomes "t1:item_0", so the same number in
    // the next turn doesn't overwrite it.
    if (type === "turn.started" && isString(hostTurnId)) turnId = hostTurnId;
    if (type === "thread.started") return [];
    if (type === "turn.completed") return [record, ...turnUsage(record)];
    if (type === "error") return [{ ...record, message: plainMessage(record.message) }];
    // The host says with its own record how the program ended; the program says what went wrong.
    if (type === "turn.failed") return isString(hostTurnId) ? [record] : [record, turnError(record)];
    if (!ITEM_TAGS.has(type)) return [record];
    if (!isRecord(item)) return [];
    const itemId = firstText(item.id, "item");
    return itemRecords(item, turnId ? `${turnId}:${itemId}` : itemId, type === "item.completed");
  };
}

function turnUsage({ usage }: Item): readonly unknown[] {
  if (!isRecord(usage)) return [];
  const { input_tokens: inputTokens, output_tokens: outputTokens } = usage;
  const params = {
    ...(isFiniteNumber(inputTokens) && { inputTokens }),
    ...(isFiniteNumber(outputTokens) && { outputTokens }),
  };
  return [{ type: "usage", params }];
}

/** Codex passes a refusal on as the JSON text that the model's server sent. */
function plainMessage(message: unknown): string {
  const text = firstText(message);
  try {
    const answer: unknown = JSON.parse(text);
    // JSON of another shape falls back to the whole text, just as text that can't be parsed does
    // in the catch.
    return firstText(isRecord(answer) && isRecord(answer.error) && answer.error.message, text);
  } catch {
    return text;
  }
}

const turnError = ({ error }: Item): unknown => ({
  type: "error",
  params: { code: "turn_failed", message: plainMessage(isRecord(error) && error.message) || "The turn failed." },
});

/**
 * Messages and reasoning are held back until they complete, so their text comes once and whole.
 * Commands and tool calls are passed on at every stage under the same id, so a later record can
 * update an earlier one.
 */
function itemRecords(item: Item, id: string, isCompleted: boolean): readonly unknown[] {
  const { type, message } = item;
  const text = firstText(item.text);
  switch (type) {
    case "agent_message":
      return isCompleted && text ? [{ type, item: { id, text, streaming: false } }] : [];
    case "reasoning":
      return isCompleted && text ? [{ type, item: { id, summary: text, streaming: false } }] : [];
    case "command_execution":
      return [{ type, item: shellCommand(item, id, isCompleted) }];
    case "mcp_tool_call":
      return [{ type: "command", item: toolCall(item, id, isCompleted) }];
    case "file_change":
      // One item can change several files, so each gets the item's id and its index, such as
      // "t1:item_3:0". Entries that aren't records are dropped before the numbering.
      return (Array.isArray(item.changes) ? item.changes : []).filter(isRecord).map(({ path, kind }, index) => ({
        type,
        item: {
          id: `${id}:${index}`,
          path: firstText(path, "file"),
          change: kind === "add" ? "create" : firstText(kind, "modify"),
        },
      }));
    case "error":
      return [{ type, item: { code: "item_error", message: firstText(message, "Error") } }];
    default:
      return [];
  }
}

function itemState(status: unknown, isCompleted: boolean): string {
  // Failure is tested first because a failed item also arrives as item.completed. After that,
  // completion counts even if the status is missing or still says something else.
  if (status === "failed" || status === "declined") return "failed";
  return status === "completed" || isCompleted ? "completed" : "running";
}

function shellCommand(item: Item, id: string, isCompleted: boolean): object {
  const { exit_code: exitCode } = item;
  const output = firstText(item.aggregated_output);
  return {
    id,
    command: firstText(item.command, "command"),
    state: itemState(item.status, isCompleted),
    ...(isFiniteNumber(exitCode) && { exitCode }),
    ...(output && { outputPreview: previewText(output) }),
  };
}

function toolCall(item: Item, id: string, isCompleted: boolean): object {
  const { error, result } = item;
  const name = [item.server, item.tool].filter((part) => isString(part) && part !== "").join(".");
  const answer = isRecord(result) ? toolResultText(result.content) : "";
  // An error's own message goes before whatever the tool answered, and the answer fills in when
  // the error has no text.
  const output = isRecord(error) ? firstText(error.message, answer) : answer;
  return {
    id,
    command: toolCallLabel(name || "tool", item.arguments),
    state: isRecord(error) ? "failed" : itemState(item.status, isCompleted),
    ...(output && { outputPreview: previewText(output) }),
  };
}
