import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";
import { deviceStorage } from "#store/device-storage.ts";

import type { RecoveryCopy } from "./desktop-bridge.ts";
import type { Host } from "./host.ts";

const RECOVERY_KEY = "vovarovad-korvath:recovery";

interface StoredCopy extends RecoveryCopy {
  /** The page that wrote it. */
  readonly page?: string;
}

/**
 * Keeps the copies in the browser's own storage: the newest, and within its record the older ones. All tabs share it,
 * but each sees only its own copy, and those of pages that are gone.
 */
export function createBrowserRecovery(): Host["recovery"] {
  const page = Math.random().toString(36).slice(2);
  let presence: Promise<void> | null = null;
  const readCopies = async () => {
    const present = await presentPages();
    const pile = readPile();
    const own = pile.filter((copy) => copy.page === page);
    const left = pile.filter((copy) => copy.page === undefined || !present.has(copy.page));
    return { pile, visible: [...new Set([...own, ...left])] };
  };
  return {
    async read(depth = 0) {
      const { visible } = await readCopies();
      const copy = visible[depth];
      return copy ? { text: copy.text, when: copy.when } : null;
    },
    async write(text, keepsFormer = false) {
      await (presence ??= showPresence(page));
      const { pile, visible } = await readCopies();
      const older = keepsFormer ? pile : pile.filter((copy) => copy !== visible[0]);
      writePile([{ text: [text].flat().join(""), when: new Date().toISOString(), page }, ...older]);
      // Otherwise the older copy would be taken for this one, and replaced by the next.
      if (keepsFormer && older.length > 0 && readPile().length === older.length) throw new Error("The storage is full");
    },
    async clear(depth = 0) {
      const { pile, visible } = await readCopies();
      writePile(pile.filter((copy) => copy !== visible[depth]));
    },
  };
}

const LOCK_PREFIX = `${RECOVERY_KEY} `;

/** Where there are none, pages can't tell of each other, and each takes itself for the only one. */
const pageLocks = (): LockManager | null =>
  "navigator" in globalThis && "locks" in navigator ? navigator.locks : null;

/** For as long as the page is there. Resolves once others can tell. */
const showPresence = (page: string): Promise<void> =>
  new Promise((resolve) => {
    const hold = (): Promise<never> => {
      resolve();
      return new Promise(() => {});
    };
    const held = pageLocks()?.request(LOCK_PREFIX + page, hold) ?? Promise.resolve();
    held.then(resolve, () => resolve());
  });

async function presentPages(): Promise<ReadonlySet<string>> {
  const locks = await pageLocks()?.query();
  const names = locks?.held?.flatMap(({ name = "" }) => (name.startsWith(LOCK_PREFIX) ? name : [])) ?? [];
  return new Set(names.map((name) => name.slice(LOCK_PREFIX.length)));
}

const isCopy = (value: unknown): value is StoredCopy =>
  isRecord(value) && isString(value.text) && isString(value.when) && (value.page === undefined || isString(value.page));

function readPile(): readonly StoredCopy[] {
  try {
    const stored: unknown = JSON.parse(deviceStorage.read(RECOVERY_KEY) ?? "null");
    if (!isRecord(stored)) return [];
    const { older, ...newest } = stored;
    const pile: readonly unknown[] = Array.isArray(older) ? [newest, ...older] : [newest];
    return pile.filter(isCopy);
  } catch {
    return [];
  }
}

function writePile([newest, ...older]: readonly StoredCopy[]): void {
  if (newest) deviceStorage.write(RECOVERY_KEY, JSON.stringify({ ...newest, ...(older.length > 0 && { older }) }));
  else deviceStorage.remove(RECOVERY_KEY);
}
