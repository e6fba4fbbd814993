import { readFile, rm } from "node:fs/promises";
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

/** Keeps the user's unsaved work, in case the program ends before it is saved. */
export function recoveryFileHandlers(dataFolder: string, queue: WriteQueue): RecoveryHandlers {
  const path = join(dataFolder, "korvath-recovery.json");
  return {
    "project.readRecovery": () =>
      queue.run(path, async () => {
        try {
          return parseCopy(JSON.parse(await readFile(path, "utf8")));
        } catch {
          return null;
        }
      }),
    async "project.writeRecovery"(text) {
      if (typeof text !== "string") throw new Error("Invalid recovery text");
      const when = new Date().toISOString();
      await queue.run(path, () => atomicWrite(path, jsonPieces({ text, when })));
    },
    "project.clearRecovery": () => queue.run(path, () => rm(path, { force: true })),
  };
}

/** The copy as JSON. A large text in one go would keep the window's other calls waiting. */
function* jsonPieces({ text, when }: RecoveryCopy): Generator<string, void, undefined> {
  yield '{"text":"';
  for (const piece of textPieces(text)) yield JSON.stringify(piece).slice(1, -1);
  yield `","when":${JSON.stringify(when)}}`;
}

function parseCopy(copy: Partial<Record<keyof RecoveryCopy, unknown>> | null): RecoveryCopy | null {
  const { text, when } = copy ?? {};
  return typeof text === "string" && typeof when === "string" ? { text, when } : null;
}
