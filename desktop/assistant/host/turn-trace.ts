/*
 * Writes one turn to its own JSONL file, as a start record, the lines passed in and an end record,
 * or does nothing when no folder is given or can be made.
 */
import { createWriteStream } from "node:fs";
import { mkdir } from "node:fs/promises";
import { join } from "node:path";

/** What a developer can read of one turn afterwards. It never matters to the turn whether it can be written. */
export interface TurnTrace {
  line(text: string): void;
  end(record: object): void;
}

const NO_TRACE: TurnTrace = { line: () => {}, end: () => {} };

export async function openTurnTrace(folder: string | undefined, turnId: string, start: object): Promise<TurnTrace> {
  if (folder === undefined) return NO_TRACE;
  const startedAt = new Date().toISOString();
  // A time of 03:04:05.678Z becomes 03-04-05-678Z, and the id keeps only ASCII letters, digits and
  // hyphens, so it can't add a path separator.
  const name = `${startedAt.replaceAll(/[:.]/gu, "-")}-${turnId.replaceAll(/[^A-Za-z0-9-]/gu, "").slice(0, 64)}.jsonl`;
  try {
    await mkdir(folder, { recursive: true });
  } catch {
    return NO_TRACE;
  }
  // Without a listener, a failed write would be thrown as an uncaught error.
  const stream = createWriteStream(join(folder, name), { mode: 0o600 }).on("error", () => {});
  const line = (text: string): void => void stream.write(`${text}\n`);
  line(JSON.stringify({ type: "orvk.trace.start", ...start, turnId, startedAt }));
  return {
    line,
    end: (record) => void stream.end(`${JSON.stringify({ type: "orvk.trace.end", ...record })}\n`),
  };
}
