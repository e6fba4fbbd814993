import { join } from "node:path";

import { createStateFile } from "../../files/state-file.ts";
import { createWriteQueue } from "../../files/write-queue.ts";

import type { StoredTexts } from "./page-message.ts";

/** What the page stores, such as settings and the folders of the Home screen, in a file that outlasts a power cut. */
export interface StorageCopy {
  readonly read: () => Promise<StoredTexts>;
  readonly keep: (texts: StoredTexts) => void;
  readonly whenWritten: () => Promise<void>;
}

export function createStorageCopy(dataFolder: string): StorageCopy {
  const queue = createWriteQueue();
  const file = createStateFile(join(dataFolder, "korvath-storage.json"), parseTexts, queue);
  return {
    read: () => file.read(),
    keep(texts) {
      // The browser has them as well.
      file.change(() => texts).catch(() => {});
    },
    whenWritten: () => queue.whenEmpty(),
  };
}

const parseTexts = (raw: unknown): StoredTexts =>
  Object.fromEntries(
    Object.entries(Object(raw)).filter((entry): entry is [string, string] => typeof entry[1] === "string"),
  );
