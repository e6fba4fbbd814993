/*
 * Keeps a small table in threads.json that leads from a thread's id to the agent program and
 * conversation behind it. Whatever is read passes through readBindings, which drops unusable
 * entries one by one and keeps the others. Saving changes the table through the write queue, and
 * whenWritten lets a caller wait until that queue is empty before the program ends.
 */
import { join } from "node:path";

import { fieldsOf } from "#foundation/basics/values/fields-of.ts";
import { isRecord } from "#foundation/basics/values/value-tests.ts";
import { isAgentProvider, type AgentProvider } from "#foundation/model/assistant/agent-providers.ts";

import { createStateFile } from "../../files/state-file.ts";
import { createWriteQueue } from "../../files/write-queue.ts";

/** Which conversation of which agent program a thread of the assistant is. */
export interface ThreadBinding {
  readonly provider: AgentProvider;
  /** What the program calls it; null until it has said so. */
  readonly nativeId: string | null;
  readonly workspace: string;
}

type Bindings = Readonly<Record<string, ThreadBinding>>;

const MOST_BINDINGS = 200;
const NATIVE_ID = /^[A-Za-z0-9_-]{1,128}$/u;

export const isNativeId = (value: unknown): value is string => typeof value === "string" && NATIVE_ID.test(value);

/** Kept on this computer, so that threads go on after the program was started anew. */
export interface ThreadBindings {
  find(threadId: string): Promise<ThreadBinding | null>;
  save(threadId: string, binding: ThreadBinding): Promise<void>;
  whenWritten(): Promise<void>;
}

export function openThreadBindings(dataDir: string): ThreadBindings {
  const queue = createWriteQueue();
  // Readable and writable by its owner alone.
  const file = createStateFile(join(dataDir, "threads.json"), readBindings, queue, { mode: 0o600, isCompact: true });
  return {
    // The Map holds only the table's own entries, so a name that every object inherits, such as
    // "constructor", gives null.
    find: async (threadId) => new Map(Object.entries(await file.read())).get(threadId) ?? null,
    // Keeps the last 200 entries: with a 201st thread the first is dropped. A thread that is saved
    // again keeps its place and doesn't move to the end.
    save: (threadId, binding) =>
      file.change((bindings) =>
        Object.fromEntries(Object.entries({ ...bindings, [threadId]: binding }).slice(-MOST_BINDINGS)),
      ),
    whenWritten: () => queue.whenEmpty(),
  };
}

const readBindings = (raw: unknown): Bindings =>
  Object.fromEntries(
    Object.entries(fieldsOf(raw)).filter((entry): entry is [string, ThreadBinding] => isBinding(entry[1])),
  );

/**
 * The conversation's id must be there, if only as null; an entry without it is dropped.
 */
const isBinding = (value: unknown): value is ThreadBinding =>
  isRecord(value) &&
  isAgentProvider(value["provider"]) &&
  (value["nativeId"] === null || isNativeId(value["nativeId"])) &&
  typeof value["workspace"] === "string";
