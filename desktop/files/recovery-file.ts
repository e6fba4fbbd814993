/*
 * Stores unsaved work as JSON files in the data folder and reads, replaces or removes them for the
 * page. Each call first lists the copies there, newest first, and then picks one by its depth, 0
 * being the newest. No count is held in memory: the file names alone tell which copies exist and
 * in what order.
 */
import { readdir, readFile, rm } from "node:fs/promises";
import { join } from "node:path";

import type { BridgeHandlers } from "../contract/bridge-kinds.ts";
import type { RecoveryCopy } from "../contract/desktop-bridge.ts";

import { atomicWrite } from "./atomic-write.ts";
import { textPieces } from "./text-pieces.ts";
import type { WriteQueue } from "./write-queue.ts";

type RecoveryHandlers = Pick<
  BridgeHandlers,
  "project.readRecovery" | "project.writeRecovery" | "project.clearRecovery"
>;

/**
 * The first copy has no number and counts as 0. Zeros in front don't match, so each number has
 * exactly one name.
 */
const COPY_NAME = /^korvath-recovery(?:\.([1-9]\d*))?\.json$/;

/** Keeps the user's unsaved work, in case the program ends before it is saved: a numbered file for each copy. */
export function recoveryFileHandlers(dataFolder: string, queue: WriteQueue): RecoveryHandlers {
  const pathOf = (number: number): string =>
    join(dataFolder, `korvath-recovery${number === 0 ? "" : `.${number}`}.json`);
  /** The task gets the numbers of the copies, the newest first. */
  const withCopies = <Result>(task: (numbers: readonly number[]) => Promise<Result>): Promise<Result> =>
    queue.run(pathOf(0), async () => {
      const names = await readdir(dataFolder).catch(() => []);
      const matches = names.map((name) => COPY_NAME.exec(name)).filter((match) => match !== null);
      // Compared as numbers, as text would put 2 above 10: a plain file, 2 and 10 give [10, 2, 0].
      return task(matches.map(([, number = 0]) => Number(number)).toSorted((a, b) => b - a));
    });
  const read = async ([number, ...older]: readonly number[]): Promise<RecoveryCopy | null> => {
    const json = number === undefined ? null : await readFile(pathOf(number), "utf8").catch(() => null);
    // A copy that can't be read ends the search but stays on the disk; only one that was read and
    // doesn't parse is removed.
    if (number === undefined || json === null) return null;
    const copy = parseCopy(json);
    if (copy) return copy;
    // It would hide the older ones.
    await rm(pathOf(number), { force: true });
    return read(older);
  };

  return {
    "project.readRecovery": (depth) => withCopies((numbers) => read(numbers.slice(Number(depth ?? 0)))),
    async "project.writeRecovery"(text, keepsFormer) {
      const parts: readonly unknown[] = Array.isArray(text) ? text : [text];
      if (!parts.every((part) => typeof part === "string")) throw new Error("Invalid recovery text");
      const when = new Date().toISOString();
      await withCopies(([newest]) => {
        // With 3 as the newest, the text replaces copy 3, or becomes copy 4 if the former is to be
        // kept. Without any copy it is 0 either way.
        const number = newest === undefined ? 0 : newest + (keepsFormer === true ? 1 : 0);
        return atomicWrite(pathOf(number), jsonPieces(parts, when));
      });
    },
    "project.clearRecovery": (depth) =>
      withCopies(async (numbers) => {
        const number = numbers[Number(depth ?? 0)];
        // A depth beyond the oldest copy removes nothing. The others keep their numbers, so gaps
        // may remain.
        if (number !== undefined) await rm(pathOf(number), { force: true });
      }),
  };
}

/** The copy as JSON. A large text in one go would keep the window's other calls waiting. */
function* jsonPieces(parts: readonly string[], when: string): Generator<string, void, undefined> {
  yield '{"text":"';
  // Each piece is escaped by itself and loses its own quotes, so that together they form one JSON
  // string: `a"` and `b` become `a\"b`.
  for (const part of parts) for (const piece of textPieces(part)) yield JSON.stringify(piece).slice(1, -1);
  yield `","when":${JSON.stringify(when)}}`;
}

function parseCopy(json: string): RecoveryCopy | null {
  try {
    // JSON that holds just null throws here as well, and so counts as damaged.
    const { text, when }: Partial<Record<keyof RecoveryCopy, unknown>> = JSON.parse(json);
    return typeof text === "string" && typeof when === "string" ? { text, when } : null;
  } catch {
    return null;
  }
}
