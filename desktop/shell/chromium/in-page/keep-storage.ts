import type { StoredTexts } from "../page-message.ts";

/** Stands among the texts: of two states, the one that was changed more often is the newer. */
const CHANGES_KEY = "vovarovad.korvath.storageChanges.v1";
/** What changes all the time, as under a slider, is sent together. */
const PAUSE_MS = 100;

const changesOf = (texts: StoredTexts): number => Number(texts[CHANGES_KEY] ?? 0);

/**
 * The browser writes what the page stores to the disk only after a while, so a power cut would take it. The main
 * process is given a copy at once, which comes back here when it is the newer one.
 */
export function keepStorage(copy: StoredTexts, keep: (texts: StoredTexts) => void): void {
  // oxlint-disable-next-line typescript/unbound-method -- called with the storage below
  const { setItem, removeItem } = Storage.prototype;
  if (changesOf(copy) > changesOf({ ...localStorage })) {
    localStorage.clear();
    for (const [key, text] of Object.entries(copy)) localStorage.setItem(key, text);
  }

  let timer: ReturnType<typeof setTimeout> | undefined;
  const countChange = (): void => {
    setItem.call(localStorage, CHANGES_KEY, String(changesOf({ ...localStorage }) + 1));
    timer ??= setTimeout(() => {
      timer = undefined;
      keep({ ...localStorage });
    }, PAUSE_MS);
  };
  Storage.prototype.setItem = function setAndKeep(key, text) {
    setItem.call(this, key, text);
    if (this === localStorage) countChange();
  };
  Storage.prototype.removeItem = function removeAndKeep(key) {
    removeItem.call(this, key);
    if (this === localStorage) countChange();
  };
}
