import { readFile } from "node:fs/promises";

import { atomicWrite, type WriteOptions } from "./atomic-write.ts";
import type { WriteQueue } from "./write-queue.ts";

type Change<State> = (state: State) => State;

interface StateFileOptions extends WriteOptions {
  /** Without indentation, for what nobody reads. */
  readonly isCompact?: boolean;
}

/** A small file in the user's data folder, in which the program keeps something. */
export interface StateFile<State> {
  read(): Promise<State>;
  /** Changes are made one after the other, so that none is lost. Those that have to wait are written together. */
  change(change: Change<State>): Promise<void>;
}

/** `parse` gets undefined where there is no file, or none that holds JSON. */
export function createStateFile<State>(
  path: string,
  parse: (raw: unknown) => State,
  queue: WriteQueue,
  { isCompact = false, ...options }: StateFileOptions = {},
): StateFile<State> {
  let waiting: Change<State>[] = [];
  let nextWrite: Promise<void> | null = null;

  const readText = (): Promise<string> => readFile(path, "utf8").catch(() => "");
  const parseText = (text: string): State => {
    try {
      return parse(JSON.parse(text));
    } catch {
      return parse(undefined);
    }
  };
  const writeChanges = async (): Promise<void> => {
    const changes = waiting;
    waiting = [];
    nextWrite = null;
    const state = changes.reduce((former, change) => change(former), parseText(await readText()));
    await atomicWrite(path, JSON.stringify(state, null, isCompact ? 0 : 2), options);
  };

  return {
    read: () => queue.run(path, async () => parseText(await readText())),
    change(change) {
      waiting.push(change);
      return (nextWrite ??= queue.run(path, writeChanges));
    },
  };
}
