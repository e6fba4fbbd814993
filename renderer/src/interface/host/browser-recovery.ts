import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";
import { deviceStorage } from "#store/device-storage.ts";

import type { RecoveryCopy } from "./desktop-bridge.ts";
import type { Host } from "./host.ts";

const RECOVERY_KEY = "vovarovad-korvath:recovery";

/** Keeps the copies in the page's own storage: the newest, and within its record the older ones. */
export const browserRecovery: Host["recovery"] = {
  read: async (depth = 0) => readPile()[depth] ?? null,
  async write(text, keepsFormer = false) {
    const older = readPile().slice(keepsFormer ? 0 : 1);
    const copy: RecoveryCopy = { text: [text].flat().join(""), when: new Date().toISOString() };
    writePile([copy, ...older]);
    // Otherwise the older copy would be taken for this one, and replaced by the next.
    if (keepsFormer && older.length > 0 && readPile().length === older.length) throw new Error("The storage is full");
  },
  clear: async (depth = 0) => writePile(readPile().toSpliced(depth, 1)),
};

const isCopy = (value: unknown): value is RecoveryCopy =>
  isRecord(value) && isString(value.text) && isString(value.when);

function readPile(): readonly RecoveryCopy[] {
  try {
    const stored: unknown = JSON.parse(deviceStorage.read(RECOVERY_KEY) ?? "null");
    if (!isRecord(stored)) return [];
    const pile: readonly unknown[] = Array.isArray(stored.older) ? [stored, ...stored.older] : [stored];
    return pile.filter(isCopy).map(({ text, when }) => ({ text, when }));
  } catch {
    return [];
  }
}

function writePile([newest, ...older]: readonly RecoveryCopy[]): void {
  try {
    if (newest) deviceStorage.write(RECOVERY_KEY, JSON.stringify({ ...newest, ...(older.length > 0 && { older }) }));
    else localStorage.removeItem(RECOVERY_KEY);
  } catch {
    // Where nothing can be stored there is nothing to remove.
  }
}
